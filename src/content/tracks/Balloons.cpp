// Balloons in the sky of a race day: hot-air balloons in Los Angeles, weather balloons in Siberia.
#include "content/cars/ModelPieces.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/RaceDay.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/effects/Hovering.h"

namespace content {

namespace {
struct BalloonColors {  // of the strips of cloth, in turn
  uint32_t even, odd;
};
constexpr BalloonColors weatherBalloon = {.even = 0xD8342C, .odd = 0xB8C0C8};

class Balloons : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> Make();

 private:
  BalloonColors CombineWithAnother(int color);
};

// base: the lower end of the cloth; radius: m
void BuildBalloon(MeshBuilder& builder, Vector3 base, float radius, const BalloonColors& colors) {
  struct Ring {
    float height, width;  // as fractions of the balloon's radius
  };
  static constexpr Ring outline[] = {
      {0, .18f}, {.35f, .42f}, {.8f, .78f}, {1.25f, .97f}, {1.7f, 1}, {2.1f, .85f}, {2.4f, .52f}, {2.52f, 0}};
  constexpr int strips = 14;
  constexpr float translucency = .6f;  // share of the light
  const auto pointOn = [&](const Ring& ring, int strip) {
    const float angle = fullTurn * float(strip) / strips;
    return base + Vector3(std::sin(angle) * ring.width, ring.height, std::cos(angle) * ring.width) * radius;
  };
  for (size_t i = 0; i + 1 < std::size(outline); ++i) {
    const Ring &lower = outline[i], &upper = outline[i + 1];
    for (int strip = 0; strip < strips; ++strip)
      builder.Quad(pointOn(lower, strip), pointOn(lower, strip + 1), pointOn(upper, strip + 1), pointOn(upper, strip),
          Brush::Translucent(strip % 2 ? colors.odd : colors.even, translucency));
  }

  // The basket hangs on four ropes.
  const Vector3 basket = base - Vector3(0, radius * .55f, 0);
  builder.Box(basket, Vector3(.28f, .2f, .28f) * radius, {0x7C5630});
  for (float x : {-.12f, .12f})
    for (float z : {-.12f, .12f})
      builder.Beam(basket + Vector3(x, .2f, z) * radius, base + Vector3(x, 0, z) * radius, .04f * radius, {0x30343A});
}
}  // namespace

static constexpr int brightColorCount = int(std::size(brightColors));

// Returns a bright colour, given by its index, and one of the six that follow it in the list.
BalloonColors Balloons::CombineWithAnother(int color) {
  const int other = (color + 1 + dice.Pick(6)) % brightColorCount;
  return {.even = brightColors[other], .odd = brightColors[color]};
}

Owned<SceneObject> Balloons::Make() {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  for (float side : {-1.f, 1.f})
    for (int i = 0; i < 2; ++i) {
      const int color = dice.Pick(brightColorCount);
      const BalloonColors colors = IsInSiberia(piece.area) ? weatherBalloon : CombineWithAnother(color);
      const float radius = dice.Between(7, 11);  // m
      // The balloon is above the land on either side of the piece.
      const float x = piece.exit.x / 2 + side * dice.Between(55, 150);
      const float height = dice.Between(38, 90);
      const float z = dice.Between(60, 260);
      BuildBalloon(builder, {x, height, z}, radius, colors);
    }
  const Ref<MeshRenderer> balloons = AddPiece(*root, "shape", std::move(mesh));
  balloons->castsShadow = true;

  constexpr float rise = 150;  // m; balloons rise from behind the land, so that they don't appear suddenly
  balloons->object->Transform()->SetLocalPosition({0, -rise, 0});
  const Ref<Hovering> hovering = balloons->object->Add<Hovering>();
  hovering->rise = rise;
  hovering->hoverHeight = 6;
  hovering->hoverBobSpeed = .45f;
  hovering->hoverWobble = 0;
  return std::move(root);
}

static const ResourceMaker balloons("Track/balloons/*", MakerOf(&Balloons::Make));

}  // namespace content
