#pragma once

#include <limits>
#include <memory>
#include <string_view>

#include "core/OrderedMap.h"
#include "data/Kinds.h"
#include "data/world/EventSceneEntities.h"

// Somebody or something that an entry of the scene may place, by its uid. Where it stands is up to that entry.
struct EventSceneActorDescriptor {
    explicit EventSceneActorDescriptor(const XmlElement& element);

    int _uid = 0;
    int _actorId = 0;  // of a prop, or of a hero or monster
    ActorTeam _team = ActorTeam::NONE;
    int _level = 0;
    int _x = 0, _y = 0;
    Direction _dir = Direction::BOTTOM;
};

struct EventSceneCharacterDescriptor final : EventSceneActorDescriptor {
    // PC: the player's own hero, with what it wears.
    MEMBER_ENUM(CharacterType, int, UNKNOWN = 0, PC, NPC)

    explicit EventSceneCharacterDescriptor(const XmlElement& element);

    CharacterType _type = CharacterType::UNKNOWN;
    std::vector<int> _equipItems, _skills;
};

// Entries that are played one after the other, perhaps over a picture that scrolls by.
struct EventSceneSequenceDescriptor {
    explicit EventSceneSequenceDescriptor(const XmlElement& element);

    int _id = 0;
    int _next = 0;  // the sequence that follows; the scene ends when there is none
    std::vector<std::unique_ptr<const EventSceneEntityDescriptor>> _entities;
    std::string _cutscene;
    float _cutsceneSpeed = 1;
};

// A scripted scene: talk, walks and fights that are played over a stage, or as a stage of their own. It starts at
// sequence 10. TableManager::LoadEventSceneXml brings the scenes in when they are first asked for.
class EventSceneDescriptor final {
public:
    // At the end, a stage of the scene's own is closed, stays, is left, or makes room for the scene _eventId.
    MEMBER_ENUM(FinishModeType, int, NORMAL = 0, STAY, EXIT, EVENT)

    static constexpr int FirstSequence = 10;
    static constexpr int OwnCamera = std::numeric_limits<int>::max();  // the stage's camera stays where it is

    // A script that isn't whole raises a DataError.
    static EventSceneDescriptor Parse(std::string_view text);
    explicit EventSceneDescriptor(const XmlElement& element);

    int _id = 0;
    bool _fade = false;  // starts half dark
    bool _skippable = true;
    OrderedMap<int, EventSceneActorDescriptor> _props;
    OrderedMap<int, EventSceneCharacterDescriptor> _characters;  // 1 is the hero of a scene with a stage of its own
    OrderedMap<int, EventSceneSequenceDescriptor> _sequences;

    int _dungeonId = 0, _levelId = 0;  // its own stage; 0: plays over what is there
    FinishModeType _finishMode = FinishModeType::NORMAL;
    int _eventId = 0;
    float _cameraZoom = 38;
    int _cameraX = OwnCamera, _cameraY = OwnCamera;
    bool _showPlayUI = false;
};
