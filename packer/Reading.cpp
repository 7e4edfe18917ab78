#include "packer/Reading.h"

#include <sstream>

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

// The attribute with this number, here or further in.
std::pair<XmlElement, std::string> Holder(const XmlElement& element, std::string_view number) {
    for (const auto& attribute : element.attributes()) {
        for (const std::string_view part : StringHelper::Split(attribute.value(), ";,"))
            if (engine::Trimmed(part) == number) return {element, attribute.name()};
    }
    for (const XmlElement& child : element.children()) {
        const auto holder = Holder(child, number);
        if (holder.first) return holder;
    }
    return {};
}

}  // namespace

Reading::Reading(const Sources& sources, const XmlElement& table, Mistakes& mistakes)
    : _sources(sources), _table(table), _mistakes(mistakes) {
    std::ostringstream text;
    table.print(text, "", pugi::format_raw);
    _text = text.str();
}

std::string Reading::Words() const {
    std::string words;
    for (const std::string_view line : StringHelper::Split(_table.text().get(), "\n")) {
        const std::string_view word = engine::Trimmed(line);
        // An empty word would be found in every text.
        if (!word.empty()) (words += words.empty() ? "" : "\n") += word;
    }
    return words;
}

void Reading::ProbeRecord(DescriptorBase& record, const XmlElement& element) {
    Probing probing;
    record.Save(probing);
    for (const auto& [number, bytes] : probing.misfits) {
        const auto [holder, attribute] = Holder(element, number);
        Add(holder ? holder : element, attribute,
            (holder ? attribute : "a field") + " can't be " + number + ": it has " + std::to_string(bytes * 8) +
                " bits");
    }
}

void Reading::Run(const std::function<void()>& read) {
    XmlAudit audit;
    Listener listener(audit);
    std::string error;
    try {
        read();
    } catch (const std::exception& exception) {
        error = exception.what();
    }
    const XmlElement root = audit.Document() ? audit.Document()->document_element() : XmlElement();
    Pair(root, _table);
    if (!error.empty()) Add(_written[audit.Last().hash_value()], "", error);
    for (const auto& [element, line] : listener.lines) Add(_written[element.hash_value()], "", line);
    // What wasn't reached isn't unknown.
    for (const auto& mistake : audit.Mistakes(_found ? XmlElement() : root)) {
        Add(_written[mistake.element.hash_value()], mistake.attribute, mistake.what);
    }
}

void Reading::Pair(const XmlElement& read, const XmlElement& written) {
    _written[read.hash_value()] = written;
    XmlElement other = written.first_child();
    for (const XmlElement& child : read.children()) {
        if (child.type() != pugi::node_element) continue;
        while (other.type() != pugi::node_element) other = other.next_sibling();
        Pair(child, other);
        other = other.next_sibling();
    }
}

void Reading::Add(const XmlElement& element, const std::string& attribute, const std::string& what) {
    // A repeated id was found before, among the references.
    if (_found++ == 0 && !_mistakes.None() && what.find("repeated key") != what.npos) return;
    const XmlElement& at = element ? element : _table;
    _mistakes.Add(_sources.PlaceOf(at, attribute.c_str()), what, Sources::NameOf(at));
}

}  // namespace packer
