#include "data/store/XmlTable.h"

XmlDocument ParseTable(std::string_view text) {
    if (text.empty()) return std::make_shared<pugi::xml_document>();
    try {
        return engine::ParseXml(text);
    } catch (const std::runtime_error& error) {
        throw DataError(error.what());
    }
}
