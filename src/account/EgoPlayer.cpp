#include "account/EgoPlayer.h"

#include <algorithm>

#include "engine/Runtime.h"
#include "engine/files/Preferences.h"

using engine::Preferences;

namespace {

constexpr const char* SELECTED_CLASS = "SelectClass";
constexpr const char* CHAT_POLICY = "CHAT_POLICY_AGREEMENT";

}  // namespace

EgoPlayer& EgoPlayer::Instance() { return engine::Runtime::Current().Single<EgoPlayer>(); }

EgoPlayer::EgoPlayer() { UpdatePrefs(); }
EgoPlayer::~EgoPlayer() = default;

void EgoPlayer::Update() {
    if (!_setupFinished) return;
    for (const auto& hero : Heroes()) hero->Update();
}

Character* EgoPlayer::SelectCharacter(ActorClass classType) {
    for (const auto& hero : Heroes()) {
        if (hero->ClassType() != classType) continue;
        Choose(*hero);
        return hero.get();
    }
    return nullptr;
}

Character* EgoPlayer::ChangeCharacter(bool forward) {
    if (!Current()) return nullptr;
    const auto& heroes = Heroes();
    const auto now =
        std::find_if(heroes.begin(), heroes.end(), [&](const auto& hero) { return hero.get() == Current(); });
    const std::size_t step = forward ? 1 : heroes.size() - 1;
    Choose(*heroes[(now - heroes.begin() + step) % heroes.size()]);
    return Current();
}

void EgoPlayer::Choose(Character& hero) {
    Preferences::Current().SetString(SELECTED_CLASS, EnumName(hero.ClassType()));
    MakeCurrent(hero);
}

void EgoPlayer::SetDungeon(int dungeonId, int levelId, int floorId) {
    _dungeonId = dungeonId;
    _dungeonLevelId = levelId;
    _dungeonFloorId = floorId;
}

void EgoPlayer::UpdatePrefs() {
    const Preferences& stored = Preferences::Current();
    _controlType = stored.GetInt("ControlType", 0);
    _moveThreshold = stored.GetFloat("MOVE_THRESHOLD", 0.055f);
    _controlScale = stored.GetFloat("CONTROL_SCALE", 0.75f);
    _graphicQuality = stored.GetInt("QualityLevel", 1);
    _rotationType = stored.GetInt("RotationType", 1);
    _showHDR = stored.GetInt("HDR", 0) != 0;
    _showBlockGrid = stored.GetInt("ShowBlockGrid", 1) != 0;
    _showChatting = stored.GetInt("ShowChatting", 1) != 0;
    _clearMinimapAlways = stored.GetBool("allminimap", false);
    _soundVolume = stored.GetFloat("SoundVolume", 1);
    _bgmVolume = stored.GetFloat("BGMVolume", 1);
}

bool EgoPlayer::IsAgreeChatPolicy() const { return Preferences::Current().GetBool(CHAT_POLICY); }
void EgoPlayer::AgreeChatPolicy() { Preferences::Current().SetBool(CHAT_POLICY, true); }
