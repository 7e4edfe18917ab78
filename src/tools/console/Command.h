#pragma once

#include <limits>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "data/economy/ItemDescriptor.h"

class ConsolePopup;
class SceneManagerBase;
class StageInstance;
class Unit;

// What the console can do. A command is a row in the table of its topic, and a line in docs/tools.md:
//
//   {"/g /goto", AtLeast(2), Needs::Stage, [](const Call& call, int floor) { call.stage->GotoFloor(floor); }},
//
// A line that doesn't fit its row ends without a word.
namespace console {

// One line, while it is carried out.
struct Call {
    std::vector<std::string_view> words;  // the command is the first; between two blanks stands an empty one
    StageInstance* stage;
    ConsolePopup& console;

    std::optional<int> Number(std::size_t word) const;
    // Arguments that may be left out. One that is there, but no number, is 0.
    int NumberOr(std::size_t word, int absent) const;
    float RealOr(std::size_t word, float absent) const;
    Unit& Hero() const;  // for commands that need one
};

// How many words a line must have, with the command.
struct WordTotal {
    std::size_t least = 1, most = std::numeric_limits<std::size_t>::max();
};
constexpr WordTotal Any;
constexpr WordTotal AtLeast(std::size_t words) { return {words}; }
constexpr WordTotal Exactly(std::size_t words) { return {words, words}; }

// The game's screens, which the viewers lack; a player who has signed in; a floor; the hero on that floor.
enum class Needs { Nothing, Game, Account, Stage, Hero };

// What a command does. A function that takes a number gets the second word, and is only called when that is one.
class Action {
public:
    template <class Function>
    constexpr Action(Function function) {
        if constexpr (std::is_invocable_v<Function, const Call&, int>)
            _withNumber = function;
        else if constexpr (std::is_invocable_v<Function, const Call&>)
            _withCall = function;
        else
            _plain = function;
    }
    void operator()(const Call& call) const;

private:
    void (*_plain)() = nullptr;
    void (*_withCall)(const Call&) = nullptr;
    void (*_withNumber)(const Call&, int) = nullptr;
};

struct Command {
    std::string_view names;  // parted by blanks
    WordTotal words;
    Needs needs;
    Action action;
};

extern const std::span<const Command> itemCommands, stageCommands, actorCommands, playerCommands, questCommands,
    switchCommands, languageCommands, screenCommands;
std::vector<const Command*> AllCommands();
void Run(const Call& call);

// For the commands.
SceneManagerBase& Manager();  // of the game, or of a viewer
void Say(std::string_view text);
inline std::string TrueOrFalse(bool value) { return value ? "True" : "False"; }
// New ones, into the bags and the user log. False when there is no such item, or no room.
bool AddItems(ItemDescriptor::ItemType type, int id, int count);
void ClearQuest(int questId, int objectiveId = 0);  // unless there is no such quest

}  // namespace console
