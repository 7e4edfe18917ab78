#pragma once

#include <string>

#include "core/OrderedMap.h"
#include "data/Kinds.h"
#include "data/world/DungeonLevelDescriptor.h"

// A dungeon on the world map, with its levels.
class DungeonDescriptor final : public DescriptorBase {
public:
    static constexpr int VIZOVIV_MINE_ID = 1101;
    // How the stage builds its floors.
    MEMBER_ENUM(DungeonType, int, DUNGEON = 0, PVP, PVE, PUB, SURVIVAL)

    DungeonDescriptor() = default;
    explicit DungeonDescriptor(const XmlElement& element);
    // Its levels know each other by their places: a dungeon may be moved, but not copied.
    DungeonDescriptor(DungeonDescriptor&&) = default;
    DungeonDescriptor& operator=(DungeonDescriptor&&) = default;

    void Load(BinaryReader& reader) override;
    // The level before and after each, by the ids that they hold.
    void LinkPrevNextLevel();

    int _id = 0;  // names its block templates as well
    DungeonType _type = DungeonType::DUNGEON;
    bool _enable = true;
    bool _enableLevel = false;
    ActorClass _class = ActorClass::ALL;  // who may enter
    std::string _name;                    // a localization key
    std::string _sprite;
    int _x = 0, _y = 0, _width = 0, _height = 0;  // of its spot on the world map; without a size there is none
    std::string _maps;                            // the picture of the entry screen
    bool _progressMode = false;                   // read by nobody: the entry screen shows all levels at once
    std::string _bgm;
    int _preset = 0;  // its BlockPresetDescriptor; props look different by it, too
    std::string _texture;
    int _defaultBlockId = 0;  // the whole map of PVE and PUB, and what fills the gaps of generated maps
    bool _expand = false;     // generated maps get one more block on every side
    std::string _blockTemplate;
    OrderedMap<int, DungeonLevelDescriptor> _levelDict;

protected:
    void Fields(BinaryHelper& packed) override;

private:
    void ReadLevels(const XmlElement& group);
    void ChainLevels();
};
