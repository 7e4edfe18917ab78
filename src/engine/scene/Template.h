#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/files/Asset.h"
#include "engine/scene/Object.h"

namespace engine {

// An object tree as a person wrote it, ready to be copied into the scene with Scene::Instantiate.
//
//     <panel active="false">                                   an object, called after its file
//       <component type="AlertPopup" openSound="…"/>           a component of the object around it
//       <sprite name="Background" sprite="frame" size="560 320">
//         <label name="TitleLabel" at="0 120" style="title"/>  styles come from content/Styles.xml
//       </sprite>
//       <include path="Prefab/UI/Price" name="Price"/>         another template in this place
//     </panel>
//
// Every element takes name, at, turn (degrees), scale, active, hidden (created at once, but inactive), layer and tag;
// all else are fields of its components. docs/content.md lists the elements.
class Template final : public Asset {
public:
    // Mistakes are logged with path and line, and left out. Raises std::runtime_error for what is no XML at all.
    static std::shared_ptr<Template> Parse(std::string_view xml, const std::string& path);
    // What is shown in place of a template that can't be read.
    static std::shared_ptr<Template> StandIn(const std::string& path);

private:
    friend class Scene;
    friend class TemplateReader;

    using Setters = std::vector<ClassInfo::Setter>;
    struct Part {
        const ClassInfo* type;
        Setters fields, references;
    };
    struct Node {
        std::string name, tag;
        vec3 position{0}, scale{1};
        quat rotation{1, 0, 0, 0};
        int layer = -1;  // the parent's
        bool active = true, hidden = false;
        std::vector<Part> parts;
        std::vector<Node> children;
    };
    using Links = std::vector<std::pair<Component*, const Setters*>>;  // references to set once the whole tree stands

    std::unique_ptr<Object> Build(Scene& scene, int layer) const;
    static std::unique_ptr<Object> Build(Scene& scene, const Node& node, Object* parent, int layer, Links& links);
    static void Set(Component& component, const Setters& values);

    Node _root;
};

}  // namespace engine
