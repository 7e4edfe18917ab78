#pragma once

#include <limits>
#include <memory>
#include <vector>

#include "core/BinaryStream.h"
#include "core/Grid.h"
#include "core/OrderedMap.h"
#include "engine/base/Math.h"

// The fields of a packed record, written or read by one list that names them in their order:
//
//   void EquippableItemDescriptor::Fields(BinaryHelper& packed) {
//       packed.Serialize(_id, _name, AsByte(_rarity), Int16(_stackCount), _throwable, ByteCount(_optionPassiveIds));
//   }
//
// The type of a field tells how it is stored:
//   numbers          in as many bytes as their type has; a flag in one, an enum in two
//   std::string      its length, then its bytes in UTF-8
//   Color32          red, green, blue, alpha
//   Grid             width and height in two bytes each, then its values row by row; 0 by 0 when there is none
//   lists, maps      a count in two bytes, then the items, or each key with its value
//   records          a flag whether there is one, then its own fields; without the flag inside lists and maps.
//                    By value, or by a pointer that may be none
// AsByte, Int16, ByteCount and the others below choose another width. What doesn't fit its width raises a DataError.
//
// Reading adds to what lists and maps hold already, and leaves a record or grid as it was when none is stored. Records
// are read in their final place: what is in them may point at them.
class BinaryHelper {
public:
    enum class SerializeType { WRITE, READ };

    explicit BinaryHelper(BinaryWriter& writer) : _writer(&writer) {}
    explicit BinaryHelper(BinaryReader& reader) : _reader(&reader) {}
    SerializeType SerializeMode() const { return _writer ? SerializeType::WRITE : SerializeType::READ; }

    template <class... Fields>
    void Serialize(Fields&&... fields) {
        ((++_field, Field(fields)), ...);
    }
    int FieldNumber() const { return _field; }  // of the field in work, from 1

    template <class Stored, class V>
    struct As {
        V& value;
    };
    template <class Count, class Stored, class V>
    struct ListAs {
        std::vector<V>& list;
    };

private:
    template <class V>
    static constexpr bool isRecord = requires(V record, BinaryWriter& writer) {
        record.Save(writer);
    };
    // A few values that only appear inside a record need no more than their list of fields.
    template <class V>
    static constexpr bool isGroup = !isRecord<V> && requires(V group, BinaryHelper& fields) {
        group.Fields(fields);
    };
    template <class V>
    static constexpr bool isPointer = requires {
        typename V::element_type;
    };

    template <class V>
    void Field(V& value);
    template <class P>
    void Optional(P& record);

    // What stands in a list or map as well. The first is for numbers, enums and records.
    template <class V>
    void Item(V& value);
    void Item(std::string& text);
    void Item(Color32& color);
    template <class V>
    void Item(Grid<V>& grid);
    template <class V>
    void Item(std::vector<V>& list);
    template <class K, class V>
    void Item(OrderedMap<K, V>& map);
    template <class Stored, class V>
    void Item(As<Stored, V>& as);
    template <class Count, class Stored, class V>
    void Item(ListAs<Count, Stored, V>& as);

    template <class Stored, class V>
    void Number(V& value) {
        if (_reader)
            value = static_cast<V>(_reader->Read<Stored>());
        else
            WriteNumber<Stored>(value);
    }
    // Out of the way of reading, which a game does for a hundred thousand numbers at its start.
    template <class Stored, class V>
    [[gnu::noinline]] void WriteNumber(V value);
    template <class Count>
    int Size(std::size_t size);  // writes this one, or reads the one that is stored

    BinaryWriter* _writer = nullptr;
    BinaryReader* _reader = nullptr;
    int _field = 0;
};

// A number or enum in one byte (0 to 255), in two or in four.
template <class V>
BinaryHelper::As<std::uint8_t, V> AsByte(V& value) {
    return {value};
}
template <class V>
BinaryHelper::As<std::int16_t, V> Int16(V& value) {
    return {value};
}
template <class V>
BinaryHelper::As<std::int32_t, V> Int32(V& value) {
    return {value};
}
// A list with a count of one byte, or of two without a sign; and one whose items take one byte each as well.
template <class V>
BinaryHelper::ListAs<std::uint8_t, V, V> ByteCount(std::vector<V>& list) {
    return {list};
}
template <class V>
BinaryHelper::ListAs<std::uint16_t, V, V> UInt16Count(std::vector<V>& list) {
    return {list};
}
template <class V>
BinaryHelper::ListAs<std::uint8_t, std::uint8_t, V> Bytes(std::vector<V>& list) {
    return {list};
}

