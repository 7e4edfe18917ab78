#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/OrderedMap.h"
#include "engine/base/Xml.h"
#include "packer/Mistakes.h"

namespace packer {

// What the authors wrote in content/tables: one document for each table, put together from all files, with the elements
// that spare them repetition written out (docs/content.md). Each element knows where it came from.
class Sources {
public:
    Sources(const std::filesystem::path& folder, Mistakes& mistakes);

    // False when a file can't be read: what it holds would be missed everywhere.
    bool Whole() const { return _whole; }
    // Whether anybody wrote something for this table. The game does without one that isn't there.
    bool Has(std::string_view table) const;
    // The records are the children of its root.
    const XmlElement& Table(std::string_view name) const;
    const OrderedMap<std::string, XmlElement>& Tables() const { return _tables; }
    // Whether this isn't one of the game's tables, but the templates of one dungeon or the script of one scene.
    static bool IsDocument(std::string_view name) {
        return name.starts_with("blockTemplate_") || name.starts_with("eventScene_");
    }
    // Every element at the end of a way down from a table: "levelSets/*/*". "*" is for elements of any name, "!name"
    // for all others, "eventScene_*" for every table of this kind.
    void Each(std::string_view way, const std::function<void(const XmlElement&)>& visit) const;

    // The texts of all files as one CSV.
    const std::string& Texts() const { return _texts; }
    bool HasText(std::string_view key) const { return _textKeys.Has(key); }

    Place PlaceOf(const XmlElement& element) const;
    // Of an attribute, which may be one that a <with> around its element gave it.
    Place PlaceOf(const XmlElement& element, const char* attribute) const;

    // "levelSets 2105/12": the table of an element, and the ids around it.
    static std::string NameOf(const XmlElement& element);

private:
    struct File;
    struct Along;
    using Inherited = std::vector<std::pair<pugi::xml_attribute, Place>>;

    void ReadTables(const File& file);
    void ReadDocument(const File& file, const std::string& name);
    void ReadTexts(const std::filesystem::path& path);

    // Writes the children of an element out into another one.
    void Expand(const File& file, const XmlElement& from, XmlElement into, const Inherited& inherited,
                const Along& along);
    void ExpandElement(const File& file, const XmlElement& element, XmlElement into, const Inherited& inherited,
                       const Along& outer);
    void Write(const File& file, const XmlElement& element, XmlElement into, const Inherited& inherited,
               const Along& along);
    void Merge(const File& file, const XmlElement& from, XmlElement table);

    Mistakes& _mistakes;
    bool _whole = true;
    pugi::xml_document _document;
    OrderedMap<std::string, XmlElement> _tables;
    std::string _texts;
    OrderedMap<std::string, Place> _textKeys;
    std::unordered_map<const void*, Place> _places;  // of elements and attributes
};

}  // namespace packer
