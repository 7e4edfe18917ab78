#pragma once

#include "shell/scenes/Hub.h"

// The world map, where every way begins and ends: a tap on a town enters it, one on a dungeon offers its levels. Here
// the player chooses which hero goes.
class World final : public Hub {
public:
    World() : Hub("WorldUI(Clone)", "BGM/Best Wishes") {}

    void Setup(SceneManagerBase& manager, std::string setupJson) override;
    void Cleanup() override;

    void OnCreate() override;
    void OnFrame() override;

private:
    void Enter() override;
    void LayOut(bool landscape) override;
    void ShowTexts() override;
    void RestoreScroll();
    void CheckNewMails();

    void BuildSpots();
    void ShowQuestMarks() override;
    float HighestSpot() const override;
    void OnEnterTown(int townId);
    void OnEnterDungeon(int dungeonId);

    void ShowHeroes();
    void OnClickSelectCharacter();
    void CharacterAnimationFinish();
    engine::Object& HeroButton(bool current) const;  // of the hero who is played, or of the other
    vec3 HeroPlace(bool front) const;

    std::vector<engine::Ref<SpotUI>> _towns, _dungeons;
    float _scrollX = 0, _scrollY = 0;
    bool _changeAnimation = false;  // the heroes are changing places
};
