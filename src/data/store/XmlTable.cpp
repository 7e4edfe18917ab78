/*
 * Turns a table's text into a shared XML document, with parser failures passed on as DataError.
 */
#include "data/store/XmlTable.h"

XmlDocument ParseTable(std::string_view text) {
    // Asking this document for its root gives a null node without children, so callers need no
    // special case.
    if (text.empty()) return std::make_shared<pugi::xml_document>();
    try {
        XmlDocument document = engine::ParseXml(text);
        if (XmlAudit* audit = XmlAudit::Current()) audit->Keep(document);
        return document;
    } catch (const std::runtime_error& error) {
        throw DataError(error.what());
    }
}
