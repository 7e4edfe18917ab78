#pragma once

#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "support/Sight.h"
#include "support/SignedIn.h"

// A player in front of one of the shops' screens. Paths start at the UI root.
class Shopping : public SignedIn {
protected:
    engine::Object& At(const std::string& path) { return manager->UIRoot()->Part(path); }
    std::string TextAt(const std::string& path) { return ReadLabel(At(path)); }
    bool Shown(const std::string& path) {
        const engine::Object* object = manager->UIRoot()->Find(path);
        return object && object->ActiveInScene();
    }
    std::string Note() { return Shown("MessagePopup") ? TextAt("MessagePopup/Label") : ""; }

    void Press(const std::string& path) {
        Tap(At(path));
        Settle();
    }
    void Confirm() { Press("AlertPopup(Clone)/Background/ConfirmButton"); }

    void Own(int gold, int crystal = 0) { Earn({.gold = gold - player.Gold(), .crystal = crystal - player.Crystal()}); }
    void ReachLevel(int level) { Earn({.exp = tables.ExpSets().Get(level) - player.Exp()}); }

    // A record of the device's tables, to make it say what the sample game doesn't.
    template <class Record>
    static Record& Edit(const Record& record) {
        return const_cast<Record&>(record);
    }

    const TableManager& tables = TableManager::Instance();
};
