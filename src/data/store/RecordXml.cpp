/*
 * Turns the attributes of an XML element into typed values and, while an XmlAudit lives, records
 * which elements and attributes were asked for. Asks finds an attribute and holds it in
 * _attribute, a Read or ReadList overload converts its text, and Miss or Refuse handles a failure.
 * Without an audit a missing required attribute or child throws DataError; with one it becomes a
 * Mistake. Mistakes compares the tree with the names noted so far, so it belongs after the
 * reading.
 */
#include "data/store/RecordXml.h"

#include <algorithm>

#include "engine/base/Parse.h"

namespace {

XmlAudit* current = nullptr;

}  // namespace

// Audits nest: each keeps the one before it and puts it back at its end, so they must end in
// reverse order of their beginning.
XmlAudit::XmlAudit() : _outer(current) { current = this; }
XmlAudit::~XmlAudit() { current = _outer; }
XmlAudit* XmlAudit::Current() { return current; }

std::vector<XmlAudit::Mistake> XmlAudit::Mistakes(const XmlElement& root) const {
    std::vector<Mistake> mistakes = _bad;
    const auto visit = [&](const auto& self, const XmlElement& element) -> void {
        // The hash comes from the node's address, not its content: equal elements stay apart, but
        // the document must outlive the audit's use of it.
        const auto known = _read.find(element.hash_value());
        if (known == _read.end()) {
            mistakes.push_back({element, "", std::string("nobody reads <") + element.name() + ">"});
            // One mistake stands for the whole subtree; the children of an unread element aren't
            // visited.
            return;
        }
        for (const auto& attribute : element.attributes()) {
            if (std::find(known->second.begin(), known->second.end(), attribute.name()) != known->second.end())
                continue;
            mistakes.push_back({element, attribute.name(),
                                std::string("<") + element.name() + "> has no \"" + attribute.name() + "\""});
        }
        for (const XmlElement& child : element.children())
            if (child.type() == pugi::node_element) self(self, child);
    };
    if (root) visit(visit, root);
    return mistakes;
}

RecordXml::RecordXml(const XmlElement& element) : _element(element) {
    if (!current || !element) return;
    // The bare look-up creates an empty entry, so an element counts as read even if no attribute
    // is ever asked for.
    current->_read[element.hash_value()];
    current->_last = element;
}

std::vector<XmlElement> RecordXml::Children() const {
    std::vector<XmlElement> children;
    for (const XmlElement& child : _element.children())
        if (child.type() == pugi::node_element) children.push_back(child);
    return children;
}

std::vector<XmlElement> RecordXml::Children(const char* name) const {
    const auto named = _element.children(name);
    return {named.begin(), named.end()};
}

XmlElement RecordXml::Child(const char* name, Must must) const {
    const XmlElement child = _element.child(name);
    if (!child && must == Must::Stand) Miss("", std::string("needs a <") + name + ">");
    return child;
}

bool RecordXml::Asks(const char* name, Must must) {
    // Noted before the search, so that an optional attribute is known even where it is absent.
    if (current && _element) current->_read[_element.hash_value()].push_back(name);
    // The search starts at _next, wraps around once, and moves _next behind a hit. Asking for id,
    // name, type in that written order finds each at the first comparison.
    _attribute = _element.attribute(name, _next);
    if (!_attribute && must == Must::Stand) Miss(name, std::string("needs \"") + name + "\"");
    // A missing attribute has the value "", so missing and empty both mean nothing to read.
    return *_attribute.value() != '\0';
}

void RecordXml::Miss(const char* name, const std::string& what) const {
    const std::string text = std::string("<") + _element.name() + "> " + what;
    if (!current) throw DataError(text);
    if (_element) current->Add(_element, name, text);
}

void RecordXml::Refuse(const char* name) {
    if (!current || !_attribute) return;
    current->Add(_element, name, std::string(name) + " can't be \"" + _attribute.value() + "\"");
}

bool RecordXml::Read(const char*, bool& value) const {
    // Unreadable text gives back the second argument, so the two results differ; for "true" both
    // are true and the value is taken.
    const bool yes = StringHelper::ParseBool(_attribute.value(), true);
    const bool no = StringHelper::ParseBool(_attribute.value(), false);
    if (yes == no) value = yes;
    return yes == no;
}

bool RecordXml::Read(const char*, int& value) const { return engine::ReadNumber(_attribute.value(), value); }

bool RecordXml::Read(const char*, std::int64_t& value) const {
    // std::int64_t may be long, and a long long reference can't bind to that, hence the detour.
    long long number = 0;
    if (!engine::ReadNumber(_attribute.value(), number)) return false;
    value = number;
    return true;
}

bool RecordXml::Read(const char*, float& value) const { return engine::ReadNumber(_attribute.value(), value); }

bool RecordXml::Read(const char*, std::string& value) const {
    value = _attribute.value();
    return true;
}

bool RecordXml::Read(const char* name, Color32& value) const {
    try {
        return XMLHelper::ParseColor(_element, name, value);
    } catch (const DataError&) {
        // Under an audit the exception becomes a plain false, which lets the caller note it and go
        // on.
        if (!current) throw;
        return false;
    }
}

namespace {

// One part of a list that is none is left out, and the list refused by the packer.
template <class V>
bool CountsUp(const std::vector<V>& values, std::string_view text, char delimiter) {
    // Two delimiters call for three values: "1;x;3" yields only 1 and 3, so it fails.
    return static_cast<std::ptrdiff_t>(values.size()) == 1 + std::count(text.begin(), text.end(), delimiter);
}

}  // namespace

bool RecordXml::ReadList(const char* name, std::vector<int>& values, char delimiter) const {
    values = XMLHelper::ParseIntList(_element, name, delimiter);
    return CountsUp(values, _attribute.value(), delimiter);
}

bool RecordXml::ReadList(const char* name, std::vector<float>& values, char delimiter) const {
    values = XMLHelper::ParseFloatList(_element, name, delimiter);
    return CountsUp(values, _attribute.value(), delimiter);
}

bool RecordXml::ReadList(const char* name, std::vector<std::string>& values, char delimiter) const {
    values = XMLHelper::ParseStringList(_element, name, delimiter);
    return true;
}
