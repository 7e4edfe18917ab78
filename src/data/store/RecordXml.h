#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "core/DataError.h"
#include "core/StringHelper.h"
#include "core/XMLHelper.h"

// Sets the fields of a record from the attributes of its element:
//
//   ShopDescriptor::ShopDescriptor(const XmlElement& element) {
//       RecordXml xml(element);
//       xml("id", _id)("name", _name)("type", _type, Must::Stand)("tutorialIds", _tutorailIds);
//       for (const XmlElement& child : xml.Children()) _shops.Add(...);
//   }
//
// An attribute that is missing, empty or no such value leaves the field as it was: a field's initial value is its
// default. Lists are separated by ';' unless told otherwise. Enums stand by their names; ByNumber takes their numbers.
enum class Must { No, Stand };

// What the packer learns while records are read: it accepts no word that nobody reads, and no value that is none.
class XmlAudit {
public:
    XmlAudit();
    ~XmlAudit();
    XmlAudit(const XmlAudit&) = delete;
    static XmlAudit* Current();

    struct Mistake {
        XmlElement element;
        std::string what;
    };
    // The values that couldn't be read, and all elements and attributes below this one that nobody asked for.
    std::vector<Mistake> Mistakes(const XmlElement& root) const;
    // The element and attribute that a field was read from, by the field's address. Empty when it wasn't.
    struct Source {
        XmlElement element;
        std::string attribute;
    };
    Source SourceOf(const void* field) const;

private:
    friend class RecordXml;
    std::unordered_map<std::size_t, std::vector<std::string>> _read;  // by the element's hash
    std::vector<Mistake> _bad;
    std::unordered_map<const void*, Source> _sources;
    XmlAudit* _outer;
};

class RecordXml {
public:
    explicit RecordXml(const XmlElement& element);

    template <class V>
    RecordXml& operator()(const char* name, V& value, Must must = Must::No) {
        if (Asks(name, &value, must) && !Read(name, value)) Refuse(name);
        return *this;
    }
    template <class V>
    RecordXml& List(const char* name, std::vector<V>& values, char delimiter) {
        if (Asks(name, &values, Must::No) && !ReadList(name, values, delimiter)) Refuse(name);
        return *this;
    }
    template <class E>
    RecordXml& ByNumber(const char* name, E& value, Must must = Must::No) {
        int number = static_cast<int>(value);
        if (Asks(name, &value, must)) {
            if (!Read(name, number)) Refuse(name);
            value = static_cast<E>(number);
        }
        return *this;
    }

    // The child elements in their order, whatever their names; or the first of one name, which may be none.
    std::vector<XmlElement> Children() const;
    std::vector<XmlElement> Children(const char* name) const;
    XmlElement Child(const char* name, Must must = Must::No) const;
    const XmlElement& Element() const { return _element; }
    // For what stands in one form of a table alone, and is left to another reader.
    void Ignore(const char* name) { Asks(name, nullptr, Must::No); }

private:
    // Whether there is something to read. A missing attribute that must stand is a DataError.
    bool Asks(const char* name, const void* field, Must must);
    void Refuse(const char* name);

    bool Read(const char* name, bool& value) const;
    bool Read(const char* name, int& value) const;
    bool Read(const char* name, std::int64_t& value) const;
    bool Read(const char* name, float& value) const;
    bool Read(const char* name, std::string& value) const;
    bool Read(const char* name, Color32& value) const;
    template <NamedEnum E>
    bool Read(const char* name, E& value) const {
        return StringHelper::StringToEnum(_element.attribute(name).value(), value);
    }
    template <class V>
    bool Read(const char* name, std::vector<V>& values) const {
        return ReadList(name, values, ';');
    }
    bool ReadList(const char* name, std::vector<int>& values, char delimiter) const;
    bool ReadList(const char* name, std::vector<float>& values, char delimiter) const;
    bool ReadList(const char* name, std::vector<std::string>& values, char delimiter) const;
    template <NamedEnum E>  // a name that none has becomes 0
    bool ReadList(const char* name, std::vector<E>& values, char delimiter) const {
        bool known = true;
        values.clear();
        for (const std::string_view part : StringHelper::Split(_element.attribute(name).value(), {&delimiter, 1}))
            known &= StringHelper::StringToEnum(part, values.emplace_back());
        return known;
    }

    XmlElement _element;
};
