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
  // Icon: its size in units. Sliced: not used.
  // Free: the number of pixels to paint along each axis, for pictures that are uniform along it; 0: as many as are shown.
  Vector2 size{64, 64};
  float border = 0;  // Sliced: size of the corners, in units
  float detail = 1;  // below 1: painted at a lower resolution and stretched, for soft pictures
  std::function<void(Drawing&)> paint;
  bool takesTextColor = false;  // true: painted in white, and drawn in the text's colour within a text

  Owned<Texture> Rasterize(int width, int height, float scale) const;  // paints it into a new texture; scale: pixels per unit
};

// Names are "family/kind", with a number or a colour where the family takes one: "shape/round12", "icon/gold", "car/muscle:D02030".
// A family is a function that gets the rest of the name; for an unknown kind, it returns a sprite without `paint`.
class Sprites {
 public:
  // kind: only valid during the call, so `paint` must not refer to it. Without a number or colour in the name, these are 0 and
  // transparent.
  using Maker = Sprite (*)(std::string_view kind, float number, Color color);
  // For families whose names are ids, which may end in digits. The maker gets the rest of the name: "rimCustomCHEVROLETz07".
  using MakerById = Sprite (*)(const std::string& id);
  static void AddFamily(const std::string& family, Maker maker);
  static void AddFamily(const std::string& family, MakerById maker);
  static void AddAlias(const std::string& name, const std::string& sprite);  // adds another name for a sprite, for use in texts
  static const Sprite* Find(const std::string& name);                        // null if there is none
};

// Registers a family or an alias, next to the function that paints it:
//   static const SpriteFamily flagFamily("flag", &Flag);
struct SpriteFamily {
  SpriteFamily(const std::string& family, Sprites::Maker maker) { Sprites::AddFamily(family, maker); }
  SpriteFamily(const std::string& family, Sprites::MakerById maker) { Sprites::AddFamily(family, maker); }
};
struct SpriteAlias {
  SpriteAlias(const std::string& name, const std::string& sprite) { Sprites::AddAlias(name, sprite); }
};

}  // namespace engine
