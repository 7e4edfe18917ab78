#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Math.h"
#include "engine/base/Value.h"
#include "engine/files/Asset.h"

namespace engine {

// The movements of a model or a figure, in a file of its own that several may share:
//
//   <clips>
//     <clip name="hero_slash" seconds="0.6">                 loop="true" for one that goes round
//       <node path="Body/ArmR">                              "" or "." is the animated object itself
//         <key t="0" turn="0 0 0" ease="in"/> <key t="0.2" turn="-90 0 0" at="0 1 0" scale="1" color="ffffff"/>
//       </node>
//       <event t="0.25" call="Attack"/> <event t="0" call="PlaySound" text="swing;1"/> <event t="0.3" call="StopFrame" number="0.1"/>
//     </clip>
//   </clips>
//
// Without seconds a clip lasts until its last key or event. What a key leaves out isn't moved by it. The way from a
// key to the next is even, or eased ("in", "out", "both"), or none until then ("step"); a turn goes through all the
// degrees that are written, so that 0 to 720 is two rounds. A colour is told to the components of its node, by the method
// OnColorUpdated.
struct Clip {
    MEMBER_ENUM(Ease, int, even, in, out, both, step)
    struct Key {
        float time;
        vec4 value;  // a place, a turn in degrees, a scale or a colour
        Ease ease;
    };
    struct Track {
        enum class Kind { Position, Rotation, Scale, Color } kind;
        std::vector<Key> keys;  // by time, at least one
        vec4 At(float time) const;
    };
    struct Node {
        int path;  // index into the paths of the set
        std::vector<Track> tracks;
    };
    struct Event {
        float time;
        std::string method;
        Value argument;
    };

    std::string name;
    float seconds = 1;
    bool loop = false;
    std::vector<Node> nodes;
    std::vector<Event> events;  // by time
};

class ClipSet final : public Asset {
public:
    // Mistakes are logged with path and line, and left out. Raises std::runtime_error for what is no XML at all.
    static std::shared_ptr<ClipSet> Parse(std::string_view xml, const std::string& path);

    std::vector<Clip> clips;
    std::vector<std::string> paths;  // of all nodes that any clip moves
};

}  // namespace engine
