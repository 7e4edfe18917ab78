/*
 * Shows one ranking at a time: the best players above, and the lines around the player's own rank
 * below. Sync draws both from the server's reply; while the reply is null the board counts as
 * waiting and its lines stay blank. The arrows call Turn, which picks the next ranking, hands
 * Setup a waiting board, asks the server and hands Setup the answer. While drawing, ShowLine notes
 * who stands on which line, and the view button looks the player up there by the line's name.
 */
#include "screens/dungeon/social/RankingPopup.h"

#include <algorithm>

#include "core/JsonHelper.h"
#include "core/StringHelper.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "screens/dungeon/social/RankingRewardPopup.h"
#include "screens/items/bag/PreviewPopup.h"
#include "shell/OpenPopup.h"
#include "shell/Tell.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(RankingPopup);

using Ranking = EgoPlayer::RankingType;
using enum EgoPlayer::RankingType;

// The arrows pass these by.
constexpr Ranking DEPRECATED[] = {
    NONE, PUZZLE_RANKING, BOSS_RANKING, BOSSRUN_RANKING, BOSSRUN_WEEKLY_RANKING, ADVLEVEL_RANKING};

constexpr int PODIUM = 3;
constexpr Color32 OWN{255, 255, 255, 255}, ON_PODIUM{240, 236, 177, 255}, OTHERS{136, 136, 136, 255};

bool IsArenaWeek(Ranking type) { return type == ARENA_WEEKLY_RANKING_FIGHTER || type == ARENA_WEEKLY_RANKING_ARCHER; }
bool HasRewards(Ranking type) {
    return IsArenaWeek(type) || type == BOSSRUN_WEEKLY_RANKING_FIGHTER || type == BOSSRUN_WEEKLY_RANKING_ARCHER;
}

int Number(const Json& object, std::string_view name) {
    int number;
    JsonHelper::GetIntField(object, name, number);
    return number;
}

// A list that the reply lacks is an empty one.
const Json& List(const Json& reply, std::string_view name) {
    // Static, because the function returns a reference that must outlive the call.
    static const Json empty = Json::array();
    const Json* list;
    // For a null reply contains is false, so a waiting board yields empty lists without a special
    // case.
    return reply.contains(name) && JsonHelper::GetArrayField(reply, name, list) ? *list : empty;
}

// Past the end this gives null, which ShowLine draws as a blank line. The index must not be
// negative: cmp_less would let it through.
const Json* Entry(const Json& list, int index) { return std::cmp_less(index, list.size()) ? &list[index] : nullptr; }

}  // namespace

void RankingPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickBackward", &RankingPopup::OnClickBackward);
    as.Method("OnClickForward", &RankingPopup::OnClickForward);
    as.Method("OnClickViewButton", &RankingPopup::OnClickViewButton);
    as.Method("OnClickRankingRewardButton", &RankingPopup::OnClickRankingRewardButton);
}

void RankingPopup::Sync() {
    // Without a board there is nothing to draw yet.
    if (!_board) return;
    const Json& reply = _board->reply;
    const bool isThere = !reply.is_null();
    const Json &best = List(reply, "best_ranking"), &around = List(reply, "my_ranking");
    ShowTitle();
    // Both labels wait for the reply, so that a board still loading does not claim to be empty.
    Part("Background/NobodyLabel").SetActive(isThere && best.empty());
    Part("Background/UnrankedLabel").SetActive(isThere && around.empty());

    // Lines left over from the board before would lead the view button to the wrong player.
    _rankingDict.clear();
    for (int i = 0; i < NUM_RANKING_SLOT; ++i)
        ShowLine("RankingSlot" + std::to_string(i + 1), Entry(best, i), i + 1, i < PODIUM ? ON_PODIUM : OTHERS);
    const int first = around.empty() ? 0 : Number(reply, "my_rank") - Number(reply, "my_rank_index");
    for (int i = 0; i < NUM_MYRANKING_SLOT; ++i)
        ShowLine("MyRankingSlot" + std::to_string(i + 1), Entry(around, i), first + i, OTHERS);
}

void RankingPopup::ShowTitle() {
    const auto& [type, reply, callback] = *_board;
    const std::string week = reply.is_null() ? "…" : std::to_string(Number(reply, "week"));
    // The new level ranking borrows the title of the old one, which the arrows pass by.
    std::string title = Localized(EnumName(type == NEWADVLEVEL_RANKING ? ADVLEVEL_RANKING : type));
    title = StringHelper::Replace(title, "@1", week);
    // Until the reply is there, the weekly boss run boards show no title at all, while the arena
    // boards show "…" for the week.
    if (reply.is_null() && HasRewards(type) && !IsArenaWeek(type)) title.clear();
    Text("Background/TitleLabel", title);
    // The reward popup lists names out of the reply, so its button waits for it.
    Part("Background/TitleLabel/RewardButton").SetActive(HasRewards(type) && !reply.is_null());
}

