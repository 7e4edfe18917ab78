#pragma once

#include "core/OrderedMap.h"
#include "data/store/RecordXml.h"

// The usual XML table: each child of the root is a record, whatever it is called.
//
//   OrderedMap<int, SoundDescriptor> SoundDescriptor::Parse(std::string_view text) {
//       return ParseRecords<SoundDescriptor>(text);
//   }

// An empty text has no root, and so no records. One that isn't XML raises a DataError.
XmlDocument ParseTable(std::string_view text);

template <class Record>
std::vector<Record> ParseList(std::string_view text) {
    const XmlDocument document = ParseTable(text);
    const auto elements = RecordXml(document->document_element()).Children();
    return {elements.begin(), elements.end()};
}

// The records of these elements by their ids, or by another of their fields.
template <class Record, class Key = int>
OrderedMap<Key, Record> ReadRecords(const std::vector<XmlElement>& elements, Key Record::*id = &Record::_id) {
    OrderedMap<Key, Record> records;
    for (const XmlElement& element : elements) {
        Record record(element);
        Key key = record.*id;
        records.Add(std::move(key), std::move(record));
    }
    return records;
}

template <class Record, class Key = int>
OrderedMap<Key, Record> ParseRecords(std::string_view text, Key Record::*id = &Record::_id) {
    const XmlDocument document = ParseTable(text);
    return ReadRecords<Record>(RecordXml(document->document_element()).Children(), id);
}
