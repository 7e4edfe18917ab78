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
// default; but a whole number that must stand must be one. Lists are separated by ';' unless told otherwise. Enums
// stand by their names; ByNumber takes their numbers.
enum class Must { No, Stand };

// What the packer learns while records are read: it accepts no word that nobody reads, and no value that is none. While
// there is an audit, what is missing is noted as well, and reading goes on.
class XmlAudit {
public:
    XmlAudit();
    ~XmlAudit();
    XmlAudit(const XmlAudit&) = delete;
    static XmlAudit* Current();

    struct Mistake {
        XmlElement element;
        std::string attribute;  // none when the element itself is the mistake
        std::string what;
    };
    // What couldn't be read, and all elements and attributes below this one that nobody asked for.
    std::vector<Mistake> Mistakes(const XmlElement& root) const;
    // The element that was begun last: where reading stopped, if it did.
    const XmlElement& Last() const { return _last; }

    // The table that is being read stays as long as the audit.
    void Keep(XmlDocument document) { _document = std::move(document); }
    const XmlDocument& Document() const { return _document; }

private:
    friend class RecordXml;
    void Add(const XmlElement& element, const char* attribute, std::string what) {
        _bad.push_back({element, attribute, std::move(what)});
    }

    std::unordered_map<std::size_t, std::vector<std::string>> _read;  // attributes by their element's hash
    std::vector<Mistake> _bad;
    XmlElement _last;
    XmlDocument _document;
    XmlAudit* _outer;
};

class RecordXml {
public:
    explicit RecordXml(const XmlElement& element);

    template <class V>
    RecordXml& operator()(const char* name, V& value, Must must = Must::No) {
        const bool stands = Asks(name, must), read = stands && Read(name, value);
        if (!read && std::is_same_v<V, int> && must == Must::Stand && _attribute)
            Miss(name, std::string("needs a number for \"") + name + "\"");
        else if (stands && !read)
            Refuse(name);
        return *this;
    }
    template <class V>
    RecordXml& List(const char* name, std::vector<V>& values, char delimiter) {
        if (Asks(name, Must::No) && !ReadList(name, values, delimiter)) Refuse(name);
        return *this;
    }
    template <class E>
    RecordXml& ByNumber(const char* name, E& value, Must must = Must::No) {
        int number = static_cast<int>(value);
        if (Asks(name, must)) {
            const bool read = Read(name, number);
            value = static_cast<E>(number);
            if (!read || (XmlAudit::Current() && !IsMember(value))) Refuse(name);
        }
        return *this;
    }

    // The child elements in their order, whatever their names; or the first of one name, which may be none.
    std::vector<XmlElement> Children() const;
    std::vector<XmlElement> Children(const char* name) const;
    XmlElement Child(const char* name, Must must = Must::No) const;
    const XmlElement& Element() const { return _element; }
    // For the packer: the attribute that was asked for last, if it stands there, is a mistake.
    void Refuse(const char* name);

private:
    // Turns to an attribute. Whether there is something to read. A missing one that must stand is a DataError.
    bool Asks(const char* name, Must must);
    void Miss(const char* name, const std::string& what) const;

    template <NamedEnum E>
    static bool IsMember(E value) {
        return std::ranges::count(EnumMembers<E>(), value, &EnumMember<E>::value) > 0;
    }

    bool Read(const char*, bool& value) const;
    bool Read(const char*, int& value) const;
    bool Read(const char*, std::int64_t& value) const;
    bool Read(const char*, float& value) const;
    bool Read(const char*, std::string& value) const;
    bool Read(const char* name, Color32& value) const;
    template <NamedEnum E>
    bool Read(const char*, E& value) const {
        return StringHelper::StringToEnum(_attribute.value(), value);
    }
    template <class V>
    bool Read(const char* name, std::vector<V>& values) const {
        return ReadList(name, values, ';');
    }
    bool ReadList(const char* name, std::vector<int>& values, char delimiter) const;
    bool ReadList(const char* name, std::vector<float>& values, char delimiter) const;
    bool ReadList(const char* name, std::vector<std::string>& values, char delimiter) const;
    template <NamedEnum E>  // a name that none has becomes 0
    bool ReadList(const char*, std::vector<E>& values, char delimiter) const {
        bool known = true;
        values.clear();
        for (const std::string_view part : StringHelper::Split(_attribute.value(), {&delimiter, 1}))
            known &= StringHelper::StringToEnum(part, values.emplace_back());
        return known;
    }

    XmlElement _element;
    // Records ask for their attributes in about the order in which they stand: the search goes on from the last one.
    pugi::xml_attribute _attribute, _next;
};
