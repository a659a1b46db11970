// Dirt that has splashed on the lens, white to be tinted: "dirt/3". Each number looks different. Lengths are in units of the
// picture, which is 256 units wide, and were chosen for its look.
#include "engine/core/Random.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::lensdirt {
namespace {

// A soft blot that burst as it hit the lens: parts of its rim shot out, with drops beyond them.
class Blot {
 public:
  explicit Blot(int seed) : seed(seed) {}

  void Paint(Drawing& d) const {
    PaintLayer(d, {.scale = 1, .blur = 3});
    PaintLayer(d, {.scale = .4f, .blur = 9});  // a second layer, since the dirt is thicker inside
    for (int i = 0; i < corners; ++i)
      if (CanBurst(i) && RimRadius(i) >= burstRadius) PaintDrop(d, i);
  }

 private:
  static constexpr int corners = 26;
  static constexpr float size = 30;            // usual radius of the blot
  static constexpr float burstRadius = 1.15f;  // relative to `size`; where the rim reaches further, a separate drop lies outside it
  static constexpr Vector2 center{128, 128};

  // Each corner has a random number for each of these properties. The values are the indices of the first corner's numbers.
  enum Property { Burst = 0, Unevenness = 50, DropSize = 100, DropDistance = 130 };
  float Random(Property property, int corner) const { return HashedRandom(seed, property + corner); }

  static Vector2 DirectionOf(int corner) {  // from the centre
    const float angle = float(corner) / corners * 2 * Pi;
    return {std::cos(angle), std::sin(angle)};
  }

  // Only every other corner can burst, so that the parts that shoot out are narrow.
  static bool CanBurst(int corner) { return corner % 2 == 0; }

  // Returns the distance of the rim from the centre, relative to `size`.
  float RimRadius(int i) const {
    const int corner = i % corners;  // the last corner is followed by the first one
    const float burst = CanBurst(corner) ? Random(Burst, corner) : 0;
    return .82f + .2f * Random(Unevenness, corner) + .9f * burst * burst * burst;  // the cube makes long bursts rare
  }

  Vector2 Corner(int i, float scale) const {
    const float radius = Lerp(.8f, RimRadius(i), scale);  // the smaller layer is rounder
    const float layerSize = .45f + .55f * scale;
    return center + DirectionOf(i) * (size * radius * layerSize);
  }

  struct Layer {
    float scale;  // 1 for the whole blot
    float blur;
  };
  // Paints a round shape with a smooth outline: its curves meet midway between the corners, which are their control points.
  void PaintLayer(Drawing& d, const Layer& layer) const {
    const auto corner = [&](int i) { return Corner(i, layer.scale); };
    const auto midpoint = [&](int i) { return (corner(i) + corner(i + 1)) / 2.f; };
    Path outline;
    outline.Move(midpoint(0).x, midpoint(0).y);
    for (int i = 1; i <= corners; ++i) outline.Curve(corner(i).x, corner(i).y, midpoint(i).x, midpoint(i).y);
    d.Fill(outline, Color(1, 1, 1, .5f), layer.blur);
  }

  void PaintDrop(Drawing& d, int i) const {
    const float radius = Lerp(2.f, 5.5f, Random(DropSize, i));
    const float distance = size * (RimRadius(i) + .25f + .9f * Random(DropDistance, i));
    const Vector2 position = center + DirectionOf(i) * distance;
    d.Fill(Path::Circle(position.x, position.y, radius), Color(1, 1, 1, .6f), radius * .7f);
  }

  const int seed;
};

Sprite Dirt(std::string_view /*kind*/, float number, Color /*color*/) {
  return {.size = {256, 256}, .detail = .5f, .paint = [blot = Blot(int(number) + 1)](Drawing& d) { blot.Paint(d); }};
}

const SpriteFamily dirtFamily("dirt", &Dirt);

}  // namespace
}  // namespace content::lensdirt
