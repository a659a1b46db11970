#pragma once
#include <string>
#include <unordered_map>
#include <vector>
#include "engine/core/Colour.h"
#include "engine/interface/Packing.h"
#include "engine/interface/Pieces.h"
#include "engine/render/Card.h"
#include "engine/render/Material.h"
#include "engine/text/RichText.h"

namespace engine {

class LaterTexture;
struct Sprite;

// Visible part of a picture. quarters: start of a radial fill in quarter turns, clockwise from the top.
struct Filling {
  enum { Whole, Across, Up, Round } way = Whole;
  float amount = 1;
  bool backwards = false;
  int quarters = 0;
};

// A soft mask: maps screen pixels to its picture in the texture.
struct Stencil {
  Affine toTexture;
  Vector4 area{0};  // in the texture; no width: no mask
  bool operator==(const Stencil&) const = default;
};

// How elements are drawn; successive ones with equal values share a draw call.
struct Ink {
  Ref<Texture> texture;    // null: the painter's own texture, with all pictures and characters
  Ref<Material> material;  // null: the default shader
  Stencil stencil;
  bool operator==(const Ink&) const = default;
};

// The drawn form of many elements, which can be shown repeatedly. When it is rebuilt, only changed
// elements are copied and uploaded.
class Painting {
 public:
  void Begin() {  // drops the elements that the last painting no longer had
    parts.resize(part);
    part = corner = index = 0;
    rows.clear();
  }
  void Add(const Pieces& element, const Ink& ink);
  int Triangles() const { return int(index / 3); }
  bool IsOnCard() const { return vertices || rows.empty(); }
  // Areas that look different from when the painting was last shown, because of elements, textures or materials: see Overlay.
  std::vector<Vector4> Changed() const;
  void Remember() { seen = Looks(); }  // to be called when it is shown

 private:
  friend class Painter;
  struct Row {
    Ink ink;
    // range of `order`
    size_t begin, end;
    bool isPlain = true;
  };
  struct Part {
    uint64_t edition;
    size_t corner, index;
    bool operator==(const Part&) const = default;
  };
  struct Look {
    uint64_t number;
    Box covers;
  };
  struct Span {  // range that has to be uploaded
    size_t begin = SIZE_MAX, end = 0;
    void Add(size_t from, size_t to) {
      begin = std::min(begin, from);
      end = std::max(end, to);
    }
  };
  std::vector<Look> Looks() const;  // current look of each element
  void Upload();
  std::vector<Corner> corners;  // `corners` and `order` may be longer than the part in use
  std::vector<uint32_t> order;
  std::vector<Row> rows;
  std::vector<Part> parts;                 // position of each element
  std::vector<Box> covers;                 // bounds of each element
  std::vector<Look> seen;                  // look of each element when it was last shown
  size_t part = 0, corner = 0, index = 0;  // position of the next element
  Span newCorners, newOrder;
  CardName vertices, buffers[2];
  size_t room[2] = {0, 0};  // sizes of the buffers on the card
};

// Builds and draws the pieces of interface elements. All pictures and characters are in one texture, each painted once in the exact
// size in which it is shown, and each vertex has its clipping rectangle: most screens need a single draw call.
class Painter {
 public:
  static Painter& Get();  // the only instance; the OpenGL context must be current

  void Begin(Pieces& into) {
    owners.erase(into.edition);
    pieces = &into;
    into.Clear();
  }
  void End(Box element, const Place& place);  // to be called after the last piece
  void Picture(
      const std::string& sprite, Box box, Colour top, Colour bottom, const Place& place, Filling filling = {}, bool hollow = false);
  struct TextInk {
    Colour top, bottom, outline;
    // in units
    float outlineWidth = 0;
    int visible = 1 << 30;
  };
  void Text(const RichText& text, Vector2 topLeft, const TextInk& ink, const Place& place);
  // draws part of the element's own texture; `from`, `to`: shares from the bottom left
  void Whole(Box box, Vector2 from, Vector2 to, Colour colour, const Place& place);
  void Line(const std::vector<Vector2>& points, float thickness, Colour colour, const Place& place, bool closed = false);
  Stencil Mask(const std::string& sprite, Box box, const Place& place);

  void Prepare();  // allocates room for a screen full of pictures
  void Show(Painting& painting, int width, int height);

  Ref<Texture> TextureOf(const Pieces& element) const;  // of a large picture; null: the painter's own texture

  // Changes when the texture has run out of room; pieces of an older edition have to be rebuilt.
  int Edition() const { return edition; }
  bool IsFull() const { return full; }
  void MakeRoom();
  void Tidy();  // clears the texture if it is nearly full

 private:
  struct Patch {
    int x = 0, y = 0, width = 0, height = 0, left = 0, top = 0, border = 0;
    Ref<Texture> apart;  // a texture for this picture only
  };
  Painter();
  Patch Store(int width, int height, const std::vector<uint32_t>& pixels);
  const Patch& SpritePatch(const std::string& name, const Sprite& sprite, int width, int height, float scale, bool sliced = true);
  const Patch& GlyphPatch(const Font& font, uint32_t glyph, int quarters, int shift, int outline);
  const Patch& PatchApart(
      const std::string& key, const std::string& name, const Sprite& sprite, int width, int height, float scale);
  static Vector2 InTexture(const Patch& patch, Vector2 share) {  // share: from the patch's top left
    if (patch.apart) return {share.x, 1 - share.y};
    return (Vector2(patch.x, patch.y) + Vector2(patch.width, patch.height) * share) / float(side);
  }
  void Piece(Vector2 a, Vector2 b, const Patch& patch, Vector2 from, Vector2 to, Colour low, Colour high, const Place& place,
      const Affine* turn, bool glyph = false);
  void Round(Box box, const Patch& patch, Colour top, Colour bottom, const Place& place, Filling filling, const Affine* turn);
  void Glyph(const RichText::Glyph& glyph, Vector2 origin, Colour top, Colour bottom, float outline, const Place& place);

  void Grow();
  void UnloadOldPictures();
  static constexpr int side = 4096;              // width and maximum height of the texture, pixels
  static constexpr int preparedRows = side / 4;  // height that menus need
  int rows = 0;                                  // current height
  std::unordered_map<std::string, Patch> sprites;
  std::unordered_map<std::string, std::vector<Owned<LaterTexture>>> large;  // pictures with textures of their own, by sprite
  std::unordered_map<uint64_t, Ref<Texture>> owners;                        // by edition of the element's pieces
  std::unordered_map<uint64_t, Patch> glyphs;
  Packing packing{side, side};
  int edition = 1;
  bool full = false;
  Pieces* pieces = nullptr;
  CardName texture;
};

}  // namespace engine
