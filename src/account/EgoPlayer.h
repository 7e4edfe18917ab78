#pragma once

#include "account/Player.h"
#include "core/LocalPlayer.h"
#include "shell/LoginType.h"

// The player of this device, with the settings. Every screen, the stage and the actors read the account here.
// It is made when it is first asked for, before there are tables, and lasts for the whole run.
class EgoPlayer final : public Player, public LocalPlayer {
public:
    static constexpr const char* PLAYER_NAME_ALREADY_EXIST = "PLAYER_NAME_ALREADY_EXIST";

    static EgoPlayer& Instance();
    EgoPlayer();

    void Update() override {}  // an account that isn't loaded has nothing to do

    // The sign-in.
    ::LoginType LoginType() const { return _loginType; }
    void SetLoginType(::LoginType type) { _loginType = type; }
    bool Created() const { return _created; }  // this login made the account
    void SetCreated(bool created) { _created = created; }
    const std::string& UDID() const { return _udid; }  // the id of the device
    void SetUDID(std::string id) { _udid = std::move(id); }
    const std::string& ServerVersion() const { return _serverVersion; }
    void SetServerVersion(std::string version) { _serverVersion = std::move(version); }

    // Asks the server for a name, which other players will see. False, with a word to the player, when nobody may be
    // called so. When somebody else has it, PLAYER_NAME_ALREADY_EXIST is sent.
    bool SendToChangeName(const std::string& name);
    static bool IsValidPlayerName(std::string_view name);
    std::int64_t ChatbanEndTime() const { return _chatbanEndTime; }  // in milliseconds since 1970
    void SetChatbanEndTime(std::int64_t time) { _chatbanEndTime = time; }

    // The hero that is played. A change is remembered on the device and sends EGO_CHARACTER_CHANGED.
    using Player::Current;
    Character* SelectCharacter(ActorClass classType);  // none, and no change, when no hero has the class
    Character* ChangeCharacter(bool forward);          // the next or the last one, round and round

    // Where the hero is; all 0 in the world and in towns.
    int DungeonId() const { return _dungeonId; }
    int DungeonLevelId() const { return _dungeonLevelId; }
    int DungeonFloorId() const { return _dungeonFloorId; }
    void SetDungeon(int dungeonId = 0, int levelId = 0, int floorId = 0);

    // The normal speed of the game: what scene changes and hits that stop the time go back to.
    float BaseTimeScale() const { return _baseTimeScale; }
    void SetBaseTimeScale(float scale) { _baseTimeScale = scale; }

    // The settings, as last read. Whoever stores another value calls UpdatePrefs.
    void UpdatePrefs();
    int ControlType() const { return _controlType; }        // 0 smart, 1 classic
    float MoveThreshold() const { return _moveThreshold; }  // how far a finger must drag to start a walk
    float ControlScale() const { return _controlScale; }    // the size of the buttons on the screen
    int GraphicQuality() const { return _graphicQuality; }  // 0 is the lowest
    int RotationType() const { return _rotationType; }      // 0 as held, 1 upright, 2 sideways
    bool ShowHDR() const { return _showHDR; }
    bool ShowBlockGrid() const { return _showBlockGrid; }
    bool ShowChatting() const { return _showChatting; }
    bool ClearMinimapAlways() const { return _clearMinimapAlways; }
    float SoundVolume() const override { return _soundVolume; }
    float BGMVolume() const override { return _bgmVolume; }
    bool IsAgreeChatPolicy() const;
    void AgreeChatPolicy();

private:
    void Choose(Character& hero);

    ::LoginType _loginType = ::LoginType::NONE;
    bool _created = false;
    std::string _udid, _serverVersion;
    std::int64_t _chatbanEndTime = 0;
    int _dungeonId = 0, _dungeonLevelId = 0, _dungeonFloorId = 0;
    float _baseTimeScale = 1;

    int _controlType = 0, _graphicQuality = 0, _rotationType = 0;
    float _moveThreshold = 0, _controlScale = 0, _soundVolume = 0, _bgmVolume = 0;
    bool _showHDR = false, _showBlockGrid = false, _showChatting = false, _clearMinimapAlways = false;
};
