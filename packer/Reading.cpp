/*
 * Runs one table through the code that reads it and translates what goes wrong there into places
 * in the author's file. The table is printed to text and parsed again, so the elements that the
 * record classes see are not the author's; Pair matches the two trees, and mistakes from the
 * audit, the log and exceptions are then moved over. Numbers without room are found apart from
 * that, by saving each record to a writer that notes them and goes on.
 */
#include "packer/Reading.h"

#include <sstream>

#include "data/store/XmlTable.h"
#include "engine/base/Parse.h"

namespace packer {

namespace {

// Notes what has no room, and goes on.
class Probing final : public BinaryWriter {
public:
    struct Misfit {
        std::string number;
        int bytes;
    };
    std::vector<Misfit> misfits;

    void Refuse(long long number, int bytes) override { misfits.push_back({std::to_string(number), bytes}); }
};

// The attributes with this number, here and further in. Mostly there is one; none for the length of a list.
std::vector<std::pair<XmlElement, std::string>> Holders(const XmlElement& element, std::string_view number) {
    std::vector<std::pair<XmlElement, std::string>> holders;
    for (const auto& attribute : element.attributes()) {
        // A number in a list counts as well: 300 is found in "1;300;2", as the parts are compared
        // whole and as text.
        const auto parts = StringHelper::Split(attribute.value(), ";,");
        if (std::find(parts.begin(), parts.end(), number) != parts.end())
            holders.emplace_back(element, attribute.name());
    }
    for (const XmlElement& child : element.children()) {
        const auto inside = Holders(child, number);
        holders.insert(holders.end(), inside.begin(), inside.end());
    }
    return holders;
}

}  // namespace

Reading::Reading(const Sources& sources, const XmlElement& table, Mistakes& mistakes)
    : _sources(sources), _table(table), _mistakes(mistakes) {
    // The raw format adds no indents, and the elements keep their order, which Pair relies on.
    std::ostringstream text;
    table.print(text, "", pugi::format_raw);
    _text = text.str();
}

std::string Reading::Words() const {
    const XmlDocument document = ParseTable(_text);
    const RecordXml table(document->document_element());  // which tells of elements and attributes in it
    std::string words;
    for (const std::string_view line : StringHelper::Split(table.Element().child_value(), "\n")) {
        const std::string_view word = engine::Trimmed(line);
        // The separator goes in before each word but the first, so the result has no line break at
        // its end.
        if (!word.empty()) (words += words.empty() ? "" : "\n") += word;
    }
    return words;
}

void Reading::ProbeRecord(DescriptorBase& record, const XmlElement& element) {
    Probing probing;
    record.Save(probing);
    // With 300 in a field of one byte, the message ends in "can't be 300: it has 8 bits". Several
    // attributes with that number are joined by "or", and the first gives the place.
    for (const auto& [number, bytes] : probing.misfits) {
        const auto holders = Holders(element, number);
        std::string names;
        for (const auto& [holder, attribute] : holders) names += (names.empty() ? "" : " or ") + attribute;
        Add(holders.empty() ? element : holders[0].first, holders.empty() ? "" : holders[0].second,
            (names.empty() ? "the length of a list" : names) + " can't be " + number + ": it has " +
                std::to_string(bytes * 8) + " bits");
    }
}

void Reading::Run(const std::function<bool()>& read) {
    XmlAudit audit;
    Listener listener(audit);
    std::string error;
    bool whole = false;
    try {
        whole = read();
    } catch (const std::exception& exception) {
        error = exception.what();
    }
    const XmlElement root = audit.Document() ? audit.Document()->document_element() : XmlElement();
    // The pairs have to stand before anything is added, since each Add below looks its element up
    // in _written.
    Pair(root, _table);
    if (!error.empty()) Add(_written[audit.Last().hash_value()], "", error);
    for (const auto& [element, line] : listener.lines) Add(_written[element.hash_value()], "", line);
    // What wasn't reached isn't unknown.
    for (const auto& mistake : audit.Mistakes(whole ? root : XmlElement())) {
        Add(_written[mistake.element.hash_value()], mistake.attribute, mistake.what);
    }
}

void Reading::Pair(const XmlElement& read, const XmlElement& written) {
    _written[read.hash_value()] = written;
    XmlElement other = written.first_child();
    for (const XmlElement& child : read.children()) {
        // Only elements are paired, so comments or text between them in the author's file don't
        // shift the match.
        if (child.type() != pugi::node_element) continue;
        while (other.type() != pugi::node_element) other = other.next_sibling();
        Pair(child, other);
        other = other.next_sibling();
    }
}

void Reading::Add(const XmlElement& element, const std::string& attribute, const std::string& what) {
    // A repeated id was found before, among the references.
    if (!_mistakes.None() && what.find("repeated key") != what.npos) return;
    // Fits counts on this: a single mistake noted by then, of whatever kind, keeps the table from
    // being packed.
    ++_found;
    const XmlElement& at = element ? element : _table;
    _mistakes.Add(_sources.PlaceOf(at, attribute.c_str()), what, Sources::NameOf(at));
}

}  // namespace packer
