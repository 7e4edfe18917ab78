#include "stage/StageInstance.h"

#include <nlohmann/json.hpp>

#include "account/ItemBase.h"
#include "core/JsonHelper.h"
#include "data/battle/SkillDescriptor.h"
#include "data/world/DungeonDescriptor.h"
#include "screens/character/skills/SkillSlotUI.h"
#include "screens/dungeon/event/EventPopup.h"
#include "shell/Chatting.h"
#include "stage/Map.h"
#include "stage/Minimap.h"
#include "stage/Stage.h"
#include "units/Unit.h"

namespace {

REGISTER_COMPONENT(StageInstance);

Json ReadSetupJson(const std::string& jsonStr) {
    Json setup = Json::parse(jsonStr, nullptr, false);
    return setup.is_object() ? setup : Json::object();
}

}  // namespace

StageInstance::StageInstance() = default;
StageInstance::~StageInstance() = default;

// What the buttons of the direction pad send.
void StageInstance::Describe(engine::ClassInfo& as) {
    as.Method("MoveTop", &StageInstance::MoveTop)
        .Method("MoveTopRight", &StageInstance::MoveTopRight)
        .Method("MoveRight", &StageInstance::MoveRight)
        .Method("MoveBottomRight", &StageInstance::MoveBottomRight)
        .Method("MoveBottom", &StageInstance::MoveBottom)
        .Method("MoveBottomLeft", &StageInstance::MoveBottomLeft)
        .Method("MoveLeft", &StageInstance::MoveLeft)
        .Method("MoveTopLeft", &StageInstance::MoveTopLeft)
        .Method("Stop", &StageInstance::Stop);
}

void StageInstance::SetParent(Stage* stage) { _parent = stage; }

bool StageInstance::IsPub() const { return _desc && _desc->_type == DungeonDescriptor::DungeonType::PUB; }

bool StageInstance::IsEventMode() const { return _eventId != 0 && !IsEventPlayMode(); }

bool StageInstance::IsEventPlayMode() const { return _eventPopup && _eventPopup->IsPlayMode(); }

bool StageInstance::SkipGetItemMode() const {
    return _eventId != 0 && !(IsEventPlayMode() && _eventPopup->Desc()->_showPlayUI);
}

void StageInstance::SetPlayerEngaged(bool engaged) {
    if (_isPlayerEngaged == engaged) return;
    _isPlayerEngaged = engaged;
    EventManager::Instance().DispatchEvent({PLAYER_ENGAGED, {{"engaged", engaged}}});
}

bool StageInstance::IsNeedEightWayControl() const {
    return _player && (_isPlayerEngaged || _player->IsPlayingRoomBlock());
}

SkillSlotUI* StageInstance::GetSkillButton(int index) const {
    return 0 <= index && index < NUMBER_OF_SKILL_SLOT ? _skillButtons[static_cast<std::size_t>(index)].Get() : nullptr;
}

SkillSlotUI* StageInstance::FindSkillButton(const SkillDescriptor& skill) const {
    for (const auto& button : _skillButtons) {
        const ItemSlot* slot = button ? button->Slot() : nullptr;
        const auto item = slot ? slot->Item() : nullptr;
        if (item && item->Desc() && item->Desc()->_id == skill._id) return button;
    }
    return nullptr;
}

// The text that names a stage

std::string StageInstance::MakeSetupJson(const SetupTarget& target, const Unit* player, const Json* jsonObj) {
    Json setup = {{"spotId", target.spotId},
                  {"levelId", target.levelId},
                  {"floorId", target.floorId},
                  {"eventId", target.eventId},
                  {"returnPub", target.returnPub}};
    if (jsonObj) setup["jsonObj"] = *jsonObj;
    if (player) {
        // What ends after some turns ends with the floor.
        Json lasting = Json::array();
        for (const auto& abnormality : player->Condition().AbnormalityList())
            if (abnormality->Desc()->_turn == 0) lasting.push_back(abnormality->Desc()->_id);
        setup["player"] = {{"hp", player->Hp()}, {"abn", std::move(lasting)}};
    }
    return setup.dump();
}

StageInstance::SetupTarget StageInstance::ParseSetupJson(const std::string& jsonStr) {
    const Json setup = ReadSetupJson(jsonStr);
    SetupTarget target;
    JsonHelper::GetIntField(setup, "spotId", target.spotId, 0);
    JsonHelper::GetIntField(setup, "levelId", target.levelId, 0);
    JsonHelper::GetIntField(setup, "floorId", target.floorId, 0);
    JsonHelper::GetIntField(setup, "eventId", target.eventId, 0);
    JsonHelper::GetBoolField(setup, "returnPub", target.returnPub);
    return target;
}

bool StageInstance::ParseSetupJson_Player(const std::string& jsonStr, int& hp, std::vector<int>& abnList) {
    const Json setup = ReadSetupJson(jsonStr);
    const Json* player = nullptr;
    if (!JsonHelper::GetObjectField(setup, "player", player) || !player->is_object()) return false;
    JsonHelper::GetIntField(*player, "hp", hp, hp);
    std::vector<int> conditions;
    JsonHelper::GetIntArrayField(*player, "abn", conditions);
    abnList.insert(abnList.end(), conditions.begin(), conditions.end());
    return true;
}

void StageInstance::ParseSetupJson_Mode() {
    if (_mode != StagePlayMode::RULER_OF_MINE) return;
    _playerRankingList.clear();
    const Json setup = ReadSetupJson(_setupJson);
    const Json* players = nullptr;
    if (!JsonHelper::GetArrayField(setup, "jsonObj", players)) return;
    for (const Json& player : *players) {
        PlayerRankingInfo& info = _playerRankingList.emplace_back();
        JsonHelper::GetStringField(player, "name", info.Name);
        for (const auto& [name, heroClass] :
             {std::pair("fighter", ActorClass::FIGHTER), {"archer", ActorClass::ARCHER}}) {
            PlayerCharacterInfo& hero = info.Heroes.emplace_back(PlayerCharacterInfo{.Class = heroClass});
            const Json* worn = nullptr;
            if (!JsonHelper::GetObjectField(player, name, worn)) continue;
            JsonHelper::GetIntArrayField(*worn, "equipment", hero.Equipments);
            JsonHelper::GetIntArrayField(*worn, "avatar", hero.Avatars);
        }
    }
}
