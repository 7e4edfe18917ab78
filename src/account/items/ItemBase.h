#pragma once

#include <cstdint>
#include <memory>

#include "data/economy/ItemDescriptor.h"

class AvatarItemDescriptor;
class ConsumableItemDescriptor;

// An item that a player owns, sees in a shop or gets as a reward: a record of the tables, and what is particular to
// this very one. It stands in one slot of one bag; whoever takes it out puts it somewhere else, or it is gone.
class ItemBase {
public:
    using ItemType = ItemDescriptor::ItemType;

    // An item of the class that its type asks for. None, with a line in the log, when the tables lack it. With a uid of
    // 0 it is new: it gets an id of this device, until the server knows it and gives it another.
    static std::shared_ptr<ItemBase> CreateItem(std::int64_t uid, ItemType type, int id);
    static std::int64_t GenerateUniqueId();

    ItemBase(std::int64_t uid, ItemType type, int id);
    ItemBase(const ItemBase&) = delete;
    virtual ~ItemBase() = default;

    std::int64_t Id() const { return _id; }
    bool NeedUpdate() const { return _needUpdate; }  // the server doesn't know it yet
    void UpdateUniqueId(std::int64_t uid);           // the one that the server gave
    const ItemDescriptor* Desc() const { return _desc; }

    bool IsA(ItemType type, int id) const { return _desc && _desc->_type == type && _desc->_id == id; }
    int StackCount() const;  // how many lie in one slot
    // Whether both may lie on one stack. What is like no other item lies alone.
    bool StacksWith(const ItemBase& other) const;

    // The player's marks: it can't be sold or used up; it isn't seen on the hero.
    bool IsLocked() const { return _isLocked; }
    void Lock(bool isLocked) { _isLocked = isLocked; }
    bool IsVisible() const { return _isVisible; }
    void SetVisible(bool isVisible) { _isVisible = isVisible; }

    // Made only to be shown; nobody owns it.
    bool IsTemporary() const { return _isTemprary; }
    void SetTemporary(bool isTemporary) { _isTemprary = isTemporary; }

protected:
    ItemBase() = default;  // without an id

    const ItemDescriptor* _desc = nullptr;

private:
    std::int64_t _id = 0;
    bool _needUpdate = false;
    bool _isLocked = false, _isVisible = true, _isTemprary = false;
};

// Something to wear.
class AvatarItem : public ItemBase {
public:
    using ItemBase::ItemBase;
    const AvatarItemDescriptor* AvatarDesc() const;
};

class ConsumableItem final : public ItemBase {
public:
    using ItemBase::ItemBase;
    const ConsumableItemDescriptor* ConsumableDesc() const;
};

class UsableItem final : public ItemBase {
public:
    using ItemBase::ItemBase;
};
