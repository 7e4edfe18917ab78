#pragma once

#include <string>
#include <vector>

#include "data/GridCell.h"
#include "engine/base/Math.h"
#include "engine/base/Xml.h"

// The entries of an event scene, in the order in which they are played: each tells one thing that happens. The player
// of the scene looks at the type and takes the entry for what it is.
//
// A uid names a character or prop of the scene, or a picture, effect or sound that an earlier entry made.
struct EventSceneEntityDescriptor {
    MEMBER_ENUM(EntityType, int, UNKNOWN = 0, WAIT, CHAT, QUESTION, ANSWER, BALLOON, MESSAGE, SPAWN, DIE, MOVE, SKILL,
                CANCEL, ANIMATION, SPINE, EFFECT, SOUND, CAMERA, SHAKE, COLOR, BGM, FADE, TUTORIAL, PLAY, SKIP_TURN)

    virtual ~EventSceneEntityDescriptor() = default;

    EntityType _type;
    float _interval = 0;  // seconds until a skill is cast again; 0: once

protected:
    explicit EventSceneEntityDescriptor(EntityType type) : _type(type) {}
};

struct EventSceneWaitDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneWaitDescriptor(const XmlElement& element);

    float _time = 0;
};

// The stage lets the current turn pass.
struct EventSceneSkipTurnDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneSkipTurnDescriptor(const XmlElement& element);
};

// Somebody speaks; over a cut-scene picture, a line without a name is its caption.
struct EventSceneChatDescriptor : EventSceneEntityDescriptor {
    MEMBER_ENUM(Position, int, LEFT = 0, RIGHT, CENTER)

    explicit EventSceneChatDescriptor(const XmlElement& element);

    std::string _spine;        // the speaker, a key of the NPCs
    std::string _name, _chat;  // localization keys
    Position _position = Position::LEFT;
    float _scale = 90;  // not used: the figure has the scale of its NPC
    bool _flip = false;
    bool _async = false;  // a caption that doesn't wait for a tap
};

struct EventSceneAnswerDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneAnswerDescriptor(const XmlElement& element);

    std::string _chat;  // the text itself, no key
    int _next = 0;      // the sequence to go to
};

struct EventSceneQuestionDescriptor final : EventSceneChatDescriptor {
    explicit EventSceneQuestionDescriptor(const XmlElement& element);

    std::vector<EventSceneAnswerDescriptor> _answers;
};

struct EventSceneBalloonDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneBalloonDescriptor(const XmlElement& element);

    int _uid = 0;  // the hero when nobody has it
    std::string _chat;
    Direction _dir = Direction::NONE;
    float _time = 0;  // 0 or less: until a tap
};

struct EventSceneMessageDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneMessageDescriptor(const XmlElement& element);

    std::string _text;
    float _time = 2;
};

struct EventSceneTutorialDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneTutorialDescriptor(const XmlElement& element);

    int _id = 0;
    float _waitTime = 2;
};

// The player has control until the condition is met.
struct EventScenePlayDescriptor final : EventSceneEntityDescriptor {
    MEMBER_ENUM(ExitCondition, int, NONE = 0, MOVE, DIE)

    explicit EventScenePlayDescriptor(const XmlElement& element);

    ExitCondition _condition = ExitCondition::NONE;
    int _x = -1, _y = -1, _width = 1, _height = 1;  // MOVE: the hero stands in here
    std::vector<int> _uids;                         // DIE: none of these is left
    bool _skill = true;                             // the hero may use skills
};

struct EventSceneSpawnDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneSpawnDescriptor(const XmlElement& element);

    int _uid = 0, _x = 0, _y = 0;
    Direction _dir = Direction::BOTTOM;
    bool _spawnEffect = false;
};

// Ends pictures, effects, looping sounds and actors.
struct EventSceneDieDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneDieDescriptor(const XmlElement& element);

    std::vector<int> _uids;
    bool _play = true;     // with the death animation
    bool _remain = false;  // the body stays
};

struct EventSceneMoveDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneMoveDescriptor(const XmlElement& element);

    int _uid = 0, _x = 0, _y = 0;
    bool _walk = true;
};

struct EventSceneSkillDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneSkillDescriptor(const XmlElement& element);

    int _uid = 0, _skillId = 0;
    Direction _dir = Direction::NONE;
    int _target = 0;  // an actor's uid; 0: the cell
    int _x = -1, _y = -1;
};

struct EventSceneAnimationDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneAnimationDescriptor(const XmlElement& element);

    int _uid = 0;
    std::string _name;
    float _speed = 1;
    bool _loop = false, _remain = false;
};

// An animated picture on the screen; the pages of the tutorial have them too.
struct EventSceneSpineDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneSpineDescriptor(const XmlElement& element);

    int _uid = 0;
    std::string _prefab;  // in Prefab/Spine/
    int _x = 0, _y = 0;
    float _rot = 0;
    bool _flip = false;
};

struct EventSceneEffectDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneEffectDescriptor(const XmlElement& element);

    int _uid = 0, _followUId = 0;  // on this actor; 0: at the cell
    std::string _prefab;           // in Prefab/Effect/
    int _x = 0, _y = 0;
};

struct EventSceneSoundDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneSoundDescriptor(const XmlElement& element);

    int _uid = 0;
    std::string _name;
    int _target = 0, _x = -1, _y = -1;  // heard from this actor, or from this cell
    bool _loop = false;
};

struct EventSceneBGMDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneBGMDescriptor(const XmlElement& element);

    std::string _name;  // in BGM/; empty: the music stops
    bool _loop = true;
};

struct EventSceneCameraDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneCameraDescriptor(const XmlElement& element);

    int _uid = 0, _x = -1, _y = -1;  // follows this actor, or looks at this cell; at neither: back to where it was
    float _time = 1;
};

struct EventSceneShakeDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneShakeDescriptor(const XmlElement& element);

    int _numberOfShake = 2;
    float _shakeMultiplier = 1, _speedMultiplier = 1;
};

struct EventSceneColorDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneColorDescriptor(const XmlElement& element);

    Color32 _color;
    float _time = 0;
};

// <fadeout> and <fadein>.
struct EventSceneFadeDescriptor final : EventSceneEntityDescriptor {
    explicit EventSceneFadeDescriptor(const XmlElement& element);

    bool _fadeOut;
    bool _async = false;  // the scene goes on meanwhile
    float _time = 1;
};
