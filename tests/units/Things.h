#pragma once

#include <nlohmann/json.hpp>

#include "account/log/UserlogManager.h"
#include "actors/Battle.h"
#include "actors/actions/ActorActionReact.h"

// Props and gimmicks on a small floor, and a hero with empty bags.
class Things : public Battle {
protected:
    static constexpr int DOOR = 501, SPIKES = 511, PLATE = 521, LEVER = 531, BOX = 541, CRACKED_WALL = 551;
    static constexpr int CHEST = 100200121, GOLD = 100200001, POUCH = 100200101, NAILS = 41001, KEY = 22001;

    Things() { account.ExpandInvenSlot(); }

    // What follows a kick, a pull or a push.
    void Use(Actor& thing, Actor& by) {
        const auto reaction = Queue<ActorActionReact>(thing, &by);
        EXPECT_GE(Wait([&] { return reaction->IsOver() && IsIdle(thing); }), 0) << thing.Desc()->_name;
    }
    // What the log will tell the server of these items: so many of each.
    static std::string Logged(const char* list) {
        const Json log = UserlogManager::Instance().MergeUserlogsAndMakeJson();
        return log.contains(list) ? log[list].dump() : "";
    }
    static std::string StateOf(const Actor& actor) { return actor.State().ActiveStateName(); }

    EgoPlayer& account = EgoPlayer::Instance();
};
