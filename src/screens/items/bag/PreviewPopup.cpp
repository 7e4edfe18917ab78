/*
 * Shows a hero in 3D within a popup, either trying on one avatar item or dressed as another player
 * is. Both Setup overloads store their data and then set _previewType, which is tied to Show. Show
 * replaces the model with a new one, and PlaceModel hands that to the controller which turns it.
 * Because the popup opens with a tween, the placing waits for OnStartTweenFinished; the change
 * button does both steps itself.
 */
#include "screens/items/bag/PreviewPopup.h"

#include "account/EgoPlayer.h"
#include "core/EngineHelper.h"
#include "core/ResourceManager.h"
#include "data/economy/Prices.h"
#include "engine/files/Localization.h"
#include "shell/SceneManagerBase.h"
#include "units/Unit.h"

namespace {

REGISTER_COMPONENT(PreviewPopup);

constexpr int FIGHTER_ID = 10010, ARCHER_ID = 20010;
constexpr vec3 OUT_OF_SIGHT{10, 10, 10};  // until the popup stands open

// The records that a hero wears of one kind. What is no list of numbers counts as nothing.
std::vector<int> Worn(const Json& outfits, const char* hero, const char* kind) {
    std::vector<int> ids;
    // A const Json may not be indexed with a missing key, so both keys are tested first. Null
    // outfits pass through here too and give an empty list.
    if (!outfits.contains(hero) || !outfits[hero].contains(kind)) return ids;
    for (const Json& id : outfits[hero][kind])
        if (id.is_number_integer()) ids.push_back(id.get<int>());
    return ids;
}

}  // namespace

void PreviewPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickChangeButton", &PreviewPopup::OnClickChangeButton);
}

void PreviewPopup::Setup(const AvatarItemDescriptor* desc) {
    _avatarDesc = desc;
    // Set last, since Show reads the descriptor and this value leads to it.
    _previewType = PreviewType::AVATAR;
}

void PreviewPopup::Setup(std::string name, Json outfits, ActorClass classType) {
    _name = std::move(name);
    _outfits = std::move(outfits);
    _classType = classType;
    _previewType = PreviewType::PLAYER;
}

void PreviewPopup::Show() {
    const bool ofPlayer = *_previewType == PreviewType::PLAYER;
    Part("Background/ChangeButton").SetActive(ofPlayer);
    Text("Background/TitleLabel", ofPlayer ? _name : engine::Localized("PREVIEW_TITLE"));
    CleanupModel();
    if (ofPlayer)
        SetupPlayerModel();
    else
        SetupAvatarModel();
    // Comes after the dressing, so that the recursive change also reaches what the outfit has hung
    // on the model.
    if (_target) EngineHelper::ChangeLayerRecursive(_target->Host(), engine::layers::UI3D);
}

void PreviewPopup::SetupAvatarModel() {
    if (!_avatarDesc) return;
    const ActorClass limit = _avatarDesc->_limitClass;
    // An item for fighters or archers is shown on that class whoever is playing; with another
    // limit, such as ALL, the current class tries it on.
    const bool forOne = limit == ActorClass::FIGHTER || limit == ActorClass::ARCHER;
    if (CreateModel(forOne ? limit : EgoPlayer::Instance().CurrentClass()))
        _target->ModelController().EquipModel(UnitModelController::LookOf(*_avatarDesc), true);
}

void PreviewPopup::SetupPlayerModel() {
    const char* hero = _classType == ActorClass::ARCHER ? "archer" : "fighter";
    if (CreateModel(_classType)) _target->EquipModel(Worn(_outfits, hero, "equipment"), Worn(_outfits, hero, "avatar"));
}

bool PreviewPopup::CreateModel(ActorClass heroClass) {
    engine::Object* model = ResourceManager::Create("Prefab/Unit", Manager()->UI3DRoot());
    if (!model) return false;
    model->SetName("UI Unit Model (3D)");
    _target = model->Get<Unit>();
    const bool made = _target->Setup({.id = heroClass == ActorClass::ARCHER ? ARCHER_ID : FIGHTER_ID,
                                      .dir = Direction::NONE,
                                      .team = ActorTeam::PLAYER,
                                      .level = economy::MAX_LEVEL});
    model->SetLocalPosition(OUT_OF_SIGHT);
    // A unit that couldn't be set up is removed again, and the false result keeps the callers from
    // dressing it.
    if (!made) CleanupModel();
    return made;
}

void PreviewPopup::CleanupModel() {
    // The controller lets go of the model before the unit is destroyed.
    _modelController.Close();
    if (_target) _target->Host().Destroy();
}

void PreviewPopup::OnStartTweenFinished() {
    PopupBase::OnStartTweenFinished();
    PlaceModel();
}

void PreviewPopup::PlaceModel() {
    constexpr float closer = 1.55f;  // than among the cells of the inventory; a cloud over the hat has room, too
    _modelController.Setup(&Host(), _target, Find("Background/ModelPoint"), closer);
}

void PreviewPopup::OnClickChangeButton() {
    _classType = _classType == ActorClass::FIGHTER ? ActorClass::ARCHER : ActorClass::FIGHTER;
    // The type stays PLAYER, so Show is called directly. The opening tween is over by now, which
    // is why PlaceModel must follow here.
    Show();
    PlaceModel();
}
