#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Value.h"
#include "engine/files/Asset.h"

namespace engine {

// The movements of a model or a figure, in a file of its own that several may share:
//
//   <clips>
//     <clip name="hero_slash" seconds="0.6">                 loop="true" for one that goes round
//       <node path="Body/ArmR">                              "" or "." is the animated object itself
//         <key t="0" turn="0 0 0"/> <key t="0.2" turn="-90 0 0" at="0 1 0" scale="1" color="ffffff" ease="in"/>
//       </node>
//       <event t="0.25" call="Attack"/> <event t="0" call="PlaySound" text="swing;1"/> <event t="0.3" call="StopFrame" number="0.1"/>
//     </clip>
//   </clips>
//
// What a key leaves out isn't moved by it; between keys the values go evenly, or eased ("in", "out", "both", "step").
struct Clip {
    enum class Ease { Even, In, Out, Both, Step };
    struct Key {
        float time;
        vec4 value;  // a place, a turn as a quaternion, a scale or a colour
        Ease ease;
    };
    struct Track {
        enum class Kind { Position, Rotation, Scale, Color } kind;
        std::vector<Key> keys;
        vec4 At(float time) const;
    };
    struct Node {
        std::string path;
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
    static std::shared_ptr<ClipSet> Parse(std::string_view xml, const std::string& path);
    std::vector<Clip> clips;
};

}  // namespace engine
