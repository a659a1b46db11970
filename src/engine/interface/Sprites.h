#pragma once
#include <functional>
#include <string>
#include <string_view>
#include "engine/interface/Drawing.h"
#include "engine/render/Texture.h"

namespace engine {

// A picture that code paints, separately for each size in which it is shown.
struct Sprite {
  // an icon keeps its aspect ratio, a sliced sprite keeps its corners, and a free one is painted for any size
  enum Kind { Icon, Sliced, Free } kind = Icon;
  // Icon: in units. Free: number of pixels that suffice along an axis on which it doesn't vary; 0: painted in full size
  Vector2 size{64, 64};
  float border = 0;  // sliced: size of the corners
  float detail = 1;  // below 1: painted at a lower resolution and stretched, for soft pictures
  std::function<void(Drawing&)> paint;
  bool plain = false;                                                  // white, so that it takes the text's colour within a text
  Owned<Texture> Rasterise(int width, int height, float scale) const;  // as a texture of its own; scale: pixels per unit
};

// Names are "family/kind", with a number or a colour where the family takes one: "shape/round12", "icon/gold", "car/muscle:D02030".
// A family is a function that gets the rest of the name; for an unknown one it returns an empty sprite.
class Sprites {
 public:
  using Maker = Sprite (*)(std::string_view kind, float number, Color color);
  using MakerById = Sprite (*)(const std::string& id);  // for ids, whose digits aren't a number: "rim/rimCustomCHEVROLETz07"
  static void AddFamily(const std::string& family, Maker maker);
  static void AddFamily(const std::string& family, MakerById maker);
  static void AddAlias(const std::string& name, const std::string& sprite);  // for the names that texts use
  static const Sprite* Find(const std::string& name);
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

float HashedRandom(int seed, int n);  // pseudo-random from 0 to 1, always the same for the same arguments

}  // namespace engine
