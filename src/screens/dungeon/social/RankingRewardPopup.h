#pragma once

#include <span>
#include <string>
#include <vector>

#include "data/economy/RankingRewardDescriptor.h"
#include "engine/scene/Deferred.h"
#include "shell/SpinePopupBase.h"

// What the ranks of a weekly board are given, and who stood there last week.
class RankingRewardPopup final : public SpinePopupBase {
public:
    static void Describe(engine::ClassInfo& as) { PopupBase::Describe(as); }

    // A name for each row, as far as there are any.
    void Setup(std::span<const RankingRewardDescriptor> descList, std::vector<std::string> prevRankingList) {
        _rewards = {descList, std::move(prevRankingList)};
    }

private:
    struct Rewards {
        std::span<const RankingRewardDescriptor> rows;
        std::vector<std::string> holders;
    };
    void Show();

    engine::Deferred<Rewards> _rewards{this, &RankingRewardPopup::Show};
};

// A row of it.
class RankingRewardSlot final : public engine::Component {
public:
    void Setup(const RankingRewardDescriptor& desc, const std::string* holder);
};
