/*
 * Checks the authors' sources and turns them into the game's assets, kept by name until they are
 * written to a folder. The constructor does most of it: checks across the files come first, then
 * each table runs through its reading and the game's own store, then each document through its
 * parser. Complete is for a full set and adds validation data made by the store that the tables
 * were loaded into, so it has to come before Write. Mistakes are collected along the way instead
 * of ending the work at the first.
 */
#include "packer/Packer.h"

#include "core/AESCryptor.h"
#include "core/BlockDecoder.h"
#include "data/store/TableManager.h"
#include "data/world/BlockTemplateDescriptor.h"
#include "data/world/EventSceneDescriptor.h"
#include "engine/files/Asset.h"
#include "engine/files/Resources.h"
#include "engine/files/Settings.h"
#include "packer/Clips.h"
#include "packer/PackedTables.h"
#include "packer/References.h"
#include "packer/Rules.h"
#include "packer/TextKeys.h"

namespace packer {

namespace {

constexpr std::string_view texts = "localization_remote", words = "wordFilter";

std::string Encipher(std::string_view bytes) {
    const engine::Settings& settings = engine::Settings::Current();
    const AESCryptor cryptor(settings.Text("table_cipher_key"), settings.Text("table_cipher_iv"));
    return cryptor.EncryptBuffer(BlockDecoder::Encode(bytes));
}

// Records that the game reads when it first needs them.
void ReadLate(std::string_view name, const XmlElement& table) {
    // Only the reading counts, so the results are dropped: what it logs or throws reaches the
    // Reading whose Run is under way.
    const TableManager& store = TableManager::Instance();
    for (const XmlElement& element : table.children()) {
        const int id = XMLHelper::ParseInt(element, "id");
        if (name == "effect") store.FindEffect(id);
        if (name == "avatarItem") store.FindAvatarItem(id);
    }
}

}  // namespace

Packer::Packer(const Sources& sources, Mistakes& mistakes) : _sources(sources), _mistakes(mistakes) {
    if (!sources.Whole()) return;
    CheckReferences(sources, mistakes);
    CheckTextKeys(sources, mistakes);
    CheckRules(sources, mistakes);
    CheckClips(sources, mistakes);
    // Tables go in the order of the store's own list, not in that of the files, and before the
    // documents.
    for (const std::string_view name : TableManager::TableNames())
        if (sources.Has(name)) AddTable(std::string(name));
    for (const auto& [name, table] : sources.Tables())
        if (Sources::IsDocument(name)) AddDocument(name);
}

void Packer::AddTable(const std::string& name) {
    const XmlElement& table = _sources.Table(name);
    Reading reading(_sources, table, _mistakes);
    reading.Run([&] {
        const PackedTable* packed = FindPacked(name);
        const std::string bytes = packed          ? packed->pack(reading)
                                  : name == texts ? _sources.Texts()
                                  : name == words ? reading.Words()
                                                  : reading.Text();
        // Packing gives nothing when a number had no room. Those mistakes are noted already, and
        // true says that the whole table was read, so the audit still covers all of it.
        if (packed && bytes.empty()) return true;
        engine::TextAsset asset;
        // The texts are only block-encoded; the other tables are encrypted as well.
        asset.bytes = name == texts ? BlockDecoder::Encode(bytes) : Encipher(bytes);
        if (!TableManager::Instance().LoadTable(name, asset)) return false;
        ReadLate(name, table);
        // This waits until the store has loaded the bytes, since the move takes them out of the
        // asset.
        _assets.Add(name, std::move(asset.bytes));
        return true;
    });
}

void Packer::AddDocument(const std::string& name) {
    Reading reading(_sources, _sources.Table(name), _mistakes);
    reading.Run([&] {
        if (name.starts_with("eventScene_"))
            EventSceneDescriptor::Parse(reading.Text());
        else
            BlockTemplateDescriptor::Parse(reading.Text());
        _assets.Add(name, Encipher(reading.Text()));
        return true;
    });
}

void Packer::Complete() {
    if (!_sources.Whole()) return;
    for (const std::string_view name : TableManager::TableNames())
        if (!_sources.Has(name) && name != "pcObjLvSetData")  // levelSets has those as well
            _mistakes.Add({},
                          "there is no table " + std::string(name) + "; <" + std::string(name) + "/> is an empty one");
    // One mistake anywhere, from the constructor too, means that no validation data is made.
    if (!_mistakes.None()) return;
    try {
        _assets.Add(std::string(TableManager::VALIDATION_DATA),
                    Encipher(TableManager::Instance().MakeValidationData()));
    } catch (const DataError& error) {
        _mistakes.Add({}, error.what());
    }
}

void Packer::Write(const std::filesystem::path& folder) const {
    std::filesystem::create_directories(folder);
    // Only entries whose name without extension is no asset go here: old.bytes is removed when
    // there is no asset called old. The files of present assets are overwritten below.
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        if (!_assets.Has(entry.path().stem().string())) std::filesystem::remove(entry.path());
    for (const auto& [name, bytes] : _assets) {
        const std::filesystem::path file = folder / (name + ".bytes");
        if (!engine::WriteFile(file, bytes)) throw std::runtime_error("can't write " + file.string());
    }
}

}  // namespace packer
