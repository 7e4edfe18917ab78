/*
 * Reads clips from XML into a ClipSet and works out the value of a track at a given moment. Parse
 * hands a fresh set to a ClipReader, which goes down from clip to node to key and fills it. Nodes
 * name their objects by index into one list of paths that the clips share. A mistake in an
 * attribute is caught there and logged, and reading goes on. Track::At relies on the reader having
 * sorted the keys and dropped empty tracks.
 */
#include "engine/scene/ClipSet.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/base/Xml.h"

namespace engine {

namespace {

using Kind = Clip::Track::Kind;

// Bends t, the share of the way from one key to the next, from 0 up to 1. Halfway, in gives 0.25,
// out 0.75 and both 0.5. Step stays at 0, so the mix in At holds the earlier value until the next
// key takes over.
float Eased(float t, Clip::Ease ease) {
    switch (ease) {
        case Clip::Ease::even:
            return t;
        case Clip::Ease::in:
            return t * t;
        case Clip::Ease::out:
            return t * (2 - t);
        case Clip::Ease::both:
            return t * t * (3 - 2 * t);
        case Clip::Ease::step:
            return 0;
    }
    return t;
}

vec4 ParseColorKey(std::string_view text) {
    const auto color = ParseValue<Color>(text);
    return {color.r, color.g, color.b, color.a};
}

// ReadNode uses the position in this table as the index of the track too. The names are passed on
// through data() as C strings, so they must stay literals that end in a null.
constexpr struct {
    std::string_view attribute;
    Kind kind;
    vec4 (*parse)(std::string_view text);
} properties[] = {
    {"at", Kind::Position, [](std::string_view text) { return vec4(ParsePlace(text), 0); }},
    {"turn", Kind::Rotation, [](std::string_view text) { return vec4(ParseTurn(text), 0); }},
    {"scale", Kind::Scale, [](std::string_view text) { return vec4(ParseValue<vec3>(text), 0); }},
    {"color", Kind::Color, ParseColorKey},
};

class ClipReader {
public:
    ClipReader(std::string_view text, const std::string& path, ClipSet& set) : _text(text), _path(path), _set(set) {}

    void Read(const XmlElement& root) {
        for (const XmlElement& element : Children(root, "clip")) _set.clips.push_back(ReadClip(element));
    }

private:
    // Those of this name: no others have a place here.
    std::vector<XmlElement> Children(const XmlElement& element, std::string_view name) {
        std::vector<XmlElement> known;
        for (const XmlElement& child : element.children()) {
            if (child.name() == name)
                known.push_back(child);
            else if (child.type() == pugi::node_element)
                Unknown(child);
        }
        return known;
    }

    Clip ReadClip(const XmlElement& element) {
        Clip clip;
        float seconds = 0;
        Attributes(element, [&](std::string_view name, std::string_view value) {
            if (name == "name")
                clip.name = value;
            else if (name == "seconds")
                seconds = ParseValue<float>(value);
            else if (name == "loop")
                clip.loop = ParseValue<bool>(value);
            else
                return false;
            return true;
        });
        for (const XmlElement& child : element.children()) {
            if (child.name() == std::string_view("node"))
                clip.nodes.push_back(ReadNode(child));
            else if (child.name() == std::string_view("event"))
                clip.events.push_back(ReadEvent(child));
            else if (child.type() == pugi::node_element)
                Unknown(child);
        }
        SortByTime(clip.events);
        // A length that is missing, zero or negative gives way to the last key or event, but is at
        // least 0.001, so it stays above zero.
        clip.seconds = seconds > 0 ? seconds : std::max(LastMoment(clip), 0.001f);
        // With seconds at 0.6, an event at 0.8 is moved to 0.6. Those moved stand last in the list
        // and end up equal, so the order by time holds.
        for (Clip::Event& event : clip.events) {
            if (event.time <= clip.seconds) continue;
            Complain(element, clip.name + ": " + event.method + " is called after the end");
            event.time = clip.seconds;
        }
        return clip;
    }

