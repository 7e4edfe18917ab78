#pragma once

#include <string>
#include <string_view>

namespace engine {
struct TextAsset;
}

class TableManagerBase {
public:
    virtual ~TableManagerBase() = default;

    // False when the table is damaged; what happens then is the store's affair.
    virtual bool LoadTable(std::string_view tableName, const engine::TextAsset& textAsset) = 0;

    // The text of an enciphered and compressed asset, without its byte-order mark. Raises what Decode raises.
    static std::string LoadTextAsset(std::string_view tableName, const engine::TextAsset& textAsset);
};
