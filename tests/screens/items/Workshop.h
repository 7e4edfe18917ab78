/*
 * Common ground for tests of the workshop screens. Open() has to come first: it stores the popup's
 * host in `screen`, and the lookups and presses by path start from there. Popups on top of that
 * screen are reached through Answer() from the UI root. Presses let a short time pass, while
 * AwaitAnswer() stops as soon as no request is pending, for tests that look at an effect as it
 * runs.
 */
#pragma once

#include <nlohmann/json.hpp>

#include "account/items/EquippableItem.h"
#include "account/items/InventoryManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "screens/items/cells/ItemSlotUI.h"
#include "shell/OpenPopup.h"
#include "shell/net/NetworkManager.h"
#include "support/Sight.h"
#include "support/SignedIn.h"

// A player with some money before one of the workshops' screens.
class Workshop : public SignedIn {
protected:
    static constexpr int DUST = 50001;

    Workshop() { Earn({.gold = 5000, .rp = 500}); }

    template <class Popup, class... Arguments>
    Popup& Open(const std::string& name, Arguments&&... arguments) {
        Popup* popup = OpenPopup<Popup>(name, std::forward<Arguments>(arguments)...);
        screen = &popup->Host();
        Pass(0.3f);
        return *popup;
    }

    engine::Object& At(const std::string& path) { return screen->Part("Background/" + path); }
    std::string TextAt(const std::string& path) { return ReadLabel(At(path)); }
    // Compares slot addresses, so two stacks of the same item are told apart. Throws if the slot
    // has no cell on this screen.
    engine::Object& CellOf(const ItemSlot& slot) {
        for (ItemSlotUI* cell : At("Slots").GetAllInChildren<ItemSlotUI>())
            if (cell->Slot() == &slot) return cell->Host();
        throw std::runtime_error("no cell shows slot " + std::to_string(slot.Index()));
    }
    void Press(const std::string& path) { Touch(At(path)); }
    void Touch(engine::Object& object) {  // and waits for what opens
        Tap(object);
        Pass(0.2f);
    }
    void Answer(const std::string& popup, const std::string& button) {
        Touch(manager->UIRoot()->Part(popup + "/Background/" + button));
    }
    // Until the server has answered, and no longer: an effect has only just begun.
    void AwaitAnswer() {
        // A failed assertion leaves just this helper; the calling test goes on.
        ASSERT_TRUE(Until([] { return !NetworkManager::Instance()->HasRequests(); }));
    }

    // Empties the label after reading, so that an old message cannot pass for a new one in the
    // next check.
    std::string Note() {
        auto& label = manager->UIRoot()->Part<ui::Label>("MessagePopup/Label");
        const std::string text = label.Text();
        label.SetText("");
        return text;
    }
    void ExpectNote(const char* key) { EXPECT_EQ(Note(), engine::Localized(key)); }
    // Asks for 0 pieces, since the yes or no is ignored and only the count handed back matters.
    int Owned(Type type, int id) {
        int count;
        player.HasItemLikeServer(id, type, 0, count, false);
        return count;
    }
    void FillUp(ItemBag& bag) {  // on the device alone
        // Adds full stacks until the bag takes no more, without telling the server, so no
        // comparison with it should follow.
        while (bag.PutItemInto(InventoryManager::MakeNewItem(Type::MATERIAL, 44001), 99)) {
        }
    }
    static std::shared_ptr<EquippableItem> Gear(const ItemSlot& slot) {
        return std::dynamic_pointer_cast<EquippableItem>(slot.Item());
    }
    // Gives the gem first, as the request needs the ids of both items.
    void SetGem(const ItemSlot& equipment, int gemId) {
        player.Inven().SendToPushSpinel(equipment.Item()->Id(), Give(Type::SPINEL, gemId).Item()->Id(), {}, {});
        Settle();
    }

    engine::Ref<engine::Object> screen;
};
