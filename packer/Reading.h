#pragma once

#include <functional>
#include <type_traits>
#include <unordered_map>

#include "data/store/DescriptorBase.h"
#include "data/store/RecordXml.h"
#include "engine/base/Log.h"
#include "packer/Sources.h"

namespace packer {

// One table on its way through its record class. Whatever the class doesn't know, can't read or has no room for becomes
// a mistake in the author's file.
class Reading {
public:
    Reading(const Sources& sources, const XmlElement& table, Mistakes& mistakes);

    const std::string& Text() const { return _text; }
    std::string Words() const;  // of a table that is a mere list of words

    // Whether all fields have room in their packed form. The records stand in the order of their elements.
    template <class Records>
    bool Fits(Records& records) {
        Probe(records, _table);
        return _found == 0;
    }
    // Reads, and then tells everything that was wrong. False from `read` means that it stopped half-way.
    void Run(const std::function<bool()>& read);

private:
    // What classes log while they read is a mistake of the element that they read.
    struct Listener final : engine::log::Capture {
        explicit Listener(XmlAudit& audit) : audit(audit) {}
        void Take(const Line& line) override {
            if (line.level != engine::log::Level::Info) lines.emplace_back(audit.Last(), line.text);
        }
        XmlAudit& audit;
        std::vector<std::pair<XmlElement, std::string>> lines;
    };

    template <class V>
    void Probe(V& value, const XmlElement& element) {
        if constexpr (std::is_base_of_v<DescriptorBase, V>) {
            ProbeRecord(value, element);
        } else if constexpr (requires { value.second; }) {
            Probe(value.second, element);
        } else {
            XmlElement child = element.first_child();
            for (auto& item : value) {
                while (child && child.type() != pugi::node_element) child = child.next_sibling();
                Probe(item, child);
                child = child.next_sibling();
            }
        }
    }
    void ProbeRecord(DescriptorBase& record, const XmlElement& element);
    void Add(const XmlElement& element, const std::string& attribute, const std::string& what);
    void Pair(const XmlElement& read, const XmlElement& written);

    const Sources& _sources;
    XmlElement _table;
    Mistakes& _mistakes;
    std::string _text;
    int _found = 0;
    std::unordered_map<std::size_t, XmlElement> _written;  // by the hash of what was read from it
};

}  // namespace packer