void RankingPopup::ShowLine(const std::string& name, const Json* entry, int rank, Color color) {
    engine::Object& line = Part("Background/Slots/" + name);
    // Found by rank, not by id; a player among the best is thus marked in both lists.
    const bool isOwn = entry && rank == Number(_board->reply, "my_rank");
    line.Part("Marker").SetActive(isOwn);
    line.Part("ViewButton").SetActive(entry);

    RankingInfo info;
    int score = 0;
    if (entry) {
        info.Id = Number(*entry, "id");
        JsonHelper::GetStringField(*entry, "name", info.Name);
        if (info.Name.empty()) info.Name = Localized("RANKING_NAMELESS");  // has not been to the pub yet
        // Whole division turns the score of the level ranking into a level and drops the
        // remainder; other scores are shown as they are.
        score = Number(*entry, "score") / (_board->type == NEWADVLEVEL_RANKING ? economy::SCORE_PER_ADV_LEVEL : 1);
        _rankingDict[name] = info;
    }
    const std::pair<const char*, std::string> texts[] = {
        {"RankLabel", std::to_string(rank)}, {"NameLabel", info.Name}, {"ScoreLabel", std::to_string(score)}};
    for (const auto& [path, text] : texts) {
        auto& label = line.Part<ui::Label>(path);
        label.SetText(entry ? text : "");
        // The player's own colour wins over that of the podium.
        label.SetColor(isOwn ? Color(OWN) : color);
    }
}

void RankingPopup::Turn(int step) {
    constexpr int count = static_cast<int>(MAX);
    Ranking type = _board->type;
    do {
        // Adding count keeps the sum from going below zero on a step back. If count were 12, a
        // step of -1 from 0 would give 11 % 12 = 11, and a step of 1 from 11 would give 12 % 12 =
        // 0. The loop repeats the step until it lands on a ranking still in use.
        type = static_cast<Ranking>((static_cast<int>(type) + step + count) % count);
    } while (std::ranges::count(DEPRECATED, type));

    Setup({type, nullptr, _board->callback});
    // The type is captured by value, so the reply is shown under the ranking it was asked for.
    const auto answered = [this, type](const Json& reply) { Setup({type, reply, _board->callback}); };
    EgoPlayer::Instance().SendToGetRanking(type, engine::Bind(this, answered), {});
}

void RankingPopup::OnClickViewButton(engine::Object& button) {
    const auto line = _rankingDict.find(button.Parent()->Name());
    if (line == _rankingDict.end()) return;
    // The class is read from the ranking's name; boards that do not name archers preview a
    // fighter.
    const bool ofArchers = EnumName(_board->type).find("ARCHER") != std::string::npos;
    // The name is copied, since the lines may be redrawn before the reply comes.
    const auto shown = [name = line->second.Name, ofArchers](const Json& reply) {
        OpenPopupWith<PreviewPopup>({}, "PreviewPopup", name, reply.value("show_player", Json::object()),
                                    ofArchers ? ActorClass::ARCHER : ActorClass::FIGHTER);
    };
    const auto failed = [] { Tell(Localized("NETWORK_ERROR")); };
    EgoPlayer::Instance().SendToShowPlayer(line->second.Id, engine::Bind(this, shown), failed);
}

void RankingPopup::OnClickRankingRewardButton() {
    std::vector<std::string> holders;
    for (const Json& holder : List(_board->reply, "prev_ranking"))
        JsonHelper::GetStringField(holder, "name", holders.emplace_back());
    const TableManager& tables = TableManager::Instance();
    OpenPopupWith<RankingRewardPopup>(
        {}, "RankingRewardPopup", IsArenaWeek(_board->type) ? tables.ArenaRankingRewards() : tables.RankingRewards(),
        std::move(holders));
}

// Off the stack first: the callback may change the scene, which closes all that is still open.
void RankingPopup::Close() {
    // The callback may lead back here when it closes all popups; the flag makes the second call
    // return, so the callback runs at most once.
    if (std::exchange(_closed, true)) return;
    SpinePopupBase::Close();
    if (_board) _board->callback();
}
