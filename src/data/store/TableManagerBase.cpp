/*
 * Decodes an asset's bytes under the table's name, then cuts off a leading three-byte mark, which
 * shows only once decoded.
 */
#include "data/store/TableManagerBase.h"

#include "data/store/DescriptorBase.h"
#include "engine/base/Utf.h"
#include "engine/files/Asset.h"

std::string TableManagerBase::LoadTextAsset(std::string_view tableName, const engine::TextAsset& textAsset) {
    std::string_view text = DescriptorBase::Decode(tableName, textAsset.bytes);
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    return engine::TextFrom(text);
}
