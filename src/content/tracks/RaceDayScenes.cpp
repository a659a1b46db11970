// Flags, arches and checkpoints of a race day. Each is a resource of its own, which is made when the player gets near.
#include "content/cars/ModelPieces.h"
#include "content/tracks/AreaStyle.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/RaceDay.h"
#include "content/tracks/RoadsideRoom.h"
#include "content/tracks/props/Thinning.h"
#include "engine/storage/ResourceMaker.h"

namespace content {

namespace {
class Scene : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> MakeFlags();
  Owned<SceneObject> MakeArch();        // a banner over the road, on two masts
  Owned<SceneObject> MakeCheckpoint();  // a guard's post on each side of the road, with its barrier raised

 private:
  void SetOrigin(float z, float d, float h = 0) { builder.SetOrigin(piece.PositionAt(z, d, h), piece.Yaw(z)); }
  float MastDistance(float side) const;  // m from the road's middle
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

// The functions Build… add a model at the builder's origin. Lengths are in m: x to the right, y up, z along the road. side: of the
// road, -1 left or 1 right

// ---- flags

// Builds a tall flag in the shape of a feather, with the cloth on the outer side of the pole.
static void BuildFlag(MeshBuilder& builder, float side, uint32_t color) {
  struct Outline {
    float width, height;
  };
  static constexpr Outline feather[] = {{.55f, 1.3f}, {.72f, 1.8f}, {.74f, 3}, {.66f, 3.8f}, {.46f, 4.4f}, {0, 4.8f}};
  constexpr size_t paleBand = 2;       // index of the widest part
  constexpr float translucency = .8f;  // share of the light
  const Brush cloth = Brush::Translucent(Shade(color, .8f), translucency), pale = Brush::Translucent(0xE8E4DC, translucency);
  const size_t firstVertex = builder.Target().vertices.size();
  builder.Column({0, 0, 0}, .05f, .03f, 4.8f, 5, {0xE8ECF0});
  for (size_t i = 0; i + 1 < std::size(feather); ++i) {
    const Outline &low = feather[i], &high = feather[i + 1];
    const Vector3 lowAtPole(0, low.height, 0), lowAtRim(side * low.width, low.height, 0);
    const Vector3 highAtPole(0, high.height, 0), highAtRim(side * high.width, high.height, 0);
    builder.Sheet(lowAtPole, highAtPole, highAtRim, lowAtRim, i == paleBand ? pale : cloth);
  }
  ThinNearCamera(builder, firstVertex);
}

Owned<SceneObject> Scene::MakeFlags() {
  constexpr float margin = 30;               // m without flags at both ends of the piece
  constexpr float spacing = 11;              // m between pairs of flags
  constexpr float buried = .2f;              // m of the pole below the ground
  uint32_t colors[] = {0xD8342C, 0xF2B705};  // of the flags in Siberia, which look like those of a slalom
  if (!IsInSiberia(piece.area))
    for (uint32_t& color : colors) color = dice.OneOf(brightColors);

  int pair = 0;
  for (float z = margin; z < piece.length - margin; z += spacing) {
    for (float side : {-1.f, 1.f}) {
      SetOrigin(z, side * room.poleDistance, room.groundHeight - buried);
      BuildFlag(builder, side, colors[pair % 2]);
    }
    ++pair;
  }
  return Finish();
}

// ---- arches

static constexpr float bannerBottom = 7.4f, bannerHeight = 1.5f, squareSize = .5f;  // m

// Builds a lattice mast of four upright beams, with diagonal beams on the side that approaching drivers see.
static void BuildMast(MeshBuilder& builder, float x) {
  constexpr float halfWidth = .3f, strutHeight = 1.2f;
  constexpr float top = bannerBottom + 1.6f;  // just above the banner
  const Brush steel{0x30363F};
  for (float dx : {-halfWidth, halfWidth})
    for (float dz : {-halfWidth, halfWidth}) builder.Beam({x + dx, -1, dz}, {x + dx, top, dz}, .11f, steel);
  for (float y = 0; y < bannerBottom; y += strutHeight)
    builder.Beam({x - halfWidth, y, -halfWidth}, {x + halfWidth, y + strutHeight, -halfWidth}, .07f, steel);
}

// Builds a row of squares in two colours, like a finish line.
static void BuildCheckeredRow(MeshBuilder& builder, float left, float right, float y, const Brush& even, const Brush& odd) {
  for (int i = 0; float(i) * squareSize < right - left - squareSize; ++i)
    builder.Box({left + (float(i) + .5f) * squareSize, y, 0}, {squareSize, squareSize, .34f}, i % 2 ? odd : even);
}

// The masts aren't solid, so they stand where cars can't get.
float Scene::MastDistance(float side) const {
  constexpr float minDistance = 9.8f, behindWall = .4f;  // m
  const AreaStyle& style = StyleOf(piece.area);
  const float wall = style.closed ? 0 : style.WallDistance(side);
  return std::max({room.poleDistance, minDistance, wall}) + behindWall;
}

Owned<SceneObject> Scene::MakeArch() {
  const float left = -MastDistance(-1), right = MastDistance(1);
  const Brush cloth{dice.OneOf(brightColors)}, white{0xF4F4F0}, black{0x14171C}, light{0xFFF2C8, Surface::Glow};
  SetOrigin(gateZ, 0);
  BuildMast(builder, left);
  BuildMast(builder, right);
  builder.Box({(left + right) / 2, bannerBottom, 0}, {right - left, bannerHeight, .3f}, cloth);
  BuildCheckeredRow(builder, left, right, bannerBottom - squareSize, black, white);
  BuildCheckeredRow(builder, left, right, bannerBottom + bannerHeight, white, black);
  for (float x = left + 2; x < right - 1; x += 2.6f) builder.Box({x, bannerBottom + .45f, -.2f}, {.7f, .5f, .12f}, light);
  return Finish();
}

// ---- checkpoints

static void BuildHut(MeshBuilder& builder) {
  const Brush olive{0x5A6248}, dark{0x3C4434}, window{0xFFE0A0, Surface::Glow};
  builder.Box({0, 0, 0}, {1.9f, 2.5f, 2}, olive);
  builder.Box({0, 2.5f, 0}, {2.3f, .2f, 2.4f}, dark);     // roof
  builder.Box({0, 1.2f, 0}, {1.94f, .7f, 1.5f}, window);  // sticks out of both walls, as two windows
}

// Builds a raised barrier, which leans towards the road.
static void BuildRaisedBarrier(MeshBuilder& builder, float side) {
  constexpr float stripeWidth = .16f, stripeHeight = .8f;
  const Brush red{0xD8342C}, white{0xF2F4F6};
  for (int i = 0; i < 7; ++i) {
    const Vector3 base(-side * (1.2f + stripeWidth * float(i)), 1 + stripeHeight * float(i), 1.5f);
    builder.Beam(base, base + Vector3(-side * stripeWidth, stripeHeight, 0), .14f, i % 2 ? white : red);
  }
}

// Builds a mast with three lamps, which shine at approaching cars.
static void BuildFloodlights(MeshBuilder& builder, float side) {
  constexpr float z = -2.4f, lampZ = -2.58f;  // the lamps are on the front of the board
  const Brush steel{0x4A525C}, lamp{0xF4F8FF, Surface::Glow};
  const float boardX = side * .3f;
  builder.Column({side * .5f, 0, z}, .12f, .1f, 8.2f, 6, steel);
  builder.Box({boardX, 8, z}, {1.5f, .6f, .3f}, steel);
  for (float x : {-.45f, 0.f, .45f}) builder.Box({boardX + x, 8.08f, lampZ}, {.36f, .44f, .08f}, lamp);
}

// Builds a wall of sandbags in two layers.
static void BuildSandbags(MeshBuilder& builder) {
  constexpr float height = .42f, spacing = .62f;
  for (int i = 0; i < 5; ++i)
    builder.Box({0, height * float(i % 2), -4.4f - spacing * float(i / 2)}, {1.3f, height, .6f}, {0x9A8C6C});
}

Owned<SceneObject> Scene::MakeCheckpoint() {
  constexpr float gap = .6f, buried = .3f;  // m
  for (float side : {-1.f, 1.f}) {
    SetOrigin(gateZ, side * (room.poleDistance + gap), room.groundHeight - buried);
    BuildHut(builder);
    BuildRaisedBarrier(builder, side);
    BuildFloodlights(builder, side);
    BuildSandbags(builder);
  }
  return Finish();
}

static const ResourceMaker flags("Track/flags/*", MakerOf(&Scene::MakeFlags));
static const ResourceMaker arches("Track/arch/*", MakerOf(&Scene::MakeArch));
static const ResourceMaker checkpoints("Track/checkpoint/*", MakerOf(&Scene::MakeCheckpoint));

}  // namespace content
