#pragma once

#include "core/OrderedMap.h"
#include "data/store/DescriptorBase.h"

// The usual packed table: a count, then the records. The packer saves it, the loaders of the record classes read it:
//
//   OrderedMap<int, QuestDescriptor> QuestDescriptor::Load(std::string_view bytes) {
//       return LoadRecords<QuestDescriptor>("QuestDescriptor", bytes);
//   }

template <class Record>
std::string SaveRecords(OrderedMap<int, Record>& records) {
    BinaryWriter writer;
    writer.Write(static_cast<std::int32_t>(records.size()));
    for (auto& [id, record] : records) static_cast<DescriptorBase&>(record).Save(writer);
    return writer.Bytes();
}

// For a loader that has read all it knows: more bytes mean that the table is damaged, or another one.
inline void ExpectEnd(const BinaryReader& reader) {
    if (reader.Left()) throw DataError(std::to_string(reader.Left()) + " bytes are left over");
}

// The records by their ids, or by another of their fields.
template <class Record>
OrderedMap<int, Record> LoadRecords(std::string_view name, std::string_view bytes, int Record::*id = &Record::_id) {
    OrderedMap<int, Record> records;
    BinaryReader reader(DescriptorBase::Decode(name, bytes));
    for (auto left = reader.Read<std::int32_t>(); left > 0; --left) {
        Record record;
        static_cast<DescriptorBase&>(record).Load(reader);
        const int key = record.*id;
        records.Add(key, std::move(record));
    }
    ExpectEnd(reader);
    return records;
}

// Tables of sets, such as the skills of each monster: under each id a short list of records.
template <class Record>
std::string SaveSets(OrderedMap<int, std::vector<Record>>& sets) {
    BinaryWriter writer;
    writer.Write(static_cast<std::int32_t>(sets.size()));
    for (auto& [id, records] : sets) {
        writer.Write(static_cast<std::int32_t>(id));
        BinaryHelper(writer).Serialize(records);
    }
    return writer.Bytes();
}

template <class Record>
OrderedMap<int, std::vector<Record>> LoadSets(std::string_view name, std::string_view bytes) {
    OrderedMap<int, std::vector<Record>> sets;
    BinaryReader reader(DescriptorBase::Decode(name, bytes));
    for (auto left = reader.Read<std::int32_t>(); left > 0; --left) {
        const auto id = reader.Read<std::int32_t>();
        BinaryHelper(reader).Serialize(sets.Add(id, {}));
    }
    ExpectEnd(reader);
    return sets;
}
