#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/draw/Material.h"
#include "engine/scene/Object.h"
#include "engine/scene/Roster.h"

namespace engine {

ENUM(Shape, int, Box, Wedge, Pyramid, Prism, Cylinder, Cone, Ball, Plane, Disc, Ring)

// One rigid part of a model: a simple shape of size 1 around its middle, placed and coloured.
//   wedge     a ramp that rises towards +z
//   pyramid   on a square
//   prism     a roof; its ridge runs along z
//   cylinder, cone, ball
//   plane, disc   flat on the ground, seen from both sides
//   ring      a hoop lying on the ground
struct Piece {
    Shape shape = Shape::Box;
    mat4 place{1};
    Color color;
    float taper = 1;  // size of the upper end (of a plane, the far one) relative to the other
    float glow = 0;   // 0: lit by the scene; 1: shines by itself
    int bone = -1;    // index into the bones of the model; none: the model's own object
    int material = 0;
};

struct Pieces {
    std::vector<Piece> list;
    std::vector<std::string> bones;  // the nodes that pieces move with, by name
};

// Draws pieces where its object is.
//
//   <model name="Head" at="0 1.5 0" material="Materials/skin">
//     <ball size="0.5 0.6 0.5" color="e8b890"/>
//     <box at="0 0.2 0.2" turn="0 45 0" size="0.1" color="hair"/>
//   </model>
//
// Several materials are separated by ";", and a piece says material="1" for the second. taper, glow and bone="Head" are
// the other attributes of a piece.
//
// A model whose pieces name bones is a garment: it hangs on the nodes of these names below its parent.
class Model final : public Enlisted<Model> {
public:
    static void Describe(ClassInfo& as);

    std::shared_ptr<const Pieces> SharedPieces() const { return _pieces; }
    void SetPieces(std::shared_ptr<const Pieces> pieces);
    // A ball around all that hangs on the model's own object, in that object's units.
    const vec3& Middle() const { return _middle; }
    float Reach() const { return _reach; }
    // By index as the pieces name them; missing or ended ones are tolerated, and their pieces not drawn.
    const std::vector<Ref<Object>>& Bones() const { return _bones; }

    // Shared with every model that uses the same file: changing one changes all. OwnMaterial makes it this model's own.
    const std::vector<std::shared_ptr<Material>>& Materials() const { return _materials; }
    void SetMaterials(std::vector<std::shared_ptr<Material>> materials);
    Material& OwnMaterial(int index = 0);

    void OnCreate() override;

private:
    void LoadMaterials(std::string paths);

    std::shared_ptr<const Pieces> _pieces;
    std::vector<Ref<Object>> _bones;
    std::vector<std::shared_ptr<Material>> _materials;
    std::vector<bool> _own;
    vec3 _middle{0};
    float _reach = 0;
};

}  // namespace engine
