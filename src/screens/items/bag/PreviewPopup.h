#pragma once

#include <nlohmann/json.hpp>
#include <string>

#include "data/Kinds.h"
#include "engine/base/Json.h"
#include "engine/scene/Deferred.h"
#include "screens/character/hud/UIModelController.h"
#include "shell/PopupBase.h"

class AvatarItemDescriptor;

// A hero to turn with a finger: a bare one who tries something on, or those of another player, as they are dressed.
class PreviewPopup final : public PopupBase {
public:
    MEMBER_ENUM(PreviewType, int, UNKNOWN = 0, AVATAR, PLAYER)

    static void Describe(engine::ClassInfo& as);

    void Setup(const AvatarItemDescriptor* desc);  // none leaves the frame empty
    // The outfits are the server's: {"fighter": {"equipment": [ids], "avatar": [ids]}, "archer": …}.
    void Setup(std::string name, Json outfits, ActorClass classType);

    void OnFrame() override { _modelController.Update(true); }
    void OnDisable() override { CleanupModel(); }

private:
    void Show();
    void SetupAvatarModel();
    void SetupPlayerModel();
    bool CreateModel(ActorClass heroClass);
    void CleanupModel();
    void OnStartTweenFinished() override;
    void PlaceModel();
    void OnClickChangeButton();

    engine::Deferred<PreviewType> _previewType{this, &PreviewPopup::Show};
    const AvatarItemDescriptor* _avatarDesc = nullptr;
    std::string _name;
    Json _outfits;
    ActorClass _classType = ActorClass::FIGHTER;
    engine::Ref<Unit> _target;
    UIModelController _modelController;
};
