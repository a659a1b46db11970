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

  // ---- building a mesh: between Begin and End, everything is added to it
  void Begin(ElementMesh& newMesh) {
    mesh = &newMesh;
    newMesh.Clear();
  }
  void End(Box element, const DrawContext& context);
  // hollow: see Image::SetHollow
  void DrawSprite(
      const std::string& sprite, Box box, Tint tint, const DrawContext& context, FillSettings fill = {}, bool hollow = false);
  struct TextAppearance {
    Tint tint;
    Color outline;
    float outlineWidth = 0;                      // units
    int visibleCount = RichText::allCharacters;  // number of visible characters
  };
  void DrawText(const RichText& text, Vector2 topLeft, const TextAppearance& appearance, const DrawContext& context);
  // draws part of the element's own texture; `from`, `to`: fractions from the bottom left
  void DrawTexture(Box box, Vector2 from, Vector2 to, Color color, const DrawContext& context);
  void DrawLine(const std::vector<Vector2>& points, float thickness, Color color, const DrawContext& context, bool closed = false);

  // ---- painting
  SoftMask CreateMask(const std::string& sprite, Box box, const DrawContext& context);
  void Draw(Painting& painting, int width, int height);  // draws into the bound framebuffer; width and height in pixels

 private:
  // A picture of the atlas that becomes vertices and triangles.
  struct Patch {
    const PictureAtlas::Entry& entry;
    const DrawContext& context;
    const Affine* toPixels;  // null: the patch is upright, and its box is already in pixels
    bool smoothsEdges;
  };
  void AddVertex(Vector2 pixel, Vector2 uv, Color color, const DrawContext& context, bool smoothsEdges);
  void AddVertex(
      const Patch& patch, Vector2 position, Vector2 fraction, Color color);          // fraction: of the picture, from its top left
  void AddBox(const Patch& patch, Box box, Tint tint, Box part = {{0, 0}, {1, 1}});  // part: fractions from the bottom left
  void AddNinePieces(const Patch& patch, Box box, Tint tint, bool hollow);
  void AddSector(const Patch& patch, Box box, Tint tint, FillSettings fill);
  void AddPicture(const Patch& patch, Box box, Tint tint, bool hollow);
  void AddFilledPart(const Patch& patch, Box box, Tint tint, const FillSettings& fill, bool hollow);
  void AddGlyph(const RichText::Glyph& glyph, Vector2 origin, Tint tint, float outline, const DrawContext& context);
  void AddTextSprite(const RichText::Glyph& glyph, Vector2 origin, Tint tint, const DrawContext& context);
  void DrawBatch(const Painting::Batch& batch, Vector2 screen);  // screen: size in pixels

  PictureAtlas atlas;
  ElementMesh* mesh = nullptr;  // mesh that is being built, between Begin and End
};

}  // namespace engine
