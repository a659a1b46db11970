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

// How much of a picture shows. Quarters: where a round one begins, clockwise from the top.
struct Filling {
  enum { Whole, Across, Up, Round } way = Whole;
  float amount = 1;
  bool backwards = false;
  int quarters = 0;
};

// What a soft mask lets through: its picture, found from a pixel of the screen.
struct Stencil {
  Affine toTexture;
  Vector4 area{0};  // of the texture; no width: no mask
  bool operator==(const Stencil&) const = default;
};

// How a row of elements is drawn; neighbours that agree in it go in one call.
struct Ink {
  Ref<Texture> texture;    // none: the painter's own, with all pictures and characters
  Ref<Material> material;  // none: plain
  Stencil stencil;
  bool operator==(const Ink&) const = default;
};

// A finished picture of many elements. It can be shown again and again. Made anew, it copies and sends to the card only what
// is no longer the same.
class Painting {
 public:
  void Begin() {  // what wasn't shown last may be overwritten
    parts.resize(part);
    part = corner = index = 0;
    rows.clear();
  }
  void Add(const Pieces& element, const Ink& ink);
  int Triangles() const { return int(index / 3); }
  bool IsOnCard() const { return vertices || rows.empty(); }
  // Where it no longer looks as it did when it was last shown, by its elements, textures or materials: see Overlay.
  std::vector<Vector4> Changed() const;
  void Remember() { seen = Looks(); }  // it is shown now

 private:
  friend class Painter;
  struct Row {
    Ink ink;  // of the order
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
  struct Span {  // what the card doesn't know yet
    size_t begin = SIZE_MAX, end = 0;
    void Add(size_t from, size_t to) {
      begin = std::min(begin, from);
      end = std::max(end, to);
    }
  };
  std::vector<Look> Looks() const;  // of each element, as it is now
  void Upload();
  std::vector<Corner> corners;  // both may be longer than what is shown now
  std::vector<uint32_t> order;
  std::vector<Row> rows;
  std::vector<Part> parts;                 // where each element stands
  std::vector<Box> covers;                 // of each
  std::vector<Look> seen;                  // likewise, when it was last shown
  size_t part = 0, corner = 0, index = 0;  // where the next one goes
  Span newCorners, newOrder;
  CardName vertices, buffers[2];
  size_t room[2] = {0, 0};  // on the card
};

// Makes the pieces of elements, and shows them. All pictures and characters live in one texture, each made once at just
// the size in which it is shown, and masks travel with the corners: most screens are one call.
class Painter {
 public:
  static Painter& Get();  // the one; the OpenGL context must be current

  void Begin(Pieces& into) {
    owners.erase(into.edition);
    pieces = &into;
    into.Clear();
  }
  void End(Box element, const Place& place);  // after its last piece
  void Picture(
      const std::string& sprite, Box box, Colour top, Colour bottom, const Place& place, Filling filling = {}, bool hollow = false);
  struct TextInk {
    Colour top, bottom, outline;  // width in units
    float outlineWidth = 0;
    int visible = 1 << 30;
  };
  void Text(const RichText& text, Vector2 topLeft, const TextInk& ink, const Place& place);
  // part of a texture of its own; shares from the low left
  void Whole(Box box, Vector2 from, Vector2 to, Colour colour, const Place& place);
  void Line(const std::vector<Vector2>& points, float thickness, Colour colour, const Place& place, bool closed = false);
  Stencil Mask(const std::string& sprite, Box box, const Place& place);

  void Prepare();  // room for a screen full of pictures
  void Show(Painting& painting, int width, int height);

  Ref<Texture> TextureOf(const Pieces& element) const;  // a large picture stands apart; none: all others stand in the painter's own

  // Room ran out: whatever was made before this number changed must be made again.
  int Edition() const { return edition; }
  bool IsFull() const { return full; }
  void MakeRoom();
  void Tidy();  // begins anew when much has gathered

 private:
  struct Patch {
    int x = 0, y = 0, width = 0, height = 0, left = 0, top = 0, border = 0;
    Ref<Texture> apart;  // a texture that holds nothing else
  };
  Painter();
  Patch Store(int width, int height, const std::vector<uint32_t>& pixels);
  const Patch& SpritePatch(const std::string& name, const Sprite& sprite, int width, int height, float scale, bool sliced = true);
  const Patch& GlyphPatch(const Font& font, uint32_t glyph, int quarters, int shift, int outline);
  const Patch& PatchApart(
      const std::string& key, const std::string& name, const Sprite& sprite, int width, int height, float scale);
  static Vector2 InTexture(const Patch& patch, Vector2 share) {  // from its top left
    if (patch.apart) return {share.x, 1 - share.y};
    return (Vector2(patch.x, patch.y) + Vector2(patch.width, patch.height) * share) / float(side);
  }
  void Piece(Vector2 a, Vector2 b, const Patch& patch, Vector2 from, Vector2 to, Colour low, Colour high, const Place& place,
      const Affine* turn, bool glyph = false);
  void Round(Box box, const Patch& patch, Colour top, Colour bottom, const Place& place, Filling filling, const Affine* turn);
  void Glyph(const RichText::Glyph& glyph, Vector2 origin, Colour top, Colour bottom, float outline, const Place& place);

  void Grow();
  void LetGoOfOldPictures();
  static constexpr int side = 4096;              // of the texture, pixels: its width, and its height at most
  static constexpr int preparedRows = side / 4;  // what menus need
  int rows = 0;                                  // its height now
  std::unordered_map<std::string, Patch> sprites;
  std::unordered_map<std::string, std::vector<Owned<LaterTexture>>> large;  // pictures that stand apart, by sprite
  std::unordered_map<uint64_t, Ref<Texture>> owners;                        // by edition of an element's pieces
  std::unordered_map<uint64_t, Patch> glyphs;
  Packing packing{side, side};
  int edition = 1;
  bool full = false;
  Pieces* pieces = nullptr;
  CardName texture;
};

}  // namespace engine
