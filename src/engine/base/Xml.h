#pragma once

#include <memory>
#include <pugixml.hpp>
#include <string>
#include <string_view>

// The XML reader of the game. Elements stay readable as long as their document is held.
using XmlElement = pugi::xml_node;
using XmlDocument = std::shared_ptr<const pugi::xml_document>;

namespace engine {

// Raises std::runtime_error with the line of the first mistake. Comments are not part of the result.
XmlDocument ParseXml(std::string_view text);
// The line on which something at this offset of the text stands, from 1.
int LineAt(std::string_view text, std::ptrdiff_t offset);

}  // namespace engine
