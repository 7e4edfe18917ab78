/*
 * Fills the entries of an event scene, each from its own XML element. A constructor first hands
 * its EntityType to the base class and then reads the attributes into members, which start with
 * the defaults in the header. The type must fit the class, since whoever plays the scene picks the
 * class to cast to by it. Nothing is checked here against the rest of the scene, so a uid or a
 * next sequence may name something that doesn't exist.
 */
#include "data/world/EventSceneEntities.h"

#include "data/store/RecordXml.h"

EventSceneWaitDescriptor::EventSceneWaitDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::WAIT) {
    RecordXml xml(element);
    xml("time", _time);
}

// The entry carries nothing but its type; its place among the entries says when the turn passes.
EventSceneSkipTurnDescriptor::EventSceneSkipTurnDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::SKIP_TURN) {
    RecordXml xml(element);
}

// Questions run this constructor too, so an attribute added here is read for both.
EventSceneChatDescriptor::EventSceneChatDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::CHAT) {
    RecordXml xml(element);
    xml("spine", _spine)("name", _name)("chat", _chat)("position", _position)("scale", _scale);
    xml("flip", _flip)("async", _async);
}

// Answers have no row in the table of tags: they are built only by a question, from its children.
EventSceneAnswerDescriptor::EventSceneAnswerDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::ANSWER) {
    RecordXml xml(element);
    xml("chat", _chat)("next", _next);
}

EventSceneQuestionDescriptor::EventSceneQuestionDescriptor(const XmlElement& element)
    : EventSceneChatDescriptor(element) {
    // The chat constructor has already set CHAT. Without this line a question would pass for plain
    // chat and its answers would be ignored.
    _type = EntityType::QUESTION;
    // Each child counts as an answer, whatever its tag is called, and the answers keep the order
    // of the script.
    for (const XmlElement& answer : RecordXml(element).Children()) _answers.emplace_back(answer);
}

EventSceneBalloonDescriptor::EventSceneBalloonDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::BALLOON) {
    RecordXml xml(element);
    xml("uid", _uid)("chat", _chat)("dir", _dir)("time", _time);
}

EventSceneMessageDescriptor::EventSceneMessageDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::MESSAGE) {
    RecordXml xml(element);
    xml("text", _text)("time", _time);
}

EventSceneTutorialDescriptor::EventSceneTutorialDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::TUTORIAL) {
    RecordXml xml(element);
    xml("id", _id)("waitTime", _waitTime);
}

EventScenePlayDescriptor::EventScenePlayDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::PLAY) {
    RecordXml xml(element);
    xml("condition", _condition)("x", _x)("y", _y)("width", _width)("height", _height);
    // Here "uid" is a list, as it is for a die entry, so one condition can wait for several
    // actors. Most other entries read a single number from the attribute of that name.
    xml("uid", _uids)("skill", _skill);
}

EventSceneSpawnDescriptor::EventSceneSpawnDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::SPAWN) {
    RecordXml xml(element);
    xml("uid", _uid)("x", _x)("y", _y)("dir", _dir)("spawnEffect", _spawnEffect);
}

EventSceneDieDescriptor::EventSceneDieDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::DIE) {
    RecordXml xml(element);
    xml("uid", _uids)("play", _play)("remain", _remain);
}

EventSceneMoveDescriptor::EventSceneMoveDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::MOVE) {
    RecordXml xml(element);
    xml("uid", _uid)("x", _x)("y", _y)("walk", _walk);
}

EventSceneSkillDescriptor::EventSceneSkillDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::SKILL) {
    RecordXml xml(element);
    // The interval is a member of the base class, but of the constructors here only this one reads
    // it; for other entries it stays 0.
    xml("uid", _uid)("skillId", _skillId)("dir", _dir)("target", _target)("x", _x)("y", _y)("interval", _interval);
}

EventSceneAnimationDescriptor::EventSceneAnimationDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::ANIMATION) {
    RecordXml xml(element);
    xml("uid", _uid)("name", _name)("speed", _speed)("loop", _loop)("remain", _remain);
}

EventSceneSpineDescriptor::EventSceneSpineDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::SPINE) {
    RecordXml xml(element);
    xml("uid", _uid)("prefab", _prefab)("x", _x)("y", _y)("rot", _rot)("flip", _flip);
}

EventSceneEffectDescriptor::EventSceneEffectDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::EFFECT) {
    RecordXml xml(element);
    // An effect has two uids: its own, by which a later entry can end it, and that of the actor it
    // follows.
    xml("uid", _uid)("follow_uid", _followUId)("prefab", _prefab)("x", _x)("y", _y);
}

EventSceneSoundDescriptor::EventSceneSoundDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::SOUND) {
    RecordXml xml(element);
    // The cell starts at -1, -1, so a sound that names no cell can be told from one at cell 0, 0.
    xml("uid", _uid)("name", _name)("target", _target)("x", _x)("y", _y)("loop", _loop);
}

EventSceneBGMDescriptor::EventSceneBGMDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::BGM) {
    RecordXml xml(element);
    xml("name", _name)("loop", _loop);
}

EventSceneCameraDescriptor::EventSceneCameraDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::CAMERA) {
    RecordXml xml(element);
    // The cell starts at -1, -1 and the uid at 0, which is how an entry that names no goal sends
    // the camera back.
    xml("uid", _uid)("x", _x)("y", _y)("time", _time);
}

EventSceneShakeDescriptor::EventSceneShakeDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::SHAKE) {
    RecordXml xml(element);
    // Both multipliers start at 1, the factor that changes nothing.
    xml("number", _numberOfShake)("shake", _shakeMultiplier)("speed", _speedMultiplier);
}

EventSceneColorDescriptor::EventSceneColorDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::COLOR) {
    // The channels start at 255, so a colour entry that names none of them is opaque white, and
    // one with only a="128" is white at about half opacity.
    int r = 255, g = 255, b = 255, a = 255;
    RecordXml xml(element);
    xml("r", r)("g", g)("b", b)("a", a)("time", _time);
    // The channels are read as int, and braces don't accept an int that would be narrowed, hence
    // the cast. It keeps the lowest eight bits: 300 becomes 44 and -1 becomes 255.
    const auto byte = [](int number) { return static_cast<std::uint8_t>(number); };  // 256 starts again at 0
    _color = {byte(r), byte(g), byte(b), byte(a)};
}

// The tag name alone decides the direction, and everything but "fadeout" fades in. The string_view
// makes this a comparison of characters, not of pointers.
EventSceneFadeDescriptor::EventSceneFadeDescriptor(const XmlElement& element)
    : EventSceneEntityDescriptor(EntityType::FADE), _fadeOut(std::string_view(element.name()) == "fadeout") {
    RecordXml xml(element);
    xml("async", _async)("time", _time);
}
