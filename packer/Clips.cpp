/*
 * Compares the animation clips with the tables that rely on them, and adds a mistake for what
 * would go unheard, unseen or without effect. Constructing Clips reads the clip files into _sets
 * and checks single events on the way; the three public checks then hold these sets against
 * actors, skills and monsters. SetOf leads from an actor's template to its set and remembers the
 * answer in _worn. Nothing is returned: results go into the caller's Mistakes, which Clips only
 * refers to, as it does to the Sources.
 */
#include "packer/Clips.h"

#include <array>
#include <set>

#include "core/StringHelper.h"
#include "core/XMLHelper.h"
#include "engine/base/Log.h"
#include "engine/files/Resources.h"
#include "engine/scene/ClipSet.h"

namespace packer {

namespace {

// What an ActorAnimationEventHandler hears.
constexpr std::string_view calls[] = {"StopFrame",      "HitStopFrame", "PlayEffect",     "PlaySkillEffect",
                                      "DetachEffect",   "PlaySound",    "PlaySkillSound", "CameraShake",
                                      "Attack",         "Move",         "TrailOn",        "TrailOff",
                                      "ProjectileShot", "CustomEvent",  "SkipEnable"};

// Where actors name their template, and the folder to put before it: "toad" in monsterData becomes
// "Prefab/Unit/toad". Attribute names are case-sensitive, and prop spells its own with a capital.
constexpr struct {
    const char *where, *attribute, *folder;
} actors[] = {{"pcData/*", "prefab", "Prefab/Unit/"},
              {"monsterData/*", "prefab", "Prefab/Unit/"},
              {"gimmickData/*", "prefab", "Prefab/Prop/"},
              {"prop/*", "Prefab", "Prefab/Prop/"}};

class Clips {
public:
    Clips(const Sources& sources, Mistakes& mistakes) : _sources(sources), _mistakes(mistakes) {
        for (const std::string& name : engine::Resources::Current().NamesIn("Anim"))
            if (!name.starts_with(".")) Read("Anim/" + name);  // hidden notes of other systems
    }

    // Only who belongs to an actor speaks to one: others may call whatever stands beside them.
    void CheckCalls() {
        // Many actors may share a set. Collecting the names first reports each event once, not
        // once per actor.
        std::set<std::string> worn;
        for (const auto& kind : actors)
            _sources.Each(kind.where, [&](const XmlElement& actor) {
                worn.insert(SetOf(kind.folder + std::string(actor.attribute(kind.attribute).value())));
            });
        // An actor without clips yields an empty name, for which the map adds an empty list, so
        // there is nothing to go through.
        for (const std::string& set : worn)
            for (const Clip& clip : _sets[set])
                for (const Event& event : clip.events)
                    if (std::ranges::count(calls, event.call) == 0)
                        _mistakes.Add(event.place, "nobody hears \"" + event.call + "\"");
    }

    // A skill names effects and sounds, and the clips that show it ask for them by these names.
    void CheckNames() {
        std::set<std::string> asked;  // "PlaySkillSound shot"
        // All sets go into one pool: a name counts as asked for even if only a clip of another
        // model calls it.
        for (const auto& [name, clips] : _sets)
            for (const Clip& clip : clips)
                for (const Event& event : clip.events) asked.insert(event.call + " " + event.text);
        // The space at the end belongs to the key, so that call and name together match the
        // entries of asked.
        constexpr std::pair<const char*, const char*> lists[] = {{"effect", "PlaySkillEffect "},
                                                                 {"sound", "PlaySkillSound "}};
        for (const char* where : {"skillData/*", "skillSetData/*/*"})
            _sources.Each(where, [&](const XmlElement& skill) {
                // An entry is cut at its colon, so "shot:2" looks for "PlaySkillSound shot"; one
                // without a colon is taken whole.
                for (const auto& [list, call] : lists)
                    for (const std::string& entry : XMLHelper::ParseStringList(skill, list, ';'))
                        if (const std::string name = entry.substr(0, entry.find(':')); !asked.contains(call + name))
                            Tell(skill, std::string("no clip asks for the ") + list + " \"" + name + "\"");
            });
    }

    // What a monster does to others waits for its clip.
    void CheckBlows() {
        _sources.Each("monsterData/*", [&](const XmlElement& monster) {
            const auto& clips = _sets[SetOf("Prefab/Unit/" + std::string(monster.attribute("prefab").value()))];
            if (clips.empty()) return;  // then each skill hits at once
            // An unknown set gives a null node, and the loop below then has nothing to visit.
            const char* set = monster.attribute("skillSetId").value();
            for (const XmlElement& skill : _sources.Table("skillSetData").find_child_by_attribute("setId", set))
                CheckBlow(skill, clips);
            // An id that skillData lacks gives a null element. It has no targeting, so CheckBlow
            // returns without a word.
            for (const std::string& id : XMLHelper::ParseStringList(monster, "skillList", ';'))
                CheckBlow(_sources.Table("skillData").find_child_by_attribute("id", id.c_str()), clips);
        });
    }

private:
    struct Event {
        std::string call, text;
        Place place;
    };
    struct Clip {
        std::string name;
        std::vector<Event> events;
        bool Calls(std::string_view call) const {
            return std::ranges::any_of(events, [=](const Event& event) { return event.call == call; });
        }
    };

