#pragma once

#include <memory>
#include <string>

#include "engine/draw/Texture.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Widget.h"

namespace ui {

ENUM(Fill, int, All, FromLeft, FromRight, FromBottom, FromTop, Clockwise)

// A small picture by its name in an atlas. An atlas is a folder of SVG files, content/Sprites unless it says otherwise;
// a file with data-border="left bottom right top" keeps its edges when it is stretched.
class Sprite : public Widget {
public:
    static void Describe(engine::ClassInfo& as);

    // An empty name draws nothing; an unknown one a plain stand-in.
    const std::string& Name() const { return _name; }
    void SetName(std::string name);
    const std::string& Atlas() const { return _atlas; }
    void SetAtlas(std::string path);

    bool flipX = false;
    Fill fill = Fill::All;
    float fillAmount = 1;  // the shown part, for gauges and cool-downs

    void Paint(Canvas& canvas) override;

private:
    void PaintSector(Canvas& canvas, const Canvas::Look& look, float amount) const;
    std::string _name, _atlas = "Sprites";
};

// A whole texture: backdrops, tutorial pages, pictures from the network.
class Picture final : public Widget {
public:
    static void Describe(engine::ClassInfo& as);

    const std::shared_ptr<engine::Texture>& GetTexture() const { return _texture; }
    void SetTexture(std::shared_ptr<engine::Texture> texture) { _texture = std::move(texture); }  // none: shows nothing

    void Paint(Canvas& canvas) override;

private:
    void LoadTexture(std::string path);
    std::shared_ptr<engine::Texture> _texture;
};

}  // namespace ui
