#pragma once

#include <string>
#include <string_view>

#include "core/OrderedMap.h"
#include "engine/base/Enum.h"
#include "engine/base/Xml.h"

// How a visual effect is shown. There are many, and few are seen in one run: apart from its id, an effect is read when
// it is first looked up.
class EffectDescriptor final {
public:
    MEMBER_ENUM(EffectType, int, NORMAL = 0, LIGHTNING)
    // On the actor, where the actor stands, on the stage in three ways, or on a projectile.
    MEMBER_ENUM(EffectChildType, int, LOCAL = 0, LOCAL_POSITION, GLOBAL, GLOBAL_CASTER, GLOBAL_TARGET, PROJECTILE)
    MEMBER_ENUM(AdjustHeightType, int, BOTTOM = 0, CENTER, TOP)

    static OrderedMap<int, EffectDescriptor> Parse(std::string_view text);
    explicit EffectDescriptor(const XmlElement& element);

    void LazyParse();

    int _id = 0;
    std::string _name;  // in Prefab/Effect/
    EffectType _type = EffectType::NORMAL;
    EffectChildType _childType = EffectChildType::GLOBAL;
    AdjustHeightType _adjustY = AdjustHeightType::BOTTOM;
    bool _detach = false;  // the actor lets go of it later
    int _soundId = 0;

private:
    XmlDocument _document;  // holds the element
    XmlElement _node;
};