    Clip::Node ReadNode(const XmlElement& element) {
        std::string path;
        Attributes(element, [&](std::string_view name, std::string_view value) {
            if (name != "path") return false;
            path = value;
            return true;
        });
        // The index is taken before the path is added: with two paths known, a new one isn't
        // found, gets index 2, and push_back then puts it there.
        const auto known = std::find(_set.paths.begin(), _set.paths.end(), path);
        Clip::Node node{static_cast<int>(known - _set.paths.begin()), {}};
        if (known == _set.paths.end()) _set.paths.push_back(path);

        Clip::Track tracks[std::size(properties)];
        for (const XmlElement& child : Children(element, "key")) {
            Clip::Key key{0, {}, Clip::Ease::even};
            // Time and ease are read in a pass of their own, because the loop below copies the key
            // for each value and attributes may come in any order. Property names are only
            // recognised here, so that they aren't reported.
            Attributes(child, [&](std::string_view name, std::string_view value) {
                if (name == "t")
                    key.time = ParseValue<float>(value);
                else if (name == "ease")
                    key.ease = ParseValue<Clip::Ease>(value);
                else
                    return std::any_of(std::begin(properties), std::end(properties),
                                       [&](const auto& property) { return property.attribute == name; });
                return true;
            });
            for (std::size_t i = 0; i < std::size(properties); ++i) {
                const auto attribute = child.attribute(properties[i].attribute.data());
                if (!attribute) continue;
                Try(child, attribute.name(), [&] {
                    // Parsing comes before adding: a value that raises costs this one track its
                    // key, while the element's other properties keep theirs.
                    key.value = properties[i].parse(attribute.value());
                    tracks[i].keys.push_back(key);
                });
            }
        }
        for (std::size_t i = 0; i < std::size(properties); ++i) {
            // A kept track has at least one key, which LastMoment and At need, since they read one
            // without asking.
            if (tracks[i].keys.empty()) continue;
            tracks[i].kind = properties[i].kind;
            SortByTime(tracks[i].keys);
            node.tracks.push_back(std::move(tracks[i]));
        }
        return node;
    }

    Clip::Event ReadEvent(const XmlElement& element) {
        Clip::Event event{0, {}, {}};
        Attributes(element, [&](std::string_view name, std::string_view value) {
            if (name == "t")
                event.time = ParseValue<float>(value);
            else if (name == "call")
                event.method = value;
            else if (name == "text")
                event.argument = std::string(value);
            else if (name == "number")
                event.argument = ParseValue<float>(value);
            else
                return false;
            return true;
        });
        return event;
    }

    // Needs the events and keys sorted already, so that back() is the latest of each list.
    static float LastMoment(const Clip& clip) {
        float last = clip.events.empty() ? 0 : clip.events.back().time;
        for (const Clip::Node& node : clip.nodes)
            for (const Clip::Track& track : node.tracks) last = std::max(last, track.keys.back().time);
        return last;
    }

    // Stable, so entries of equal time keep their order in the file. Of two keys at the same time,
    // At goes towards the first and jumps to the second when that moment comes.
    template <class List>
    static void SortByTime(List& list) {
        std::stable_sort(list.begin(), list.end(), [](const auto& a, const auto& b) { return a.time < b.time; });
    }

    // `take` answers whether it knows the attribute.
    template <class Take>
    void Attributes(const XmlElement& element, Take&& take) {
        for (const auto& attribute : element.attributes()) {
            Try(element, attribute.name(), [&] {
                if (take(attribute.name(), attribute.value())) return;
                Complain(element, "<" + std::string(element.name()) + "> has no \"" + attribute.name() + "\"");
            });
        }
    }

    template <class Work>
    void Try(const XmlElement& element, const std::string& what, Work&& work) {
        try {
            work();
        } catch (const std::exception& e) {
            Complain(element, what + ": " + e.what());
        }
    }

    void Unknown(const XmlElement& element) {
        Complain(element, "unknown element <" + std::string(element.name()) + ">");
    }
    void Complain(const XmlElement& element, const std::string& what) {
        log::Warning(_path + ":" + std::to_string(LineAt(_text, element.offset_debug())) + ": " + what);
    }

    std::string_view _text;
    const std::string& _path;
    ClipSet& _set;
};

}  // namespace

vec4 Clip::Track::At(float time) const {
    // Finds the first key later than time, so a key exactly at time counts as last and the divisor
    // below is never zero. From 0 at t 0 to -90 at t 0.2 with ease in, time 0.1 is half the way,
    // eased to 0.25, which gives -22.5.
    const auto next =
        std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Key& key) { return t < key.time; });
    if (next == keys.begin()) return next->value;
    const Key& last = next[-1];
    if (next == keys.end()) return last.value;
    return glm::mix(last.value, next->value, Eased((time - last.time) / (next->time - last.time), last.ease));
}

std::shared_ptr<ClipSet> ClipSet::Parse(std::string_view xml, const std::string& path) {
    const XmlDocument document = ParseXml(xml);
    auto set = std::make_shared<ClipSet>();
    ClipReader(xml, path, *set).Read(document->document_element());
    return set;
}

}  // namespace engine