template <class V>
void BinaryHelper::Field(V& value) {
    if constexpr (isRecord<V> || isGroup<V> || isPointer<V>)
        Optional(value);
    else
        Item(value);
}

template <class V>
void BinaryHelper::Optional(V& record) {
    bool present = true;
    if constexpr (isPointer<V>) present = record != nullptr;
    Number<bool>(present);
    if (!present) return;
    if (_reader) record = V{};
    Item(record);
}

template <class V>
void BinaryHelper::Item(V& value) {
    if constexpr (isRecord<V>) {
        if (_writer)
            value.Save(*_writer);
        else
            value.Load(*_reader);
    } else if constexpr (isGroup<V>) {
        BinaryHelper fields = *this;
        value.Fields(fields);
    } else if constexpr (isPointer<V>) {
        if (_reader) value = V(new typename V::element_type);
        if (!value) throw DataError("a list or map can't hold none");
        Item(*value);
    } else if constexpr (std::is_enum_v<V>) {
        Number<std::int16_t>(value);
    } else {
        static_assert(std::is_arithmetic_v<V>, "this type has no packed form");
        Number<V>(value);
    }
}

inline void BinaryHelper::Item(std::string& text) {
    if (_writer)
        _writer->Write(text);
    else
        text = _reader->ReadText();
}

inline void BinaryHelper::Item(Color32& color) {
    for (std::uint8_t* channel : {&color.r, &color.g, &color.b, &color.a}) Item(*channel);
}

template <class V>
void BinaryHelper::Item(Grid<V>& grid) {
    const int width = Size<std::int16_t>(grid.Width()), height = Size<std::int16_t>(grid.Height());
    if (width == 0 || height == 0) return;
    if (_reader) {
        _reader->Expect(static_cast<std::size_t>(width) * height, sizeof(V));
        grid = Grid<V>(width, height);
    }
    for (V& value : grid.Cells()) Item(value);
}

template <class V>
void BinaryHelper::Item(std::vector<V>& list) {
    auto as = ListAs<std::int16_t, V, V>{list};
    Item(as);
}

template <class Count, class Stored, class V>
void BinaryHelper::Item(ListAs<Count, Stored, V>& as) {
    const auto item = [this](V& value) {
        if constexpr (std::is_same_v<Stored, V>)
            Item(value);
        else
            Number<Stored>(value);
    };
    const int count = Size<Count>(as.list.size());
    if (_writer) {
        for (V& value : as.list) item(value);
    } else {
        // A count says little in a damaged table: no more room is made than the bytes could fill.
        as.list.reserve(as.list.size() + std::min<std::size_t>(count, _reader->Left()));
        for (int i = 0; i < count; ++i) item(as.list.emplace_back());
    }
}

template <class K, class V>
void BinaryHelper::Item(OrderedMap<K, V>& map) {
    const int count = Size<std::int16_t>(map.size());
    if (_writer) {
        for (auto& [known, value] : map) {
            K key = known;
            Item(key);
            Item(value);
        }
    } else {
        for (int i = 0; i < count; ++i) {
            K key{};
            Item(key);
            Item(map.Add(std::move(key), V{}));
        }
    }
}

template <class Stored, class V>
void BinaryHelper::Item(As<Stored, V>& as) {
    Number<Stored>(as.value);
}

template <class Stored, class V>
void BinaryHelper::WriteNumber(V value) {
    if constexpr (!std::is_same_v<Stored, V>) {
        const auto number = static_cast<long long>(value);
        if (number < std::numeric_limits<Stored>::min() || number > std::numeric_limits<Stored>::max())
            _writer->Refuse(number, sizeof(Stored));
    }
    _writer->Write(static_cast<Stored>(value));
}

template <class Count>
int BinaryHelper::Size(std::size_t size) {
    if (_reader) return std::max<int>(_reader->Read<Count>(), 0);
    Number<Count>(size);
    return static_cast<int>(size);
}
