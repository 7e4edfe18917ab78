// Bringing the tables into the game, beside the work that no game could spare: deciphering, decompressing, and one pass
// of the XML library over those that are XML. What comes on top are the records themselves, some thousands of them.
#include <benchmark/benchmark.h>
#include <lz4.h>
#include <openssl/evp.h>

#include <sstream>
#include <unordered_map>

#include "Allocations.h"
#include "core/AESCryptor.h"
#include "core/BlockDecoder.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/store/PackedTable.h"
#include "data/store/TableManager.h"
#include "engine/Runtime.h"
#include "engine/base/Xml.h"
#include "engine/files/Localization.h"
#include "engine/files/Resources.h"
#include "engine/files/Settings.h"

namespace table_bench {

// The name is a view, so a Table may outlive the list it was copied from, but not the characters
// that TableNames() points to. The asset holds the bytes as they come from the content, still
// packed.
struct Table {
    std::string_view name;
    engine::TextAsset asset;
};

// Needs a live Runtime, since it asks the current Resources. A table whose asset can't be loaded
// is left out, so the result may be shorter than TableNames().
std::vector<Table> SampleTables() {
    std::vector<Table> tables;
    for (const std::string_view name : TableManager::TableNames()) {
        const std::string path = std::string(TableManager::TABLE_PATH) + std::string(name);
        if (const auto asset = engine::Resources::Current().Load<engine::TextAsset>(path))
            tables.push_back({name, *asset});
    }
    return tables;
}

const engine::Runtime::Options options{.content = PROJECT_ROOT "/content"};

// Does the loader's groundwork straight with the libraries. Settings, keys and buffers are ready
// before the loop, so that only the three steps per table are timed.
void LoadTablesFloor(benchmark::State& state) {
    const engine::Runtime runtime(options);
    const std::vector<Table> tables = SampleTables();
    // EVP_DecodeBlock writes three bytes for every four characters and counts the padding as
    // zeros: 24 characters give 18 bytes, though AES-128 reads only the first 16. With arrays of
    // 16 it would write past their end.
    unsigned char key[18], iv[18];
    const auto decode = [](unsigned char* to, const char* setting) {
        const std::string text = engine::Settings::Current().Text(setting);
        EVP_DecodeBlock(to, reinterpret_cast<const unsigned char*>(text.data()), 24);
    };
    decode(key, "table_cipher_key");
    decode(iv, "table_cipher_iv");

    // Allocated once, 6 MiB each, so that the loop doesn't pay for memory. LZ4 is told the size of
    // the second and fails rather than write beyond it.
    std::vector<char> block(6 << 20), plain(6 << 20);
    for (auto _ : state) {
        for (const auto& [name, asset] : tables) {
            const char* packed = asset.bytes.data();
            // This one variable is the packed length at first, then the deciphered and at last the
            // decompressed one.
            int size = static_cast<int>(asset.bytes.size()), rest = 0;
            // This table isn't enciphered and goes to LZ4 as it is.
            if (name != "localization_remote") {
                auto* to = reinterpret_cast<unsigned char*>(block.data());
                EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
                EVP_DecryptInit_ex(context, EVP_aes_128_cbc(), nullptr, key, iv);
                EVP_DecryptUpdate(context, to, &size, reinterpret_cast<const unsigned char*>(packed), size);
                // The update holds back the last block until the padding can be checked, and this
                // call writes what is left of it. Of 48 bytes that hold 40, the update gives 32
                // and this one 8, hence the sum below.
                EVP_DecryptFinal_ex(context, to + size, &rest);
                EVP_CIPHER_CTX_free(context);
                packed = block.data();
                size += rest;
            }
            size = LZ4_decompress_safe(packed, plain.data(), size, static_cast<int>(plain.size()));
            // Tables of records don't start like this, and for them the floor ends with
            // decompressing.
            if (plain[0] == '<') {
                pugi::xml_document document;
                document.load_buffer(plain.data(), size);
                benchmark::DoNotOptimize(document.first_child());
            }
        }
    }
}
BENCHMARK(LoadTablesFloor)->Unit(benchmark::kMicrosecond);

// Into a new store each time, as at the start of the game.
void LoadInto(benchmark::State& state, const std::vector<Table>& tables) {
    for (auto _ : state) {
        state.PauseTiming();
        {
            // Made and destroyed while the clock stands still. The store, the settings and the
            // texts are asked for only after it, as they belong to the current runtime.
            const engine::Runtime runtime(options);
            TableManager& store = TableManager::Instance();
            engine::Settings::Current();  // the title has read them, and the texts, long before
            engine::Localization::Current();
            state.ResumeTiming();
            for (const auto& [name, asset] : tables) store.LoadTable(name, asset);
            // Stops the clock before the block ends, or the destruction of the runtime would count
            // as loading.
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
}

void LoadTables(benchmark::State& state) {
    const engine::Runtime runtime(options);
    // The samples are read through the outer runtime before the first inner one is made, and live
    // until LoadInto returns.
    LoadInto(state, SampleTables());
}
BENCHMARK(LoadTables)->Unit(benchmark::kMicrosecond);

// Up to a hundred times as many records as the sample game has: the time must grow as they do.

constexpr int nextIds = 10'000'019;  // from one copy of a record to the next

// Loads the records anew for each copy, because they are moved into the result.
template <class Record>
std::string GrownRecords(const engine::TextAsset& asset, int times) {
    OrderedMap<int, Record> all;
    for (int i = 0; i < times; ++i) {
        for (auto& [id, record] : Record::Load(asset.bytes)) {
            // The first copy keeps its ids. In the third, 1101 becomes 1101 + 2 * 10,000,019 =
            // 20,001,139. With 100 copies the largest shift is 990,001,881, so ids up to
            // 1,157,481,766 still fit into an int.
            record._id += i * nextIds;
            all.Add(record._id, std::move(record));
        }
    }
    return SaveRecords(all);
}

std::string GrownText(const engine::TextAsset& asset, int times) {
    const XmlDocument document = engine::ParseXml(TableManager::LoadTextAsset("", asset));
    pugi::xml_document all;
    pugi::xml_node root = all.append_child("table");
    for (int i = 0; i < times; ++i) {
        for (const XmlElement& element : document->document_element().children()) {
            // A deep copy, so the parsed document stays whole for the next round.
            pugi::xml_attribute id = root.append_copy(element).attribute("id");
            // Only the id of the outer element shifts, while ids further inside are repeated
            // unchanged. An element without an id is copied as it is, since setting a null
            // attribute does nothing.
            id.set_value(id.as_int() + i * nextIds);
        }
    }
    std::ostringstream text;
    all.save(text, "", pugi::format_raw);
    return text.str();
}

void LoadGrownTables(benchmark::State& state) {
    const std::pair<std::string_view, std::string (*)(const engine::TextAsset&, int)> growing[] = {
        {"equippableItem", GrownRecords<EquippableItemDescriptor>},
        {"monsterData", GrownRecords<MonsterDescriptor>},
        {"skillData", GrownRecords<SkillDescriptor>},
        {"aiData", GrownText},
        {"effect", GrownText},
        {"tutorialData", GrownText},
    };
    const engine::Runtime runtime(options);
    const engine::Settings& settings = engine::Settings::Current();
    const AESCryptor cryptor(settings.Text("table_cipher_key"), settings.Text("table_cipher_iv"));
    std::vector<Table> tables;
    for (const auto& [name, asset] : SampleTables()) {
        for (const auto& [grows, grow] : growing) {
            // Tables that aren't listed are left out altogether, so that no constant share hides
            // how the time grows.
            if (name != grows) continue;
            Table& table = tables.emplace_back(Table{name, {}});
            // Compressed first and then enciphered, the reverse of the order in which a table is
            // unpacked.
            table.asset.bytes = cryptor.EncryptBuffer(BlockDecoder::Encode(grow(asset, state.range(0))));
        }
    }
    LoadInto(state, tables);
    state.SetComplexityN(state.range(0));
}
// Runs with 1, 10 and 100 copies, and fits the times to that number, which SetComplexityN passes
// on.
BENCHMARK(LoadGrownTables)->RangeMultiplier(10)->Range(1, 100)->Complexity()->Unit(benchmark::kMicrosecond);

// A record by its id, beside one look-up in a hash table.

std::vector<int> EquipmentIds(const TableManager& store) {
    std::vector<int> ids;
    for (const auto& [id, item] : store.EquippableItemDict()) ids.push_back(id);
    return ids;
}

void LookUpFloor(benchmark::State& state) {
    const engine::Runtime runtime(options);
    TableManager& store = TableManager::Instance();
    for (const auto& [name, asset] : SampleTables()) store.LoadTable(name, asset);
    std::unordered_map<int, const EquippableItemDescriptor*> items;
    // The map and the ids come from the same store, so the unchecked find below always hits.
    for (const int id : EquipmentIds(store)) items[id] = store.FindEquippableItem(id);
    const std::vector<int> ids = EquipmentIds(store);
    for (auto _ : state)
        for (const int id : ids) benchmark::DoNotOptimize(items.find(id)->second);
    state.SetItemsProcessed(state.iterations() * ids.size());
}
BENCHMARK(LookUpFloor);

void LookUp(benchmark::State& state) {
    const engine::Runtime runtime(options);
    TableManager& store = TableManager::Instance();
    for (const auto& [name, asset] : SampleTables()) store.LoadTable(name, asset);
    const std::vector<int> ids = EquipmentIds(store);
    // Read after loading and collecting the ids, so that these don't count. The counter is a sum
    // over the whole run, not a mean per pass.
    const long before = Allocations();
    for (auto _ : state)
        for (const int id : ids) benchmark::DoNotOptimize(store.FindEquippableItem(id));
    state.counters["allocations"] = static_cast<double>(Allocations() - before);
    state.SetItemsProcessed(state.iterations() * ids.size());
}
BENCHMARK(LookUp);

}  // namespace table_bench
