#pragma once
#include <functional>
#include <string>
#include <string_view>
#include "engine/interface/Drawing.h"
#include "engine/render/Texture.h"

namespace engine {

// A picture made by code, painted anew for each size in which it is shown.
struct Sprite {
  enum Kind { Icon, Sliced, Free } kind = Icon;  // keeps its shape; keeps its corners; is painted for any shape
  Vector2 size{64, 64};  // units; an icon is painted in these; free: pixels at most, if it doesn't change that way
  float border = 0;      // sliced: how far the corners reach
  float detail = 1;      // below 1: painted smaller and stretched, for what is soft anyway
  std::function<void(Drawing&)> paint;
  bool plain = false;                                                // white: within a text it takes the text's colour
  Owned<Texture> Painted(int width, int height, float scale) const;  // as a texture of its own; scale: pixels to a unit
};

// Names are "family/kind", with a number or a colour where the family takes one: "shape/round12", "icon/gold",
// "car/muscle:D02030". A family is a function that gets the rest of the name; none means there is no such sprite.
class Sprites {
 public:
  using Maker = Sprite (*)(std::string_view kind, float number, Colour colour);
  static void AddFamily(const std::string& family, Maker maker);
  static void AddName(const std::string& name, const std::string& sprite);  // another name for it, as texts use
  static const Sprite* Find(const std::string& name);
};

// Makes a family or another name known, beside the function that paints it:
//   static const SpriteFamily flagFamily("flag", &Flag);
struct SpriteFamily {
  SpriteFamily(const std::string& family, Sprites::Maker maker) { Sprites::AddFamily(family, maker); }
};
struct SpriteAlias {
  SpriteAlias(const std::string& name, const std::string& sprite) { Sprites::AddName(name, sprite); }
};

float Chance(int seed, int n);  // 0 to 1, always the same for the same two numbers

}  // namespace engine
