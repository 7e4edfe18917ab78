#include "account/EgoPlayer.h"

#include <nlohmann/json.hpp>

#include "core/EventManager.h"
#include "core/JsonHelper.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/base/Utf.h"
#include "engine/files/Localization.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/NetworkManager.h"

namespace {

constexpr int PLAYER_NAME_LENGTH_MIN = 2, PLAYER_NAME_LENGTH_MAX = 8;

void Tell(const char* key) { SceneManagerGame::Instance()->ShowMessage(engine::Localized(key), 1.5f); }

}  // namespace

bool EgoPlayer::IsValidPlayerName(std::string_view name) {
    const int length = engine::Length16(name);
    return length >= PLAYER_NAME_LENGTH_MIN && length <= PLAYER_NAME_LENGTH_MAX &&
           name.find_first_of("~!#$%^&*()_+-=[]{};:',./<>?|\\@\"` ") == name.npos &&
           TableManager::Instance().CheckWordFilter(name);
}

bool EgoPlayer::SendToChangeName(const std::string& name) {
    if (!IsValidPlayerName(name)) {
        Tell("INVALID_PLAYER_NAME");
        return false;
    }
    const auto answered = [this, name](const Json& reply) {
        if (JsonHelper::IsSuccess(reply)) {
            engine::log::Info("message [name_change] success.");
            SetName(name);
            return;
        }
        engine::log::Warning("message [name_change] fail.");
        Tell("PLAYER_NAME_ALREADY_EXIST");
        EventManager::Instance().DispatchEvent({PLAYER_NAME_ALREADY_EXIST});
    };
    NetworkManager::Instance()->SendApi({{"name", "name_change"},
                                         {"player_id", PlayerLongId()},
                                         {"player_instance_id", PlayerInstanceId()},
                                         {"player_name", name}},
                                        engine::Bind(this, answered));
    return true;
}
