/*
 * Turns the text of an event scene into props, characters and sequences of entries. Parse checks
 * that the document has a root and gives it to the constructor, which reads the scene's own
 * settings and then its three kinds of children. A sequence passes each of its children to Read,
 * which finds the matching entry class in a table by the tag name. An unknown tag is logged and
 * dropped, whereas a missing root raises an error.
 */
#include "data/world/EventSceneDescriptor.h"

#include "data/store/XmlTable.h"
#include "engine/base/Log.h"

namespace {

using Entity = std::unique_ptr<const EventSceneEntityDescriptor>;

// Gives the constructors of all entry classes one signature, so that plain function pointers to
// them fit into the table. The result is held as the base class, whose virtual destructor deletes
// it properly.
template <class Entry>
Entity Make(const XmlElement& element) {
    return std::make_unique<Entry>(element);
}

// A new kind of entry needs a row here, or its tag is dropped with a warning. Both fades share a
// class, which looks at the tag name itself to tell them apart.
constexpr std::pair<std::string_view, Entity (*)(const XmlElement&)> entries[] = {
    {"wait", Make<EventSceneWaitDescriptor>},
    {"skipturn", Make<EventSceneSkipTurnDescriptor>},
    {"chat", Make<EventSceneChatDescriptor>},
    {"question", Make<EventSceneQuestionDescriptor>},
    {"balloon", Make<EventSceneBalloonDescriptor>},
    {"message", Make<EventSceneMessageDescriptor>},
    {"tutorial", Make<EventSceneTutorialDescriptor>},
    {"play", Make<EventScenePlayDescriptor>},
    {"spawn", Make<EventSceneSpawnDescriptor>},
    {"die", Make<EventSceneDieDescriptor>},
    {"move", Make<EventSceneMoveDescriptor>},
    {"skill", Make<EventSceneSkillDescriptor>},
    {"animation", Make<EventSceneAnimationDescriptor>},
    {"spine", Make<EventSceneSpineDescriptor>},
    {"effect", Make<EventSceneEffectDescriptor>},
    {"sound", Make<EventSceneSoundDescriptor>},
    {"bgm", Make<EventSceneBGMDescriptor>},
    {"camera", Make<EventSceneCameraDescriptor>},
    {"shake", Make<EventSceneShakeDescriptor>},
    {"color", Make<EventSceneColorDescriptor>},
    {"fadein", Make<EventSceneFadeDescriptor>},
    {"fadeout", Make<EventSceneFadeDescriptor>},
};

// None for an entry that nobody knows: the scene goes on without it.
Entity Read(const XmlElement& element) {
    const std::string_view name = element.name();
    for (const auto& [known, make] : entries)
        if (name == known) return make(element);
    engine::log::Warning("unknown tag found!! tag=" + std::string(name));
    engine::log::Warning("Unknown EventSceneEntity DETECTED. name=" + std::string(name));
    return nullptr;
}

}  // namespace

EventSceneActorDescriptor::EventSceneActorDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("uid", _uid)("actorId", _actorId)("team", _team)("level", _level)("x", _x)("y", _y)("dir", _dir);
}

// Base and derived constructor read the same element: the base takes the uid, team, level and
// place, this one what only characters have.
EventSceneCharacterDescriptor::EventSceneCharacterDescriptor(const XmlElement& element)
    : EventSceneActorDescriptor(element) {
    RecordXml xml(element);
    xml("type", _type)("equipItems", _equipItems)("skills", _skills);
}

EventSceneSequenceDescriptor::EventSceneSequenceDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("next", _next)("cutscene", _cutscene)("cutsceneSpeed", _cutsceneSpeed);
    // Read gives null for an unknown tag, and the test keeps it out, so _entities holds no null
    // pointers and keeps the order of the script.
    for (const XmlElement& child : xml.Children())
        if (Entity entity = Read(child)) _entities.push_back(std::move(entity));
}

EventSceneDescriptor EventSceneDescriptor::Parse(std::string_view text) {
    const XmlDocument document = ParseTable(text);
    // Without this check, text that yields no root element would go on to the constructor as an
    // empty element.
    if (!document->document_element()) throw DataError("an event scene without a script");
    return EventSceneDescriptor(document->document_element());
}

EventSceneDescriptor::EventSceneDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("fade", _fade)("skippable", _skippable)("dungeonId", _dungeonId)("levelId", _levelId);
    xml("finishMode", _finishMode)("eventId", _eventId)("showPlayUI", _showPlayUI);
    xml("cameraZoom", _cameraZoom)("cameraX", _cameraX)("cameraY", _cameraY);
    _props = ReadRecords(xml.Children("prop"), &EventSceneActorDescriptor::_uid);
    // The uid belongs to the base class, so the record type can't be taken from the member pointer
    // as it is for the props. It is named here, or the characters would be read as mere actors.
    _characters =
        ReadRecords<EventSceneCharacterDescriptor, int>(xml.Children("character"), &EventSceneActorDescriptor::_uid);
    _sequences = ReadRecords<EventSceneSequenceDescriptor>(xml.Children("sequence"));
}
