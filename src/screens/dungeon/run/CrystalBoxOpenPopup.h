#pragma once

#include "engine/base/Handler.h"
#include "engine/scene/Deferred.h"
#include "shell/PopupBase.h"

// Asks whether to open a crystal box, and names its price.
class CrystalBoxOpenPopup final : public PopupBase {
public:
    MEMBER_ENUM(Type, int, NONE = 0, NORMAL, SPECIAL, LEGENDARY, MINE_OF_THE_DEATH)
    using Callback = engine::Handler<bool(CrystalBoxOpenPopup&)>;  // whether the dialog may close

    static void Describe(engine::ClassInfo& as);

    struct Offer {
        Type type = Type::NORMAL;
        Callback confirmCallback, cancelCallback;
        int needCrystal = 0;
        bool showFree = false;  // this once it costs nothing
    };
    void Setup(Offer offer) { _offer = std::move(offer); }
    bool IsShowFree() const { return _offer && _offer->showFree; }

private:
    void Show();
    void OnClickConfirmButton();
    void OnClickCancelButton();

    engine::Deferred<Offer> _offer{this, &CrystalBoxOpenPopup::Show};
};
