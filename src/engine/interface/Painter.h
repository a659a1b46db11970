#pragma once
#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>
#include "engine/core/Color.h"
#include "engine/interface/Fill.h"
#include "engine/interface/Painting.h"
#include "engine/interface/RectPacker.h"
#include "engine/text/RichText.h"

namespace engine {

class DeferredTexture;
struct Sprite;

// The colours of a picture at its top and bottom edges, blended in between.
struct Tint {
  Color top;
  Color bottom;
  Tint(Color top, Color bottom) : top(top), bottom(bottom) {}
  Tint(Color all) : top(all), bottom(all) {}
  Color At(float height) const { return bottom.Mix(top, height); }  // 0: at the bottom edge, 1: at the top
};

// Builds and draws the meshes of interface elements. All pictures and characters are in one texture, the atlas, each painted once
// in the exact size in which it is shown, and each vertex has its clipping rectangle: most screens need a single draw call.
class Painter {
 public:
  static Painter& Get();  // the only instance; the OpenGL context must be current

  void Begin(ElementMesh& newMesh) {
    ownTextures.erase(newMesh.version);
    mesh = &newMesh;
    newMesh.Clear();
  }
  void End(Box element, const DrawContext& context);  // to be called after the last shape
  // hollow: see Image::SetHollow
  void DrawSprite(
      const std::string& sprite, Box box, Tint tint, const DrawContext& context, FillSettings fill = {}, bool hollow = false);
  struct TextAppearance {
    Tint tint;
    Color outline;
    float outlineWidth = 0;  // units
    int visible = 1 << 30;   // number of visible characters
  };
  void DrawText(const RichText& text, Vector2 topLeft, const TextAppearance& appearance, const DrawContext& context);
  // draws part of the element's own texture; `from`, `to`: fractions from the bottom left
  void DrawTexture(Box box, Vector2 from, Vector2 to, Color color, const DrawContext& context);
  void DrawLine(const std::vector<Vector2>& points, float thickness, Color color, const DrawContext& context, bool closed = false);
  SoftMask CreateMask(const std::string& sprite, Box box, const DrawContext& context);

  void ReserveAtlas();  // allocates room for a screen full of pictures
  void Draw(Painting& painting, int width, int height);

  Ref<Texture> TextureOf(const ElementMesh& element) const;  // of a large picture; null: the painter's own texture

  // Changes when the atlas has run out of room; meshes for an older version have to be rebuilt.
  int AtlasVersion() const { return atlasVersion; }
  bool IsFull() const { return isFull; }
  void ClearAtlas();
  void ClearIfNearlyFull();

 private:
  // The position of a picture in the atlas, in pixels. left, top: offset of a character from the pen; border: size of the corners,
  // which aren't stretched.
  struct AtlasEntry {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    int left = 0;
    int top = 0;
    int border = 0;
    Ref<Texture> ownTexture;  // a texture for this picture only
  };
  Painter();
  AtlasEntry AddToAtlas(int width, int height, const std::vector<uint32_t>& pixels);
  // sliced: paints only the corners of a Sprite::Sliced, and one size serves for all; false: paints it in its full size
  const AtlasEntry& SpriteEntry(
      const std::string& name, const Sprite& sprite, int width, int height, float scale, bool sliced = true);
  // Size of the font (`quarters`), shift to the right and width of the outline are in quarters of a pixel.
  const AtlasEntry& GlyphEntry(const Font& font, uint32_t glyph, int quarters, int shift, int outline);
  const AtlasEntry& LargeSpriteEntry(
      const std::string& key, const std::string& name, const Sprite& sprite, int width, int height, float scale);
  static Vector2 TextureCoordinates(const AtlasEntry& entry, Vector2 fraction) {  // fraction: from the entry's top left
    if (entry.ownTexture) return {fraction.x, 1 - fraction.y};
    return (Vector2(entry.x, entry.y) + Vector2(entry.width, entry.height) * fraction) / float(atlasSize);
  }

  // ---- geometry: a picture of the atlas becomes vertices and triangles of the current mesh
  struct Patch {
    const AtlasEntry& entry;
    const DrawContext& context;
    const Affine* toPixels;  // null: the patch is upright, and its box is already in pixels
    bool smoothsEdges;
  };
  void AddVertex(const Patch& patch, Vector2 position, Vector2 fraction, Color color);  // fraction: see TextureCoordinates
  void AddQuad(const Patch& patch, Box box, Tint tint, Box part = {{0, 0}, {1, 1}});    // part: fractions from the bottom left
  void AddNinePieces(const Patch& patch, Box box, Tint tint, bool hollow);
  void AddSector(const Patch& patch, Box box, Tint tint, FillSettings fill);
  void AddGlyph(const RichText::Glyph& glyph, Vector2 origin, Tint tint, float outline, const DrawContext& context);

  void DrawBatch(const Painting::Batch& batch, Vector2 screen);  // screen: size in pixels

  // ---- the atlas
  void GrowAtlas();
  void UnloadOldPictures();
  static constexpr int atlasSize = 4096;                // width and maximum height of the texture, pixels
  static constexpr int preparedHeight = atlasSize / 4;  // height that menus need
  int atlasHeight = 0;                                  // current height
  std::unordered_map<std::string, AtlasEntry> sprites;
  // pictures with textures of their own, by sprite
  std::unordered_map<std::string, std::vector<Owned<DeferredTexture>>> largeSprites;
  std::unordered_map<uint64_t, Ref<Texture>> ownTextures;  // by version of the element's mesh
  std::unordered_map<uint64_t, AtlasEntry> glyphs;
  RectPacker packer{atlasSize, atlasSize};
  int atlasVersion = 1;
  bool isFull = false;  // a picture has found no room
  GlObject atlas;

  ElementMesh* mesh = nullptr;  // between Begin and End
};

}  // namespace engine
