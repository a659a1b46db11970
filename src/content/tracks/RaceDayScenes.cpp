// The scenes of a race day, except for its crowds. Each is a resource of its own, which is made when the player gets near.
#include "content/cars/ModelPieces.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/RaceDay.h"
#include "content/tracks/RoadsideRoom.h"
#include "content/tracks/props/CommonProps.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/effects/Hovering.h"

namespace content {

namespace {
// Makes one of the scenes, such as flags or balloons, on a track piece.
class Scene : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> MakeFlags();
  Owned<SceneObject> MakeArch();
  Owned<SceneObject> MakeBalloons();
  Owned<SceneObject> MakeCheckpoint();

 private:
  void SetOrigin(float z, float d, float h = 0) { builder.SetOrigin(piece.PositionAt(z, d, h), piece.Yaw(z)); }
  void AddFlag(float side, uint32_t color);
  void AddBalloon(Vector3 base, float radius, uint32_t color, uint32_t otherColor);
  Owned<SceneObject> Finish() {
    AddPiece(*root, "shape", std::move(mesh))->castsShadow = true;
    return std::move(root);
  }

  // z of an arch or a checkpoint. At a start, this is just ahead of the first row of cars, which TrackNodes.cpp puts at 90 m.
  static constexpr float gateZ = 104;
  const RoadsideRoom& room = RoadsideRoomOf(piece.area);
  Owned<Mesh> mesh{new Mesh};
  MeshBuilder builder{*mesh};
};
}  // namespace

// ---- flags, arches and balloons

// Adds a tall flag in the shape of a feather. side: where its cloth is, -1 left or 1 right of the pole
void Scene::AddFlag(float side, uint32_t color) {
  struct Outline {
    float width, height;  // m
  };
  static constexpr Outline feather[] = {{.55f, 1.3f}, {.72f, 1.8f}, {.74f, 3}, {.66f, 3.8f}, {.46f, 4.4f}, {0, 4.8f}};
  constexpr size_t bandIndex = 2;      // the widest part has a pale band
  constexpr float translucency = .8f;  // share of the light
  const Brush cloth = Brush::Translucent(Shade(color, .8f), translucency), band = Brush::Translucent(0xE8E4DC, translucency);
  const size_t firstVertex = mesh->vertices.size();
  builder.Column({0, 0, 0}, .05f, .03f, 4.8f, 5, {0xE8ECF0});
  for (size_t i = 0; i + 1 < std::size(feather); ++i) {
    const Outline &low = feather[i], &high = feather[i + 1];
    const Vector3 a(0, low.height, 0), b(0, high.height, 0), c(side * high.width, high.height, 0),
        d(side * low.width, low.height, 0);
    const Brush& brush = i == bandIndex ? band : cloth;
    builder.Sheet(a, b, c, d, brush);
  }
  ThinNearCamera(builder, firstVertex);
}

Owned<SceneObject> Scene::MakeFlags() {
  constexpr float margin = 30, spacing = 11;  // m: at both ends, and between pairs of flags
  uint32_t colors[] = {0xD8342C, 0xF2B705};   // colours of the flags in Siberia, as in a slalom
  if (!IsInSiberia(piece.area))
    for (uint32_t& color : colors) color = dice.OneOf(brightColors);
  int number = 0;
  for (float z = margin; z < piece.length - margin; z += spacing) {
    for (float side : {-1.f, 1.f}) {
      SetOrigin(z, side * room.edge, room.edgeHeight - .2f);
      AddFlag(side, colors[number % 2]);
    }
    ++number;
  }
  return Finish();
}

// Makes a banner over the road, on two masts. The masts aren't solid, so they stand out of reach of cars.
Owned<SceneObject> Scene::MakeArch() {
  constexpr float height = 7.4f;  // m
  const AreaStyle& style = StyleOf(piece.area);
  const auto mastDistance = [&](float side) {
    constexpr float minDistance = 9.8f, behindWall = .4f;  // m
    const float wall = style.closed ? 0 : style.WallDistance(side);
    return std::max({room.edge, minDistance, wall}) + behindWall;
  };
  const float left = -mastDistance(-1), right = mastDistance(1), width = right - left;
  const Brush steel{0x30363F}, banner{dice.OneOf(brightColors)}, white{0xF4F4F0}, black{0x14171C}, light{0xFFF2C8, Surface::Glow};
  SetOrigin(gateZ, 0);
  for (float x : {left, right}) {  // lattices
    for (float dx : {-.3f, .3f})
      for (float dz : {-.3f, .3f}) builder.Beam({x + dx, -1, dz}, {x + dx, height + 1.6f, dz}, .11f, steel);
    for (float h = 0; h < height; h += 1.2f) builder.Beam({x - .3f, h, -.3f}, {x + .3f, h + 1.2f, -.3f}, .07f, steel);
  }
  builder.Box({(left + right) / 2, height, 0}, {width, 1.5f, .3f}, banner);
  constexpr float cell = .5f;  // m
  // One checkered row below the banner, and one above it, which is shifted by a square.
  for (const bool isAbove : {false, true})
    for (int i = 0; float(i) * cell < width - cell; ++i) {
      const Vector3 base(left + (float(i) + .5f) * cell, isAbove ? height + 1.5f : height - cell, 0);
      builder.Box(base, {cell, cell, .34f}, (i + int(isAbove)) % 2 ? white : black);
    }
  for (float x = left + 2; x < right - 1; x += 2.6f) builder.Box({x, height + .45f, -.2f}, {.7f, .5f, .12f}, light);
  return Finish();
}

