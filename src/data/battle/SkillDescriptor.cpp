/*
 * Reads skills from XML or packed tables, either singly by id or in sets, and answers simple
 * questions about them. A SkillDescriptor owns its parts: the areas and targeting entries are
 * required in XML, while projectile and move exist only when their elements do. Each part has a
 * constructor for XML and a Fields method for the packed form, and the skill's own Fields chains
 * them together. Areas are referred to by set id and looked up in TableManager on demand.
 */
#include "data/battle/SkillDescriptor.h"

#include "data/battle/SkillAreaDescriptor.h"
#include "data/store/PackedTable.h"
#include "data/store/TableManager.h"
#include "data/store/XmlTable.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"

namespace {

// "hit:12;trail:7"
OrderedMap<std::string, int> Pairs(std::string_view text) {
    OrderedMap<std::string, int> pairs;
    // A piece without ':' is skipped, so an empty text gives no entries. A name that occurs twice
    // ends up with the later number. Text behind the ':' that is not a number makes the whole
    // parse throw.
    for (const std::string_view pair : StringHelper::Split(text, ";")) {
        const auto parts = StringHelper::Split(pair, ":");
        if (parts.size() < 2) continue;
        if (!engine::ReadNumber(parts[1], pairs[parts[0]])) {
            throw DataError("\"" + std::string(pair) + "\" has no number behind the ':'");
        }
    }
    return pairs;
}

}  // namespace

SkillAreaData::SkillAreaData(const XmlElement& element) {
    // The two children may come in either order, and others are ignored. If one is absent, its
    // fields keep their defaults: set 0 and conditions that let everything through.
    for (const XmlElement& child : RecordXml(element).Children()) {
        RecordXml xml(child);
        if (child.name() == std::string_view("targetArea")) {
            xml("setId", _targetAreaSetId).ByNumber("areaCondition", _targetAreaCondition);
            xml.ByNumber("targetCondition", _targetCondition);
        } else if (child.name() == std::string_view("hitArea")) {
            xml("setId", _hitAreaSetId)("effect", _hitAreaEffect).ByNumber("hitCondition", _hitCondition);
            xml("multiHit", _multiHit);
        }
    }
}

void SkillAreaData::Fields(BinaryHelper& packed) {
    // Order and width form the packed layout. The enums go through AsByte here, unlike those of
    // PassiveDescriptor, which go through Int32.
    packed.Serialize(_targetAreaSetId, AsByte(_targetAreaCondition), AsByte(_targetCondition), _hitAreaSetId,
                     _hitAreaEffect, AsByte(_hitCondition), _multiHit);
}

ProjectileData::ProjectileData(const XmlElement& element) {
    RecordXml xml(element);
    xml("prefab", _prefab)("effect", _effect)("finishEffect", _finishEffect)("interval", _interval)("speed", _speed);
    xml.ByNumber("moveType", _moveType)("nextSkill", _nextSkill);
}

void ProjectileData::Fields(BinaryHelper& packed) {
    packed.Serialize(_prefab, _effect, _finishEffect, _interval, _speed, AsByte(_moveType), _nextSkill);
}

MoveData::MoveData(const XmlElement& element) {
    RecordXml xml(element);
    // The attribute "selectMoveTarget" fills _stopTargetCell; the names differ, so a search for
    // one does not find the other.
    xml("setId", _setId).ByNumber("moveType", _type)("selectMoveTarget", _stopTargetCell)("speed", _speed);
}

void MoveData::Fields(BinaryHelper& packed) { packed.Serialize(_setId, AsByte(_type), _stopTargetCell, _speed); }

