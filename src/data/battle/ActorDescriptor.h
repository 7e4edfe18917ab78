#pragma once

#include <string>
#include <vector>

#include "core/OrderedMap.h"
#include "data/store/DescriptorBase.h"
#include "data/store/RecordXml.h"

ENUM(ElementType, int, NONE = 0, FIRE, ICE, THUNDER)

// What stands on the grid of a dungeon: its model, its size and where its numbers are found. Props are just that;
// heroes, monsters and gimmicks add to it.
class ActorDescriptor : public DescriptorBase {
public:
    MEMBER_ENUM(ActorType, int, NONE = 0, UNIT, TREASURE_BOX, CRYSTAL_BOX, PROP, ITEM, GOLD, TRAP, PORTAL, BOARD,
                BLACK_MARKET, GIMMICK, DOOR)

    ActorDescriptor() = default;
    explicit ActorDescriptor(const XmlElement& element);
    static OrderedMap<int, ActorDescriptor> Parse(std::string_view text);
    using DescriptorBase::Load;
    static OrderedMap<int, ActorDescriptor> Load(std::string_view bytes);

    virtual std::string LocalizedName() const;
    // The template that a dungeon's preset shows in place of this one.
    std::string GetPresetPrefab(int preset) const;
    std::string GetPresetDestroyPrefab(int preset) const;

    // Fire beats thunder, thunder beats ice, ice beats fire.
    static bool IsAdvantage(ElementType attacker, ElementType target);
    static bool IsPenalty(ElementType attacker, ElementType target);

    int _id = 0;
    std::string _name;  // a localization key
    ActorType _type{};
    float _moveSpeed = 0;
    std::vector<int> _skillList;
    float _hudPositionY = 0, _centerPositionY = 0;  // above its cell
    std::string _prefab;
    float _scale = 1;
    int _width = 1, _height = 1;  // in cells; what is wider or higher than one can't be knocked back
    bool _blockable = true, _destroyable = true;
    bool _stationary = false;  // skills neither move nor turn it
    int _awarenessRange = 0;   // 0: it doesn't notice the player by itself
    std::string _destroyPrefab;
    std::vector<std::string> _baseModels, _weaponModels, _shieldModels, _helmetModels;
    std::string _createSound, _interactSound, _destroySound;
    int _levelSetId = 0;
    int _score = 0;

protected:
    void Fields(BinaryHelper& packed) override;
};
