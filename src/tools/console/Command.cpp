/*
 * Finds the command for a typed call and runs it. Run goes through the tables of all topics in a
 * fixed order, and the first row that fits in word count, name and needs is taken. The needs are
 * tested before the action, so that actions can use the stage or the hero without asking. The Call
 * methods read the arguments, with word 0 being the command.
 */
#include "tools/console/Command.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "core/StringHelper.h"
#include "engine/base/Parse.h"
#include "shell/SceneManagerGame.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

namespace console {

namespace {

// The fallback is for a missing word only. One that is there but can't be read doesn't lead back
// to it; Number tells that case apart.
template <class Value>
Value ReadOr(const Call& call, std::size_t word, Value absent) {
    if (word >= call.words.size()) return absent;
    Value value = 0;
    engine::ReadNumber(call.words[word], value);
    return value;
}

bool IsCalled(const Command& command, std::string_view word) {
    // Whole names are compared, so "/ab" fits "/ab /abn" but "/a" doesn't.
    return std::ranges::count(StringHelper::Split(command.names, " "), word) > 0;
}

bool Has(const Call& call, Needs needs) {
    switch (needs) {
        case Needs::Game:
            return SceneManagerGame::HasInstance();
        case Needs::Account:
            return EgoPlayer::Instance().Current();
        case Needs::Stage:
            return call.stage && call.stage->FloorDesc();
        case Needs::Hero:
            return call.stage && call.stage->Player();
        default:
            return true;
    }
}

}  // namespace

std::optional<int> Call::Number(std::size_t word) const {
    int number;
    if (word < words.size() && engine::ReadNumber(words[word], number)) return number;
    return {};
}

int Call::NumberOr(std::size_t word, int absent) const { return ReadOr(*this, word, absent); }
float Call::RealOr(std::size_t word, float absent) const { return ReadOr(*this, word, absent); }
// Doesn't look for null, so it may be used only after Needs::Hero has been met.
Unit& Call::Hero() const { return *stage->Player(); }

void Action::operator()(const Call& call) const {
    if (_plain) return _plain();
    if (_withCall) return _withCall(call);
    // Without a readable number in word 1 the action is left out, and nothing is said.
    if (const std::optional<int> number = call.Number(1)) _withNumber(call, *number);
}

std::vector<const Command*> AllCommands() {
    std::vector<const Command*> all;
    for (const auto topic : {itemCommands, stageCommands, actorCommands, playerCommands, questCommands, switchCommands,
                             languageCommands, screenCommands})
        for (const Command& command : topic) all.push_back(&command);
    return all;
}

void Run(const Call& call) {
    const std::size_t total = call.words.size();
    for (const Command* command : AllCommands()) {
        // A row that doesn't fit is passed over and the search goes on, so one name may stand in
        // several rows with different counts. If none fits, nothing happens.
        if (total < command->words.least || total > command->words.most) continue;
        if (IsCalled(*command, call.words.front()) && Has(call, command->needs)) return command->action(call);
    }
}

// Needs a scene manager in the current scene, and so does Say.
SceneManagerBase& Manager() { return *engine::Scene::Current().First<SceneManagerBase>(); }
void Say(std::string_view text) { Manager().ShowMessage(text); }

}  // namespace console
