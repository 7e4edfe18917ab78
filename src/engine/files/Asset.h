#pragma once

#include <memory>
#include <string>

namespace engine {

// Anything that is loaded by path. What it is tells its class: a Template, an AudioClip, a Texture, a Material, a
// TextAsset.
struct Asset {
    virtual ~Asset() = default;
    std::string path;
};

// Raw bytes: tables, texts.
struct TextAsset final : Asset {
    std::string bytes;
};

}  // namespace engine