void Scene::AddBalloon(Vector3 base, float radius, uint32_t color, uint32_t otherColor) {
  struct Ring {
    float height, width;  // as fractions of the balloon's radius
  };
  static constexpr Ring outline[] = {
      {0, .18f}, {.35f, .42f}, {.8f, .78f}, {1.25f, .97f}, {1.7f, 1}, {2.1f, .85f}, {2.4f, .52f}, {2.52f, 0}};
  constexpr int gores = 14;  // strips of cloth
  const auto gorePoint = [&](const Ring& ring, int i) {
    const float angle = 2 * Pi * float(i) / gores;
    return base + Vector3(std::sin(angle) * ring.width, ring.height, std::cos(angle) * ring.width) * radius;
  };
  builder.SetOrigin(Vector3(0));
  for (size_t i = 0; i + 1 < std::size(outline); ++i) {
    const Ring &lower = outline[i], &upper = outline[i + 1];
    for (int gore = 0; gore < gores; ++gore)
      builder.Quad(gorePoint(lower, gore), gorePoint(lower, gore + 1), gorePoint(upper, gore + 1), gorePoint(upper, gore),
          Brush::Translucent(gore % 2 ? color : otherColor, .6f));
  }
  const Vector3 basket = base - Vector3(0, radius * .55f, 0);
  builder.Box(basket, Vector3(.28f, .2f, .28f) * radius, {0x7C5630});
  for (float x : {-.12f, .12f})
    for (float z : {-.12f, .12f})
      builder.Beam(basket + Vector3(x, .2f, z) * radius, base + Vector3(x, 0, z) * radius, .04f * radius, {0x30343A});
}

Owned<SceneObject> Scene::MakeBalloons() {
  constexpr int colorCount = int(std::size(brightColors));
  const bool isMilitary = IsInSiberia(piece.area);  // weather balloons
  for (float side : {-1.f, 1.f})
    for (int i = 0; i < 2; ++i) {
      const int colorIndex = dice.Pick(colorCount);
      uint32_t color = 0xB8C0C8, otherColor = 0xD8342C;
      if (!isMilitary) {
        color = brightColors[colorIndex];
        const int shift = 1 + dice.Pick(colorCount - 2);  // never a multiple of colorCount, so the second colour differs
        otherColor = brightColors[(colorIndex + shift) % colorCount];
      }
      const float radius = dice.Between(7, 11);
      // The balloon is above the land on either side of the piece.
      const float x = piece.exit.x / 2 + side * dice.Between(55, 150), height = dice.Between(38, 90), z = dice.Between(60, 260);
      AddBalloon({x, height, z}, radius, color, otherColor);
    }
  Owned<SceneObject> scene = Finish();
  constexpr float rise = 150;  // m; balloons rise from behind the land, so that they don't appear suddenly
  const Ref<SceneObject> shape = scene->Child("shape");
  shape->Transform()->SetLocalPosition({0, -rise, 0});
  const Ref<Hovering> air = shape->Add<Hovering>();
  air->rise = rise;
  air->hoverHeight = 6;
  air->hoverBobSpeed = .45f;
  air->hoverWobble = 0;
  return scene;
}

// ---- the army

// Makes a guard's post on each side of the road, with its barrier raised.
Owned<SceneObject> Scene::MakeCheckpoint() {
  const Brush olive{0x5A6248}, dark{0x3C4434}, window{0xFFE0A0, Surface::Glow};  // hut
  const Brush red{0xD8342C}, white{0xF2F4F6};                                    // barrier
  const Brush steel{0x4A525C}, lamp{0xF4F8FF, Surface::Glow}, sandbag{0x9A8C6C};
  for (float side : {-1.f, 1.f}) {
    SetOrigin(gateZ, side * (room.edge + .6f), room.edgeHeight - .3f);
    // The hut, its roof and its windows.
    builder.Box({0, 0, 0}, {1.9f, 2.5f, 2}, olive);
    builder.Box({0, 2.5f, 0}, {2.3f, .2f, 2.4f}, dark);
    builder.Box({0, 1.2f, 0}, {1.94f, .7f, 1.5f}, window);

    // The raised barrier, which leans towards the road.
    constexpr float stripeWidth = .16f, stripeHeight = .8f;  // m
    for (int i = 0; i < 7; ++i) {
      const Vector3 base(-side * (1.2f + stripeWidth * float(i)), 1 + stripeHeight * float(i), 1.5f);
      builder.Beam(base, base + Vector3(-side * stripeWidth, stripeHeight, 0), .14f, i % 2 ? white : red);
    }

    // A mast with three floodlights.
    constexpr float mastZ = -2.4f;
    const float boardX = side * .3f;
    builder.Column({side * .5f, 0, mastZ}, .12f, .1f, 8.2f, 6, steel);
    builder.Box({boardX, 8, mastZ}, {1.5f, .6f, .3f}, steel);
    for (float x : {-.45f, 0.f, .45f}) builder.Box({boardX + x, 8.08f, -2.58f}, {.36f, .44f, .08f}, lamp);

    // Sandbags in two layers.
    constexpr float bagHeight = .42f, bagSpacing = .62f;  // m
    for (int i = 0; i < 5; ++i)
      builder.Box({0, bagHeight * float(i % 2), -4.4f - bagSpacing * float(i / 2)}, {1.3f, bagHeight, .6f}, sandbag);
  }
  return Finish();
}

static const ResourceMaker flags("Track/flags/*", MakerOf(&Scene::MakeFlags)), arches("Track/arch/*", MakerOf(&Scene::MakeArch)),
    balloons("Track/balloons/*", MakerOf(&Scene::MakeBalloons)), checkpoints("Track/checkpoint/*", MakerOf(&Scene::MakeCheckpoint));

}  // namespace content
