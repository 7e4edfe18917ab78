/*
 * Turns the child elements of a model into pieces, and keeps what drawing them needs: materials,
 * bones and a ball around them. ReadPieces makes a list that is constant once it is handed to
 * SetPieces, which measures it. OnCreate then fills in a default material and looks up the bones.
 * Pieces refer to bones and materials by index, so the order of these lists must not change.
 */
#include "engine/draw/Model.h"

#include <algorithm>
#include <cctype>

#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/base/Xml.h"
#include "engine/files/Resources.h"

namespace engine {

REGISTER_COMPONENT(Model);

namespace {

// What models wear that name no material.
struct PlainMaterial {
    // Models without a material share this one, so a change to it shows on them all; OwnMaterial
    // makes a copy first.
    std::shared_ptr<Material> material = std::make_shared<Material>();
};

// Raises the first letter to match the names of the enum: "ball" finds Ball.
bool FindShape(std::string_view element, Shape& shape) {
    std::string name(element);
    if (!name.empty()) name[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(name[0])));
    return EnumFromName(name, shape);
}

int BoneIndex(Pieces& pieces, std::string_view name) {
    const auto known = std::find(pieces.bones.begin(), pieces.bones.end(), name);
    // Taken before the name is added, since growing the vector may invalidate the iterators. For a
    // new name it equals the old size, which is the place the name then gets: with two bones
    // known, a third gets 2.
    const auto index = known - pieces.bones.begin();
    if (known == pieces.bones.end()) pieces.bones.emplace_back(name);
    return static_cast<int>(index);
}

void ReadPiece(const XmlElement& element, Piece& piece, Pieces& pieces) {
    vec3 at(0), turn(0), size(1);
    for (const auto& attribute : element.attributes()) {
        const std::string_view name = attribute.name(), value = attribute.value();
        if (name == "at")
            at = ParsePlace(value);
        else if (name == "turn")
            turn = ParseTurn(value);
        else if (name == "size")
            size = ParseValue<vec3>(value);
        else if (name == "color")
            piece.color = ParseValue<Color>(value);
        else if (name == "taper")
            piece.taper = ParseValue<float>(value);
        else if (name == "glow")
            piece.glow = ParseValue<float>(value);
        else if (name == "bone")
            piece.bone = BoneIndex(pieces, value);
        else if (name == "material")
            piece.material = ParseValue<int>(value);
        else
            BadValue(name, "an attribute of a piece");
    }
    piece.place = glm::mat4_cast(FromAngles(turn));
    // Scaling the columns after the turn makes the size count along the piece's own axes, not
    // those of the model.
    for (int axis = 0; axis < 3; ++axis) piece.place[axis] *= size[axis];
    piece.place[3] = vec4(at, 1);
}

std::shared_ptr<const Pieces> ReadPieces(const XmlElement& model, const ClassInfo::Complain& complain) {
    auto pieces = std::make_shared<Pieces>();
    for (const XmlElement& element : model.children()) {
        const std::string_view name = element.name();
        // Components, nested objects and text are read elsewhere or mean nothing here, so they are
        // no faulty shapes to complain about.
        if (element.type() != pugi::node_element || ClassInfo::ByElement(name)) continue;
        if (name == "object" || name == "include" || name == "component") continue;
        Piece piece;
        try {
            if (!FindShape(name, piece.shape)) BadValue(name, "a shape");
            ReadPiece(element, piece, *pieces);
            // Reached only when the whole element could be read: a faulty one is reported and left
            // out, and the next ones still count.
            pieces->list.push_back(piece);
        } catch (const std::exception& e) {
            complain(element, "<" + std::string(name) + ">: " + e.what());
        }
    }
    return pieces;
}

}  // namespace

void Model::Describe(ClassInfo& as) {
    as.Field("material", &Model::LoadMaterials);
    as.Content(&ReadPieces, &Model::SetPieces);
    as.Element("model");
}

void Model::SetPieces(std::shared_ptr<const Pieces> pieces) {
    _pieces = std::move(pieces);
    _middle = vec3(0);
    _reach = 0;
    if (!_pieces) return;

    // The box starts inside out, so that the first corner sets both ends. If no piece hangs on the
    // object itself it stays so, and the ball keeps its size of 0.
    vec3 lowest(1e30f), highest(-1e30f);
    // Goes through the corners of each unit cube, whose three bits choose the sides: 5 is 101 in
    // binary and gives (0.5, -0.5, 0.5). Pieces with a bone are passed over, as they move apart
    // from the object.
    const auto corners = [&](const auto& visit) {
        for (const Piece& piece : _pieces->list)
            for (int corner = 0; corner < 8 && piece.bone < 0; ++corner)
                visit(vec3(piece.place * vec4(vec3(corner & 1, corner >> 1 & 1, corner >> 2) - 0.5f, 1)));
    };
    corners([&](vec3 at) { lowest = glm::min(lowest, at), highest = glm::max(highest, at); });
    if (lowest.x > highest.x) return;
    _middle = (lowest + highest) * 0.5f;
    // A second round, because the distances can be measured only once the middle is known.
    corners([&](vec3 at) { _reach = std::max(_reach, glm::distance(at, _middle)); });
}

void Model::SetMaterials(std::vector<std::shared_ptr<Material>> materials) {
    _materials = std::move(materials);
    // The new materials may be shared, so OwnMaterial has to copy them again before they are
    // changed.
    _own.clear();
}

Material& Model::OwnMaterial(int index) {
    const auto place = static_cast<std::size_t>(std::max(index, 0));
    if (_materials.size() <= place) _materials.resize(place + 1);
    if (_own.size() <= place) _own.resize(place + 1);
    auto& material = _materials[place];
    // Copies only at the first call for an index; later calls return the same copy. An empty place
    // gets a fresh material.
    if (!_own[place]) material = material ? std::make_shared<Material>(*material) : std::make_shared<Material>();
    _own[place] = true;
    return *material;
}

void Model::OnCreate() {
    if (_materials.empty()) _materials = {Runtime::Current().Single<PlainMaterial>().material};
    if (!_pieces || !_bones.empty() || !Host().Parent()) return;
    // A name that isn't found still takes its place in the list, or the indices in the pieces
    // would point at the wrong bones.
    for (const std::string& name : _pieces->bones) _bones.emplace_back(Host().Parent()->FindBelow(name));
}

void Model::LoadMaterials(std::string paths) {
    _materials.clear();
    for (std::string_view rest = paths; !rest.empty();) {
        const std::string_view path = rest.substr(0, rest.find(';'));
        rest.remove_prefix(std::min(rest.size(), path.size() + 1));
        auto material = Resources::Current().Load<Material>(Trimmed(path));
        if (!material) {
            log::Warning(Host().Path() + ": no material \"" + std::string(Trimmed(path)) + "\"");
            material = Material::StandIn(std::string(Trimmed(path)));
        }
        // Each part adds one entry, even a blank or failed one, so that the later ones keep their
        // index: in "a;;b", b is 2.
        _materials.push_back(std::move(material));
    }
}

}  // namespace engine