    void Read(const std::string& path) {
        const std::filesystem::path file = engine::Resources::Current().FileOf(path + ".clips");
        if (file.empty()) return;
        const std::string text = engine::ReadFile(file);
        XmlDocument document;
        {
            // Gathers what the parsers log, so that it ends up among the mistakes. ClipSet::Parse
            // is called for these messages alone, as its result is dropped; the events are then
            // read from the plain XML, which knows their offsets.
            const engine::log::Capture log;
            engine::log::Guarded(file.string(), [&] {
                engine::ClipSet::Parse(text, file.string());
                document = engine::ParseXml(text);
            });
            for (const auto& line : log.Lines()) _mistakes.Add({}, line.text);
        }
        if (!document) return;
        for (const XmlElement& element : document->document_element().children("clip")) {
            Clip& clip = _sets[path].emplace_back(Clip{element.attribute("name").value(), {}});
            for (const XmlElement& event : element.children("event")) {
                // The offset counts within the parsed text, so LineAt must get the very string
                // that ParseXml got.
                const Place place{file.string(), engine::LineAt(text, event.offset_debug())};
                clip.events.push_back({event.attribute("call").value(), event.attribute("text").value(), place});
                CheckEvent(clip.events.back());
            }
        }
    }

    // Runs for each event that is read, whether or not an actor wears its set.
    void CheckEvent(const Event& event) {
        if (event.call == "PlayEffect")
            _mistakes.Add(event.place, "PlayEffect does nothing: PlaySkillEffect shows an effect of the skill");
        if (event.call != "PlaySound") return;
        // What follows a semicolon isn't part of the name: "step;0.5" looks for "Sound/step", and
        // one file with any of the extensions below is enough.
        const std::string sound = "Sound/" + event.text.substr(0, event.text.find(';'));
        const auto isThere = [&](const char* extension) {
            return !engine::Resources::Current().FileOf(sound + extension).empty();
        };
        if (std::ranges::none_of(std::array{".tune", ".wav", ".ogg", ".mp3"}, isThere))
            _mistakes.Add(event.place, "there is no " + sound);
    }

    // The clips of a model: of its own animation, or that of a template in it.
    std::string SetOf(const std::string& path) {
        // The empty entry is made before the file is read. Templates that include each other in a
        // circle thus find it and get an empty name, where they would otherwise recurse without
        // end.
        const auto [known, fresh] = _worn.try_emplace(path);
        const std::filesystem::path file = engine::Resources::Current().FileOf(path + ".xml");
        XmlDocument model;
        // A known path returns its remembered set without parsing again. A missing or unreadable
        // file leaves the empty entry, so it isn't parsed a second time either.
        if (!fresh || file.empty() ||
            !engine::log::Guarded(path, [&] { model = engine::ParseXml(engine::ReadFile(file)); }))
            return known->second;
        std::string set =
            model->select_node("//component[@type='Animation']/@clips | //animation/@clips").attribute().value();
        // The model's own clips come first; includes are asked in their order, and only until one
        // of them has a set.
        for (const auto& included : model->select_nodes("//include/@path"))
            if (set.empty()) set = SetOf(included.attribute().value());
        return _worn[path] = set;
    }

    // Where the missile of another skill bursts: this one is never cast.
    static bool IsBurst(const XmlElement& skill) {
        const std::string_view id = skill.attribute("id").value();
        // Looks only among the siblings, which are the skills of the same table or set.
        return std::ranges::any_of(skill.parent().children(), [&](const XmlElement& other) {
            return other != skill && other.child("projectile").attribute("nextSkill").value() == id;
        });
    }

    // Tells of a skill whose clips never make the call that carries it out.
    void CheckBlow(const XmlElement& skill, const std::vector<Clip>& clips) {
        const auto actsAtOnce = [](const XmlElement& entry) {
            return entry.attribute("efChangePos").as_bool() || entry.attribute("efMoveBackPos").as_bool();
        };
        const auto entries = skill.child("targeting").children();
        // Nothing waits for a clip here: the skill has no targets, moves somebody at once, or is
        // only the burst of another one.
        if (entries.empty() || std::ranges::any_of(entries, actsAtOnce) || IsBurst(skill)) return;
        const std::string part = skill.attribute("skillAni").value();
        if (part.empty()) return Tell(skill, "does nothing without skillAni");

        const XmlElement move = skill.child("move");
        const bool fires = skill.attribute("skillType").value() == std::string_view("PROJECTILE");
        // A move without moveType reads as 0 and so counts as a charge.
        const bool charges = move && move.attribute("moveType").as_int() == 0;  // and strikes on the way
        const std::string word = fires ? "ProjectileShot" : charges ? "Move" : "Attack";
        for (const Clip& clip : clips) {
            // A skill with another kind of move, which isn't a projectile, passes with either
            // Attack or Move. A projectile passes only with ProjectileShot, even if it has a move.
            const bool acts = clip.Calls(word) || (move && !fires && clip.Calls("Move"));
            // A part of the name is enough: "attack" covers the clips "attack" and "attack_2", and
            // each of them has to make the call. If no clip fits, nothing is told.
            if (!acts && clip.name.find(part) != std::string::npos)
                Tell(skill, "does nothing in the clip " + clip.name + ", which never calls " + word);
        }
    }

    void Tell(const XmlElement& element, const std::string& what) {
        _mistakes.Add(_sources.PlaceOf(element), what, Sources::NameOf(element));
    }

    const Sources& _sources;
    Mistakes& _mistakes;
    std::map<std::string, std::vector<Clip>> _sets;  // "Anim/toad"
    std::map<std::string, std::string> _worn;        // by the template that wears them
};

}  // namespace

void CheckClips(const Sources& sources, Mistakes& mistakes) {
    // This line alone may already add mistakes, about files that don't parse and single events,
    // ahead of those from the checks below.
    Clips clips(sources, mistakes);
    clips.CheckCalls();
    clips.CheckNames();
    clips.CheckBlows();
}

}  // namespace packer
