#pragma once
#include <string>
#include <vector>
#include "engine/core/Color.h"
#include "engine/interface/Fill.h"
#include "engine/interface/Painting.h"
#include "engine/interface/PictureAtlas.h"
#include "engine/text/RichText.h"

namespace engine {

// The colours of a picture at its top and bottom edges, blended in between.
struct Tint {
  Color top;
  Color bottom;
  Tint(Color top, Color bottom) : top(top), bottom(bottom) {}
  Tint(Color all) : top(all), bottom(all) {}
  Color At(float height) const { return bottom.Mix(top, height); }  // 0: at the bottom edge, 1: at the top
};

// Builds the mesh of an interface element: Graphic::Draw adds pictures, texts and lines to it. Positions and lengths are in the
// element's units; y points up. An element shows either pictures of the atlas, or a single texture that isn't in the atlas.
class Painter {
 public:
  Painter(ElementMesh& mesh, PictureAtlas& atlas) : mesh(mesh), atlas(atlas) {}

  void AddSprite(const std::string& sprite, Box box, Tint tint, const DrawContext& context, const FillSettings& fill = {});
  // Adds a part of a texture that isn't in the atlas. part: in shares of the texture's size, from its bottom left
  void AddTexture(Ref<Texture> texture, Box part, Box box, Color color, const DrawContext& context);

  struct TextAppearance {
    Tint tint;
    Color outline;
    float outlineWidth = 0;
    int visibleCount = RichText::allCharacters;  // number of visible characters
  };
  void AddText(const RichText& text, Vector2 topLeft, const TextAppearance& appearance, const DrawContext& context);

  struct LineStyle {
    float thickness;
    Color color;
    bool isClosed;  // true: connects the last point with the first
  };
  void AddLine(const std::vector<Vector2>& points, const LineStyle& style, const DrawContext& context);

 private:
  enum class Edges { Hard, Smooth };

  // A picture that is added to the mesh. Points and parts of the picture are in shares of its size, from its bottom left.
  struct Patch {
    const PictureAtlas::Entry& entry;
    DrawContext context;
    bool isInPixels;  // true: the picture is upright, and its boxes are in pixels; false: they are in the element's units
    Edges edges;
    bool IsClippedAway(const Box& box) const;  // always false for pictures that aren't upright
  };

  void AddVertex(Vector2 pixel, Vector2 uv, Color color, const DrawContext& context, Edges edges);
  void AddVertex(const Patch& patch, Vector2 position, Vector2 point, Color color);
  void AddBox(const Patch& patch, Box box, Tint tint, Box part = {{0, 0}, {1, 1}});

  // ---- sprites (PainterSprites.cpp), from the whole to the parts
  void AddFilledPart(const Patch& patch, Box box, Tint tint, const FillSettings& fill);  // the part that a progress bar shows
  void AddSector(const Patch& patch, Box box, Tint tint, const FillSettings& fill);      // the part that a round progress bar shows
  void AddPicture(const Patch& patch, Box box, Tint tint);                               // the whole picture
  void AddNinePieces(const Patch& patch, Box box, Tint tint);  // the corners keep their size, the rest is stretched

  // ---- texts (PainterText.cpp)
  void AddGlyph(const RichText::Glyph& glyph, Vector2 topLeft, Tint tint, float outlineWidth, const DrawContext& context);
  void AddTextSprite(const RichText::Glyph& glyph, Vector2 topLeft, Tint tint, const DrawContext& context);

  ElementMesh& mesh;
  PictureAtlas& atlas;
};

// Returns the mask that limits the descendants of an element to the shape of a sprite. box: the element's rectangle
SoftMask CreateSoftMask(PictureAtlas& atlas, const std::string& sprite, Box box, const DrawContext& context);

}  // namespace engine
