#pragma once

#include <gtest/gtest.h>

#include "core/AESCryptor.h"
#include "core/BlockDecoder.h"
#include "data/store/PackedTable.h"
#include "data/store/TableLoader.h"
#include "data/store/XmlTable.h"
#include "engine/files/Asset.h"
#include "engine/files/Resources.h"
#include "engine/files/Settings.h"

// The sample game's tables, all of them, in the store of this runtime.
inline TableManager& SampleGame() {
    TableLoader loader;
    while (loader.Work()) {
    }
    EXPECT_TRUE(loader.Finished());
    return TableManager::Instance();
}

// A table with these contents, as the packer makes it.
inline engine::TextAsset TableAsset(std::string_view contents) {
    const engine::Settings& settings = engine::Settings::Current();
    const AESCryptor cryptor(settings.Text("table_cipher_key"), settings.Text("table_cipher_iv"));
    engine::TextAsset asset;
    asset.bytes = cryptor.EncryptBuffer(BlockDecoder::Encode(contents));
    return asset;
}

// The same for a table of texts, which isn't enciphered.
inline engine::TextAsset TextsAsset(std::string_view contents) {
    engine::TextAsset asset;
    asset.bytes = BlockDecoder::Encode(contents);
    return asset;
}

// The same for the records of an XML text, in their packed form.
template <class Record>
engine::TextAsset PackedAsset(std::string_view xml) {
    auto records = ParseRecords<Record>(xml);
    return TableAsset(SaveRecords(records));
}

// A table of the sample game, as it was packed.
inline std::string ReadTable(const std::string& name) {
    return engine::ReadFile(PROJECT_ROOT "/content/Table/Export/" + name + ".bytes");
}

// The same without some of its records.
template <class Record>
engine::TextAsset Without(const char* table, std::initializer_list<int> ids) {
    auto records = Record::Load(ReadTable(table));
    for (const int id : ids) EXPECT_TRUE(records.Remove(id)) << id;
    return TableAsset(SaveRecords(records));
}
