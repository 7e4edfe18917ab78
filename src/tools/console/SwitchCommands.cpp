/*
 * Console commands that switch global modes and settings. Plain switches go through Set() or
 * Flip(), which write a flag in the global configuration by reference and print a line; the named
 * handlers do what takes more than a flag. Only the AI debug command needs a stage, so the others
 * have to work without a hero or a scene object.
 */
#include "account/EgoPlayer.h"
#include "core/GlobalConfiguration.h"
#include "core/PlayerSettings.h"
#include "engine/Clock.h"
#include "engine/files/Preferences.h"
#include "engine/scene/Scene.h"
#include "stage/StageInstance.h"
#include "tools/console/Command.h"
#include "units/Unit.h"

namespace console {

namespace {

void Set(bool& mode, bool on, std::string_view text) {
    mode = on;
    Say(text);
}

// The arguments are worked out before Set() writes, so both read the old value: with mode false,
// true is stored and onText is said.
void Flip(bool& mode, std::string_view onText, std::string_view offText) { Set(mode, !mode, mode ? offText : onText); }

void EndCoolTimes() {
    EgoPlayer& player = EgoPlayer::Instance();
    // Without a player or a hero in the scene there is nothing to clear, but the flag is still
    // set.
    if (Unit* hero = player.Current() ? player.Current()->Instance() : nullptr) hero->ClearSkillCool();
    Set(GlobalConfiguration::Current().NoCoolTime, true, "Skill Cooltime Not set");
}

void FlipAIDebug(const Call& call) {
    // This flag lies behind a getter and a setter, so Flip() can't take it by reference.
    call.stage->SetAIDebug(!call.stage->AIDebug());
    Say("Set AI Debug mode " + TrueOrFalse(call.stage->AIDebug()));
}

void FlipMovieMode() {
    bool& movieMode = GlobalConfiguration::Current().MovieMode;
    Flip(movieMode, "movie mode on.", "movie mode off.");
    // movieMode is a reference and holds the new value by now: the counter is hidden while the
    // mode is on.
    if (engine::Object* counter = engine::Scene::Current().FindAnywhere("Advanced FPS Counter"))
        counter->SetActive(!movieMode);
}

void ScaleSpeed(float factor, std::string_view text) {
    float& normal = GlobalConfiguration::Current().BaseTimeScale;
    // The factor changes the stored base itself, so calls add up: from 1, two "/haste" give 4, and
    // a "/slow" then gives 2.
    engine::Clock::Current().SetTimeScale(normal *= factor);
    Say(text);
}

void FlipAllMinimaps() {
    engine::Preferences& stored = engine::Preferences::Current();
    const bool on = !stored.GetBool("allminimap");
    stored.SetBool("allminimap", on);
    // Comes after the write, so the new value is already stored when it runs.
    PlayerSettings::Instance().UpdatePrefs();
    Say(on ? "Turned on clearing all minimaps" : "Turned off clearing all minimaps");
}

// IsMortal is the reverse of what "/immortal" says, so that row stores false.
constexpr Command SWITCH_TABLE[] = {
    {"/immortal", Any, Needs::Nothing, [] { Set(GlobalConfiguration::Current().IsMortal, false, "Immortal Mode"); }},
    {"/mortal", Any, Needs::Nothing, [] { Set(GlobalConfiguration::Current().IsMortal, true, "Mortal Mode"); }},
    {"/cooltime", Any, Needs::Nothing,
     [] { Set(GlobalConfiguration::Current().NoCoolTime, false, "Skill Cooltime set"); }},
    {"/nocooltime", Any, Needs::Nothing, EndCoolTimes},
    {"/forcecritical", Any, Needs::Nothing,
     [] {
         Flip(GlobalConfiguration::Current().ForceCritical, "Force Critical mode True", "Force Critical mode False");
     }},
    {"/aidebug", Any, Needs::Stage, FlipAIDebug},
    {"/brr /bossrun_refresh", Any, Needs::Nothing,
     [] {
         Flip(GlobalConfiguration::Current().BOSSRUN_REFRESH, "Turned on bossrun refresh.",
              "Turned off bossrun refresh.");
     }},
    {"/luckyguy", Any, Needs::Nothing,
     [] { Flip(GlobalConfiguration::Current().LUCKY_GUY, "I'm a lucky guy!", "I'm a loser again..."); }},
    {"/opm /onepunchman", Any, Needs::Nothing,
     [] {
         Flip(GlobalConfiguration::Current().ONEPUNCH_MAN, "You are the ONE-PUNCH-MAN!",
              "You are not anymore ONE-PUNCH-MAN!");
     }},
    {"/movie /mv", Any, Needs::Nothing, FlipMovieMode},
    {"/haste", Any, Needs::Nothing, [] { ScaleSpeed(2, "Haste set"); }},
    {"/slow", Any, Needs::Nothing, [] { ScaleSpeed(0.5f, "Slow set"); }},
    {"/allminimap", Any, Needs::Nothing, FlipAllMinimaps},
};

}  // namespace

const std::span<const Command> switchCommands = SWITCH_TABLE;

}  // namespace console
