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

// Builds and draws the meshes of interface elements. Nearly all pictures are in one texture, the atlas, and each vertex has its
// clipping rectangle: most screens need a single draw call.
class Painter {
 public:
  static Painter& Get();  // the only instance; the OpenGL context must be current
  PictureAtlas& Atlas() { return atlas; }

  // ---- building a mesh: between Begin and End, the Add functions add to it
  void Begin(ElementMesh& newMesh) {
    mesh = &newMesh;
    newMesh.Clear();
  }
  // Finishes the mesh. element: the element's whole rectangle, across which effects such as gradients run
  void End(Box element, const DrawContext& context);
  void AddSprite(const std::string& sprite, Box box, Tint tint, const DrawContext& context, const FillSettings& fill = {});
  struct TextAppearance {
    Tint tint;
    Color outline;
    float outlineWidth = 0;                      // units
    int visibleCount = RichText::allCharacters;  // number of visible characters
  };
  void AddText(const RichText& text, Vector2 topLeft, const TextAppearance& appearance, const DrawContext& context);
  // Adds a part of the element's own texture. from, to: fractions from the bottom left
  void AddTexture(Box box, Vector2 from, Vector2 to, Color color, const DrawContext& context);
  struct LineStyle {
    float thickness;  // units
    Color color;
    bool isClosed;  // true: connects the last point with the first
  };
  void AddLine(const std::vector<Vector2>& points, const LineStyle& style, const DrawContext& context);

  // Creates the mask for the descendants of a masked element.
  SoftMask CreateMask(const std::string& sprite, Box box, const DrawContext& context);

  void Draw(Painting& painting, int width, int height);  // draws into the bound framebuffer; width and height in pixels

 private:
  // A picture of the atlas that becomes vertices and triangles.
  struct Patch {
    const PictureAtlas::Entry& entry;
    const DrawContext& context;
    const Affine* toPixels;  // from units to pixels; null if the patch is upright: then its boxes are in pixels already
    bool smoothsEdges = false;
    bool isHollow = false;  // see FillSettings::hollow
    bool IsUpright() const { return !toPixels; }
  };

  void AddVertex(Vector2 pixel, Vector2 uv, Color color, const DrawContext& context, bool smoothsEdges);

  // Adding a sprite, from the whole to the parts. Fractions count from the picture's bottom left.
  void AddFilledPart(const Patch& patch, Box box, Tint tint, const FillSettings& fill);  // the part that a progress bar shows
  void AddSector(const Patch& patch, Box box, Tint tint, const FillSettings& fill);      // the part that a round progress bar shows
  void AddPicture(const Patch& patch, Box box, Tint tint);     // the whole picture, in one piece or in nine
  void AddNinePieces(const Patch& patch, Box box, Tint tint);  // the corners keep their size, the rest is stretched
  void AddBox(const Patch& patch, Box box, Tint tint, Box part = {{0, 0}, {1, 1}});  // one rectangle; part: of the picture
  void AddVertex(const Patch& patch, Vector2 position, Vector2 fraction, Color color);

  // Adding a text
  void AddGlyph(const RichText::Glyph& glyph, Vector2 origin, Tint tint, float outline, const DrawContext& context);
  void AddTextSprite(const RichText::Glyph& glyph, Vector2 origin, Tint tint, const DrawContext& context);

  void DrawBatch(const Painting::Batch& batch, Vector2 screen);  // screen: size in pixels

  PictureAtlas atlas;
  ElementMesh* mesh = nullptr;  // mesh that is being built, between Begin and End
};

}  // namespace engine
