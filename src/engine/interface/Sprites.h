#pragma once
#include <functional>
#include <string>
#include <string_view>
#include "engine/interface/Drawing.h"
#include "engine/render/Texture.h"

namespace engine {

// A picture that code paints, separately for each size in which it is shown.
struct Sprite {
  enum Kind {
    Icon,    // keeps its aspect ratio
    Sliced,  // keeps its corners, and stretches the rest
    Free     // fills any rectangle
  } kind = Icon;
  Vector2 size{64, 64};  // size of an icon, in units
  float border = 0;      // size of the corners of a sliced sprite, in units
  // The width and height in pixels to paint at most, for pictures that are uniform along an axis; 0: no limit.
  int maxWidth = 0;
  int maxHeight = 0;
  float detail = 1;  // below 1: painted at a lower resolution and stretched, for soft pictures
  std::function<void(Drawing&)> paint;
  bool takesTextColor = false;  // true: painted in white, and drawn in the text's colour within a text

  Owned<Texture> Rasterize(int width, int height, float scale) const;  // paints it into a new texture; scale: pixels per unit
};

// Finds sprites by name. SpriteFamily explains the names.
class Sprites {
 public:
  static const Sprite* Find(const std::string& name);                        // null if there is none
  static void AddAlias(const std::string& name, const std::string& sprite);  // adds another name for a sprite, for use in texts
};

// Registers a function that makes a family of sprites, next to this function:
//   static const SpriteFamily flagFamily("flag", &Flag);
// The name of a sprite is "family/kind", with a number or a colour where the family takes one: "shape/round12", "icon/gold",
// "car/muscle:D02030". For an unknown kind, the function returns a sprite without `paint`.
struct SpriteFamily {
  // kind: only valid during the call, so `paint` must not refer to it. Without a number or colour in the name, these are 0 and
  // transparent.
  using Maker = Sprite (*)(std::string_view kind, float number, Color color);
  // For families whose names are ids, which may end in digits. The maker gets the rest of the name: "rimCustomCHEVROLETz07".
  using MakerById = Sprite (*)(const std::string& id);
  SpriteFamily(const std::string& family, Maker maker);
  SpriteFamily(const std::string& family, MakerById maker);
};

// Registers another name for a sprite.
struct SpriteAlias {
  SpriteAlias(const std::string& name, const std::string& sprite) { Sprites::AddAlias(name, sprite); }
};

}  // namespace engine
