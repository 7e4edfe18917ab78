#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "data/economy/ItemDescriptor.h"
#include "stage/Places.h"
#include "stage/StagePart.h"

class Actor;
class ActorDescriptor;
class BlockTemplateDescriptor;
class Gimmick;
class GridRoad;
class Prop;
struct ActorLocation;

// Puts things on the floor, whole: with an id, a model, cells, a place in the floor's lists, and a name or a bar. When
// they come is for others to say. It keeps nothing.
class StageSpawner final : public StagePart {
public:
    // One at a time. None when there is no such record, or no room.
    Unit* AddUnit(const UnitPlace& place);
    Prop* AddProp(const PropPlace& place);
    Prop* AddItemProp(ItemDescriptor::ItemType itemType, int itemId, int cap, int x, int y, Direction dir,
                      int level = 1);
    Gimmick* AddGimmick(int id, int x, int y, Direction dir, int level, bool lazyInit, bool useNearGrid);
    engine::Object* AddEffect(int x, int y, int effectId, float adjustY);
    engine::Object* AddEffect(int x, int y, std::string_view effectName, float adjustY);
    engine::Object* AddEffect(int effectId, Actor& target, const Actor* caster);  // where the target is now

    // A group of a block's template, at that block of the map: drawn from a category, or a fixed one.
    const BlockTemplateDescriptor* TemplateOf(const GridRoad& road) const;
    void SpawnProps(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int propCategoryId);
    void SpawnPropsFixed(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int propId);
    void SpawnTreasures(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int treasureCategoryId,
                        bool addSpawnEffect);
    void SpawnTreasuresFixed(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int treasureId);
    void SpawnUnits(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int unitCategoryId,
                    bool addSpawnEffect, bool isEngage, int limit = 0);
    void SpawnGimmicks(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int gimmickCategoryId);
    void SpawnPropCategory(const Actor& actor, int categoryId);  // into the room where the actor is
    void SpawnUnitCategory(const Actor& actor, int categoryId);
    // The monsters and mechanisms of the block's challenge. A surprise appears before the hero's eyes, and attacks.
    void SpawnChallenge(const GridRoad& road, bool isSurprise);

private:
    template <class T>
    T* Create(const char* path, int customUId = 0);
    bool IsTaken(GridCell cell) const;
    std::optional<GridCell> DrawFreeNeighbour(GridCell cell) const;
    std::optional<GridCell> CellFor(const ActorDescriptor& desc, GridCell cell, bool useNearGrid,
                                    const char* caller) const;
    void Announce(Actor& thing);
    void AddRing(Unit& unit) const;
    void Dress(Unit& unit);
    int BlockAt(int bx, int by) const;
    void AddProps(const std::vector<ActorLocation>& props, int bx, int by, PropPlace place);
};
