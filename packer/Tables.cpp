/*
 * Keeps the names of the game's tables in one fixed array. TableNames hands it out in order and
 * IsTable searches the same array, so a name added there is known to both.
 */
#include "packer/Tables.h"

#include <algorithm>

namespace packer {

namespace {

// The order is what callers of TableNames get, so a new name has to go in at its proper place.
constexpr std::string_view tables[] = {
    "constValue",
    "initData",
    "prop",
    "pcData",
    "npcData",
    "pcExpSetData",
    "pcAdvExpSetData",
    "parameters",
    "Block",
    "consumableItem",
    "avatarItem",
    "craftData",
    "rewardGoldData",
    "World",
    "pcSkillInfoData",
    "pcSkillLvSetData",
    "skillAreaData",
    "aiData",
    "gimmickData",
    "gimmickPatternData",
    "eventQuestTriggerData",
    "questData",
    "questBoardData",
    "effect",
    "sound",
    "pcObjLvSetData",
    "shopLevelData",
    "blackMarketData",
    "tutorialData",
    "portalData",
    "presetData",
    "testSetData",
    "monsterBook",
    "guideData",
    "wordFilter",
    "usableItem",
    "spinelItem",
    "equippableItem",
    "equipOptionData",
    "equipEnhanceData",
    "platformingData",
    "passiveData",
    "decomposeData",
    "rewardData",
    "rewardPocketData",
    "abnormalityData",
    "cashShopData",
    "rankingReward",
    "arenaRankingReward",
    "localization_remote",
    "monsterData",
    "skillData",
    "skillSetData",
    "levelSets",
};

}  // namespace

std::span<const std::string_view> TableNames() { return tables; }

// Compares whole names, with case: "Block" is found, "block" isn't, and neither is any name that
// Sources::IsDocument accepts.
bool IsTable(std::string_view name) {
    return std::find(std::begin(tables), std::end(tables), name) != std::end(tables);
}

}  // namespace packer
