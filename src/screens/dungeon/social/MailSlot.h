#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/scene/Object.h"

class MailDescriptor;

// One line of the mail box: what a mail says, what it brings, and how long it will wait.
class MailSlot final : public engine::Component {
public:
    static std::string LeftTimeText(std::int64_t seconds);

    void Setup(std::shared_ptr<MailDescriptor> mail, bool isNew);
    const std::shared_ptr<MailDescriptor>& Desc() const { return _desc; }

    void OnFrame() override { UpdateLeftTime(); }

private:
    void ShowReward();
    void UpdateLeftTime();

    std::shared_ptr<MailDescriptor> _desc;
    std::int64_t _lastLeftSeconds = -1;
};
