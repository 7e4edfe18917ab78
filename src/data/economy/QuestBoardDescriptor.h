#pragma once

#include <string_view>
#include <vector>

#include "data/economy/IdProbInfo.h"
#include "engine/base/Xml.h"

// Draws one of several daily quests.
class QuestBoardSlotDescriptor final : public DescriptorBase {
public:
    QuestBoardSlotDescriptor() = default;
    explicit QuestBoardSlotDescriptor(const XmlElement& element);

    int PickQuestId() const;  // 0 when the draw hits none

    int _id = 0;
    int _count = 0;  // how many quests the slot shows
    std::vector<IdProbInfo> _registerList;

protected:
    void Fields(BinaryHelper& packed) override;
};

// What the board offers from one player level to the next band's.
class QuestBoardInfoDescriptor final : public DescriptorBase {
public:
    QuestBoardInfoDescriptor() = default;
    explicit QuestBoardInfoDescriptor(const XmlElement& element);

    int _level = 0;
    std::vector<QuestBoardSlotDescriptor> _slotList;

protected:
    void Fields(BinaryHelper& packed) override;
};

class QuestBoardDescriptor final : public DescriptorBase {
public:
    using DescriptorBase::Load;
    static OrderedMap<int, QuestBoardDescriptor> Load(std::string_view bytes);
    QuestBoardDescriptor() = default;
    explicit QuestBoardDescriptor(const XmlElement& element);

    const QuestBoardInfoDescriptor* FindInfo(int level) const;  // none below the first band

    int _id = 0;
    std::vector<QuestBoardInfoDescriptor> _infoList;  // by rising level

protected:
    void Fields(BinaryHelper& packed) override;
};
