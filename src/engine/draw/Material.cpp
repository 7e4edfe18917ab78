/*
 * Makes materials, either from the attributes of an XML file's root element or as a substitute for
 * one that can't be had. Attributes that are left out keep the defaults of the class, and unknown
 * ones cost only a warning.
 */
#include "engine/draw/Material.h"

#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/base/Xml.h"
#include "engine/files/Resources.h"

namespace engine {

std::shared_ptr<Material> Material::Parse(std::string_view bytes, const std::string& path) {
    const XmlDocument document = ParseXml(bytes);
    auto material = std::make_shared<Material>();
    for (const auto& attribute : document->document_element().attributes()) {
        const std::string_view name = attribute.name(), value = attribute.value();
        if (name == "shader")
            material->shader = value;
        else if (name == "color")
            material->color = ParseValue<Color>(value);
        else if (name == "tiling")
            material->tiling = ParseValue<float>(value);
        else if (name == "texture") {
            // A texture that fails to load is replaced, so that a material that names one doesn't
            // end up with a null pointer here.
            material->texture = Resources::Current().Load<Texture>(value);
            if (material->texture) continue;
            log::Warning(path + ": no texture \"" + std::string(value) + "\"");
            material->texture = Texture::StandIn(std::string(value));
        } else
            log::Warning(path + ": a material has no \"" + std::string(name) + "\"");
    }
    return material;
}

// Opaque magenta stands out in a scene, and the path still tells which material was asked for.
std::shared_ptr<Material> Material::StandIn(const std::string& path) {
    auto material = std::make_shared<Material>();
    material->path = path;
    material->color = {1, 0, 1, 1};
    return material;
}

}  // namespace engine
