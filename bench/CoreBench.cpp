// Each measurement stands beside its floor: the same work with nothing of ours around it.
#include <benchmark/benchmark.h>
#include <lz4.h>
#include <openssl/evp.h>

#include <random>

#include "core/AESCryptor.h"
#include "core/BlockDecoder.h"
#include "core/EventManager.h"
#include "engine/Runtime.h"

namespace core_bench {

std::string Table(std::size_t size) {
    std::minstd_rand random(1);
    std::string table;
    while (table.size() < size) table += "<skill id=\"" + std::to_string(random() % 100'000) + "\" type=\"ACTIVE\"/>";
    table.resize(size);
    return table;
}

// Deciphering, from a short reply of the game server to the largest table.

constexpr auto key = "K34VFiiu0qar9xWICc9PPA==", iv = "AAECAwQFBgcICQoLDA0ODw==";

void DecipherFloor(benchmark::State& state) {
    const std::string cipher = AESCryptor(key, iv).EncryptBuffer(Table(state.range(0)));
    std::string plain(cipher.size(), '\0');
    unsigned char keyBytes[18], ivBytes[18];
    EVP_DecodeBlock(keyBytes, reinterpret_cast<const unsigned char*>(key), 24);
    EVP_DecodeBlock(ivBytes, reinterpret_cast<const unsigned char*>(iv), 24);
    for (auto _ : state) {
        auto* to = reinterpret_cast<unsigned char*>(plain.data());
        int size = 0, rest = 0;
        EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
        EVP_DecryptInit_ex(context, EVP_aes_128_cbc(), nullptr, keyBytes, ivBytes);
        EVP_DecryptUpdate(context, to, &size, reinterpret_cast<const unsigned char*>(cipher.data()), cipher.size());
        EVP_DecryptFinal_ex(context, to + size, &rest);
        EVP_CIPHER_CTX_free(context);
        benchmark::DoNotOptimize(plain.data());
    }
    state.SetBytesProcessed(state.iterations() * cipher.size());
}
BENCHMARK(DecipherFloor)->Arg(500)->Arg(2'000'000);

void Decipher(benchmark::State& state) {
    const AESCryptor cryptor(key, iv);
    const std::string cipher = cryptor.EncryptBuffer(Table(state.range(0)));
    std::string plain;
    for (auto _ : state) {
        cryptor.DecodeBuffer(cipher, plain);
        benchmark::DoNotOptimize(plain.data());
    }
    state.SetBytesProcessed(state.iterations() * cipher.size());
}
BENCHMARK(Decipher)->Arg(500)->Arg(2'000'000);

// Unpacking a table.

void UnpackFloor(benchmark::State& state) {
    const std::string block = BlockDecoder::Encode(Table(state.range(0)));
    std::string buffer(state.range(0), '\0');
    for (auto _ : state)
        benchmark::DoNotOptimize(LZ4_decompress_safe(block.data(), buffer.data(), block.size(), buffer.size()));
    state.SetBytesProcessed(state.iterations() * buffer.size());
}
BENCHMARK(UnpackFloor)->Arg(2'000)->Arg(2'000'000);

void Unpack(benchmark::State& state) {
    const std::string block = BlockDecoder::Encode(Table(state.range(0)));
    std::string buffer(state.range(0), '\0');
    for (auto _ : state) benchmark::DoNotOptimize(BlockDecoder::Decode(block, buffer));
    state.SetBytesProcessed(state.iterations() * buffer.size());
}
BENCHMARK(Unpack)->Arg(2'000)->Arg(2'000'000);

// An event to ten listeners: below 5 plain virtual calls for each of them.

struct Listener : engine::Target {
    virtual void Hear(CustomEvent& event) { benchmark::DoNotOptimize(heard += event.Type().size()); }
    std::size_t heard = 0;
};
struct OtherListener final : Listener {
    void Hear(CustomEvent& event) override { benchmark::DoNotOptimize(heard += 2 * event.Type().size()); }
};

std::vector<std::unique_ptr<Listener>> TenListeners() {
    std::vector<std::unique_ptr<Listener>> listeners;
    while (listeners.size() < 10) {
        listeners.push_back(std::make_unique<Listener>());
        listeners.push_back(std::make_unique<OtherListener>());
    }
    return listeners;
}

void EventFloor(benchmark::State& state) {
    const auto listeners = TenListeners();
    CustomEvent event("ROOM_PHASE_CHANGED");
    for (auto _ : state)
        for (const auto& listener : listeners) listener->Hear(event);
}
BENCHMARK(EventFloor);

void Event(benchmark::State& state) {
    const engine::Runtime runtime;
    const auto listeners = TenListeners();
    EventManager& bus = EventManager::Instance();
    for (const auto& listener : listeners)
        bus.AddEventListener("ROOM_PHASE_CHANGED", engine::Bind(listener.get(), &Listener::Hear));
    CustomEvent event("ROOM_PHASE_CHANGED");
    for (auto _ : state) bus.DispatchEvent(event);
}
BENCHMARK(Event);

// Finding a record by its id, as every hit in a battle does.

template <class Map>
void Find(benchmark::State& state, const Map& map, auto&& find) {
    std::vector<int> ids;
    for (const auto& [id, value] : map) ids.push_back(id);
    std::shuffle(ids.begin(), ids.end(), std::minstd_rand(1));
    std::size_t i = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(find(map, ids[i]));
        if (++i == ids.size()) i = 0;
    }
}

void FindFloor(benchmark::State& state) {
    std::unordered_map<int, int> map;
    for (int i = 0; i < 3'000; ++i) map.emplace(20'000'000 + i * 10, i);
    Find(state, map, [](const auto& records, int id) { return records.find(id)->second; });
}
BENCHMARK(FindFloor);

void FindRecord(benchmark::State& state) {
    OrderedMap<int, int> map;
    for (int i = 0; i < 3'000; ++i) map.Add(20'000'000 + i * 10, i);
    Find(state, map, [](const auto& records, int id) { return *records.Find(id); });
}
BENCHMARK(FindRecord);

}  // namespace core_bench
