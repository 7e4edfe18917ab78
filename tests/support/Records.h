#pragma once

#include <gtest/gtest.h>

#include "data/store/DescriptorBase.h"
#include "data/store/RecordXml.h"

// Table records as the packer and the game see them.

template <class Record>
std::string Packed(Record& record) {
    BinaryWriter writer;
    static_cast<DescriptorBase&>(record).Save(writer);
    return writer.Bytes();
}

// Takes away one attribute of the element or of those in it, and gives its name; empty when there are fewer.
inline std::string DropAttribute(XmlElement element, int& index) {
    for (const auto& attribute : element.attributes()) {
        if (index-- > 0) continue;
        const std::string name = attribute.name();
        element.remove_attribute(attribute);
        return name;
    }
    for (const XmlElement& child : element.children()) {
        std::string name = DropAttribute(child, index);
        if (!name.empty()) return name;
    }
    return "";
}

// Packs a record and loads it again:
//
//   const auto ring = ExpectRoundTrip<EquippableItemDescriptor>(R"(<item id="7" kind="RING" …/>)");
//   EXPECT_EQ(ring._kind, ItemDescriptor::ItemKind::RING);
//
// Each attribute must be read and must show in the packed bytes: give them values that aren't their defaults. An
// attribute that the packed form leaves out is named in `unpacked`.
template <class Record>
Record ExpectRoundTrip(const char* xml, const std::vector<std::string>& unpacked = {}) {
    const XmlDocument document = engine::ParseXml(xml);
    const XmlElement element = document->document_element();
    const XmlAudit audit;
    Record record(element);
    for (const auto& mistake : audit.Mistakes(element)) ADD_FAILURE() << mistake.what;
    const std::string packed = Packed(record);

    Record loaded;
    BinaryReader reader(packed);
    static_cast<DescriptorBase&>(loaded).Load(reader);
    EXPECT_EQ(reader.Left(), 0);
    EXPECT_EQ(Packed(loaded), packed);

    for (int i = 0;; ++i) {
        const XmlDocument less = engine::ParseXml(xml);
        int index = i;
        const std::string name = DropAttribute(less->document_element(), index);
        if (name.empty()) break;
        if (std::find(unpacked.begin(), unpacked.end(), name) != unpacked.end()) continue;
        try {
            Record other(less->document_element());
            EXPECT_NE(Packed(other), packed) << "\"" << name << "\" makes no difference";
        } catch (const DataError&) {
            // It can't be left out.
        }
    }
    return loaded;
}