SkillDescriptor::SkillDescriptor(const XmlElement& element) {
    std::string effects, sounds;
    RecordXml xml(element);
    xml("id", _id)("setId", _setId)("desNo", _desNo)("name", _name)("skillType", _skillType)("basicSkill", _basicSkill);
    xml("exclusiveSkill", _exclusiveSkill)("rarity", _rarity, Must::Stand)("targetingType", _targetingType);
    xml("dirChange", _dirChange)("category", _category)("coolTurn", _coolTime)("nextSkill", _nextSkill);
    xml("icon", _iconName)("iconType", _iconType)("effect", effects)("targetEffect", _targetEffect)("sound", sounds);
    xml("skillAni", _animation)("skillAniSpeed", _animationSpeed)("loopAni", _loopAni)("loopEffect", _loopEffectId);
    xml("finishEffect", _finishEffectId)("finishAni", _finishAni);
    // Both lists are read as plain strings first, because they need Pairs to split them into names
    // and numbers.
    _effectDict = Pairs(effects);
    _soundDict = Pairs(sounds);
    _area = SkillAreaData(xml.Child("skillAreas", Must::Stand));
    _targeting = TargetData::Parse(xml.Child("targeting", Must::Stand));
    // A null pointer is how the rest of the code knows that the skill fires nothing or moves
    // nobody; GetSkillDesc tests both before it writes a length.
    if (const XmlElement projectile = xml.Child("projectile")) _projectile.reset(new ProjectileData(projectile));
    if (const XmlElement move = xml.Child("move")) _move.reset(new MoveData(move));
}

OrderedMap<int, SkillDescriptor> SkillDescriptor::Parse(std::string_view text) {
    OrderedMap<int, SkillDescriptor> skills;
    for (SkillDescriptor& skill : ParseList<SkillDescriptor>(text)) {
        const int id = skill._id;
        // Records with an id of 0 or below are dropped. The others are moved, since their
        // unique_ptr members rule out copies, and the id is taken beforehand so that it does not
        // depend on the moved record.
        if (id > 0) skills.Add(id, std::move(skill));
    }
    return skills;
}

OrderedMap<int, SkillDescriptor> SkillDescriptor::Load(std::string_view bytes) {
    return LoadRecords<SkillDescriptor>("SkillDescriptor", bytes);
}

SkillDescriptor::Sets SkillDescriptor::ParseSet(std::string_view text) {
    Sets sets;
    const XmlDocument document = ParseTable(text);
    for (const XmlElement& element : RecordXml(document->document_element()).Children()) {
        RecordXml xml(element);
        int id = 0;
        xml("setId", id);
        // An id of 0 also stands for a set without one. It is logged and skipped, and the
        // remaining sets still load.
        if (id == 0) {
            engine::log::Error("skills/setId=null !!");
            continue;
        }
        const auto skills = xml.Children();
        // The range constructs the skills straight from their elements, so no copy is needed.
        // Unlike in Parse, the ids of the single skills are not checked.
        sets.Add(id, {skills.begin(), skills.end()});
    }
    return sets;
}

SkillDescriptor::Sets SkillDescriptor::LoadSet(std::string_view bytes) {
    return LoadSets<SkillDescriptor>("SkillSetData", bytes);
}

void SkillDescriptor::Fields(BinaryHelper& packed) {
    // The order is the packed layout. The area, the targeting entries and the two optional parts
    // come last, and the areas bring their own Fields.
    packed.Serialize(_id, _setId, _desNo, _name, AsByte(_skillType), _basicSkill, _exclusiveSkill, AsByte(_rarity),
                     AsByte(_targetingType), _dirChange, _category, _coolTime, _nextSkill, _iconName, AsByte(_iconType),
                     _effectDict, _targetEffect, _soundDict, _animation, _animationSpeed, _loopAni, _loopEffectId,
                     _finishEffectId, _finishAni, _area, _targeting, _projectile, _move);
}

// Built from _desNo and not from _id, so several skills can share one name: 12 gives
// "pcSkill_name_12".
std::string SkillDescriptor::GetLocalNameKey() const { return "pcSkill_name_" + std::to_string(_desNo); }

int SkillDescriptor::GetTargetAreaDistance() const {
    // Only the first shape of the set counts. An unknown or empty set gives 0.
    const auto* shapes = TableManager::Instance().SkillAreaData().Find(_area._targetAreaSetId);
    return shapes && !shapes->empty() ? shapes->front()._dis : 0;
}
