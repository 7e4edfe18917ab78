#pragma once

#include <optional>

#include "shell/Chatting.h"
#include "shell/net/NetworkHandler.h"
#include "shell/scenes/Hub.h"

class ShopDescriptor;
class TownDescriptor;

// A town, by day or by night: its houses open their shops, and who is there can chat. The "spotId" of the setup JSON
// tells which town it is.
class Town final : public Hub {
public:
    Town() : Hub("TownUI(Clone)", "BGM/Vizoviv") {}

    void Setup(SceneManagerBase& manager, std::string setupJson) override;

    void OnCreate() override;
    void OnDisable() override;

private:
    void Enter() override;
    void LayOut(bool landscape) override;
    void ShowMap(bool night);
    void AddShop(const ShopDescriptor& shop, bool night);
    void OpenChat();
    NetworkResult NetworkEventHandler(std::uint16_t packetType, std::string_view frame);
    engine::Routine ShowTitleLabel();
    void ShowQuestMarks() override;
    float HighestSpot() const override;

    void EnterShop(int shopId);
    void ReportVisit(int shopId) const;  // 0: the streets
    void OnClickExitButton();

    const TownDescriptor* _desc = nullptr;
    std::vector<engine::Ref<SpotUI>> _shops;
    std::optional<Chatting> _chatting;
    engine::RoutineId _title = 0;
};
