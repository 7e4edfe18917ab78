/*
 * Gives the item tests a signed-in player who can open the bag, tap through it and read what it
 * shows. Parts are addressed by path below the background of the bag or of the item sheet, and are
 * looked up anew at each call. Taps go through Press, which lets the screen settle, so a check on
 * the next line sees the result.
 */
#pragma once

#include "account/items/EquippableItem.h"
#include "account/items/InventoryManager.h"
#include "account/log/UserlogManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "screens/items/bag/EquipmentPopup.h"
#include "screens/items/bag/InventoryPopup.h"
#include "screens/items/sheet/ItemPopup.h"
#include "support/Sight.h"
#include "support/SignedIn.h"

// A player who handles the inventory and the item sheet.
class AtTheBags : public SignedIn {
protected:
    using Mode = SlotManagerPopup::OpenMode;
    static constexpr int KNIFE = 1111, SOCKETED_KNIFE = 1113, SWORD_OF_LEVEL_6 = 1121, SPADE = 1511, BOW = 1311;
    static constexpr int SHIELD = 1811, HAT = 1911, PRECIOUS_COAT = 2013, RING = 2611;
    static constexpr int NAILS = 41001, EELSKIN = 42001, DUST = 50001, GARNET = 1000001, FROG_HAT = 50102;

    void Open(Mode mode = Mode::INVENTORY) {
        InventoryPopup::Open(mode);
        Settle();
    }
    void Press(engine::Object& object) {
        Tap(object);
        Settle();
    }
    void Confirm(const std::string& dialog = "AlertPopup(Clone)") {
        Press(manager->UIRoot()->Part(dialog + "/Background/ConfirmButton"));
    }
    // The first tap opens the sheet of the cell and the second uses the item from there, so the
    // cell has to hold something.
    void UseFrom(int cell) {
        Press(Cell(cell));
        Press(Sheet("UseButton"));
    }

    engine::Object& Bag(const std::string& path) { return manager->InventoryPopup()->Part("Background/" + path); }
    engine::Object& Sheet(const std::string& path) { return manager->ItemPopup()->Part("Background/" + path); }
    engine::Object& Tab(int number) { return Bag("InventoryBackground/Tab" + std::to_string(number)); }
    engine::Object& Cell(int index) { return *Bag("Slots").Child(index); }
    bool SheetIsOpen() { return manager->ItemPopup()->Active(); }
    static const std::string& TextOf(const engine::Object& label) { return ReadLabel(label); }
    static bool Offered(const engine::Object& button) {
        return button.ActiveInScene() && button.Get<ui::Button>()->Enabled();
    }
    // A note that is hidden does not count, even if its label still holds the words.
    bool Says(const char* key) {
        const engine::Object& note = manager->UIRoot()->Part("MessagePopup");
        return note.Active() && TextOf(note.Part("Label")) == engine::Localized(key);
    }

    // The ids of the records in the first slots; 0 where there is nothing.
    static std::vector<int> Ids(const ItemBag& bag, int slots) {
        std::vector<int> ids;
        for (int i = 0; i < slots; ++i)
            ids.push_back(bag.GetSlot(i)->IsEmpty() ? 0 : bag.GetSlot(i)->Item()->Desc()->_id);
        return ids;
    }
    // The cast is unchecked: the slot has to be filled, and with a piece of equipment.
    static EquippableItem& Piece(const ItemSlot& slot) { return static_cast<EquippableItem&>(*slot.Item()); }
    ItemSlot& GiveWithGem() {
        Earn({.gold = 200});
        ItemSlot& knife = Give(Type::EQUIPPABLE, SOCKETED_KNIFE);
        // The request names both items by id, so they have to be given first. Settle lets it
        // finish before the caller sees the slot.
        player.Inven().SendToPushSpinel(knife.Item()->Id(), Give(Type::SPINEL, GARNET).Item()->Id(), {}, {});
        Settle();
        return knife;
    }
};
