// The models of loose things that cars can knock about: cones, barrels, crates and fences. The functions that build them get an
// origin in the middle of the thing's underside. Lengths are in m; a column has a lower radius, an upper radius, and a height.
#include "content/cars/ModelPieces.h"
#include "content/tracks/MeshBuilder.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/DustEmitter.h"
#include "game/race/track/SmashableObject.h"

namespace content {

static const Brush signalOrange{0xF2601C}, signalWhite{0xF4F1EA}, rubber{0x26282C};

// A cone of three bands on a square foot.
static void BuildCone(MeshBuilder& builder) {
  constexpr int sides = 10;
  builder.Box(Vector3(0), {.52f, .05f, .52f}, rubber);
  builder.Column({0, .05f, 0}, .2f, .15f, .24f, sides, signalOrange, Ends::Open);
  builder.Column({0, .29f, 0}, .15f, .1f, .2f, sides, signalWhite, Ends::Open);
  builder.Column({0, .49f, 0}, .1f, .04f, .26f, sides, signalOrange);
}

// A traffic drum, as at road works: four bands that get narrower towards the top.
static void BuildDrum(MeshBuilder& builder) {
  constexpr int bands = 4, sides = 12;
  constexpr float bandHeight = .24f;
  constexpr float taper = .015f;  // difference between the radii of a band and the band below
  for (int band = 0; band < bands; ++band) {
    const float bottom = .06f + bandHeight * float(band);
    const float bottomRadius = .31f - taper * float(band), topRadius = .295f - taper * float(band);
    const bool isTop = band == bands - 1;
    builder.Column({0, bottom, 0}, bottomRadius, topRadius, bandHeight, sides, band % 2 ? signalWhite : signalOrange,
        isTop ? Ends::Closed : Ends::Open);
  }
  builder.Column(Vector3(0), .36f, .34f, .07f, sides, rubber);
}

// A barrel with four rings, and a plug on top.
static void BuildBarrel(MeshBuilder& builder, uint32_t color) {
  constexpr float radius = .3f, ringRadius = .325f, plugRadius = .05f, height = .92f;
  const Brush paint{color}, dark{Shade(color, .7f)};
  builder.Column(Vector3(0), radius, radius, height, 14, paint);
  for (float y : {.02f, .3f, .6f, .86f}) builder.Column({0, y, 0}, ringRadius, ringRadius, .05f, 14, dark);
  builder.Column({0, height, 0}, plugRadius, plugRadius, .03f, 6, dark);
}
static void BuildBlueBarrel(MeshBuilder& builder) { BuildBarrel(builder, 0x2F6F86); }
static void BuildRedBarrel(MeshBuilder& builder) { BuildBarrel(builder, 0xB83A26); }

// A box of boards, with bars along its edges.
static void BuildCrate(MeshBuilder& builder) {
  constexpr float edge = .46f, barWidth = .1f;  // edge: x and z of the bars' middle
  const Brush board{0xA97B48}, bar{0x7C5630};
  builder.Box({0, .04f, 0}, Vector3(2 * edge), board);
  for (float x : {-edge, edge})
    for (float z : {-edge, edge}) builder.Box({x, 0, z}, {barWidth, 1, barWidth}, bar);
  for (float y : {0.f, .9f})
    for (float side : {-edge, edge}) {
      builder.Box({side, y, 0}, {barWidth, barWidth, .9f}, bar);
      builder.Box({0, y, side}, {.9f, barWidth, barWidth}, bar);
    }
}

static void BuildCarton(MeshBuilder& builder) {
  builder.Box(Vector3(0), {.8f, .62f, .8f}, {0xC79C66}, {0xD2AC78});
  builder.Box({0, .621f, 0}, {.14f, .004f, .8f}, {0xE4D2A8});  // sticky tape
}

// A red and white board on two feet, with a lamp above it.
static void BuildBarrier(MeshBuilder& builder) {
  const Brush red{0xD8342C}, steel{0x4C525C}, lamp{0xFFB020, Surface::Glow};
  constexpr float fieldWidth = .4f;  // of the board's red and white fields
  for (int i = 0; i < 5; ++i)
    builder.Box({-.8f + fieldWidth * float(i), .62f, 0}, {fieldWidth, .3f, .06f}, i % 2 ? signalWhite : red);
  for (float x : {-.75f, .75f}) {
    builder.Box({x, 0, 0}, {.07f, .95f, .07f}, steel);  // post
    builder.Box({x, 0, 0}, {.1f, .06f, .7f}, steel);    // foot
  }
  builder.Box({0, .95f, 0}, Vector3(.16f), lamp);
}

// A wooden fence that keeps off snow, sand or people.
static void BuildFence(MeshBuilder& builder) {
  constexpr float postX = .9f;
  const Brush wood{0x9C7248}, dark{0x7A5634};
  for (float x : {-postX, postX}) builder.Box({x, 0, 0}, {.09f, 1.15f, .09f}, dark);
  for (float y : {.2f, .5f, .8f}) builder.Box({0, y, .05f}, {2, .17f, .04f}, wood);
  builder.Beam({-postX, .1f, .09f}, {postX, 1.02f, .09f}, .07f, dark);  // brace
}

// A work light on a post.
static void BuildLamp(MeshBuilder& builder) {
  const Brush steel{0x4C525C}, yellow{0xF2A81C}, light{0xFFF0C8, Surface::Glow};
  builder.Column(Vector3(0), .26f, .2f, .14f, 8, steel);
  builder.Column({0, .14f, 0}, .07f, .05f, 3.1f, 6, yellow);
  builder.Box({0, 3.22f, 0}, {.5f, .3f, .24f}, light, /*top=*/steel);
}

// The round table of a café.
static void BuildTable(MeshBuilder& builder) {
  constexpr float legRadius = .05f, boardRadius = .5f;
  const Brush steel{0x3A3F48}, board{0xE8E2D4};
  builder.Column(Vector3(0), .3f, .24f, .05f, 10, steel);
  builder.Column({0, .05f, 0}, legRadius, legRadius, .66f, 6, steel);
  builder.Column({0, .71f, 0}, boardRadius, boardRadius, .05f, 14, board);
}

// Two boards that lean on each other, with three lines of text on each.
static void BuildBillboard(MeshBuilder& builder) {
  const Brush frame{0x30343C}, paper{0xE8402C}, text{0xF8F2E0};
  for (float side : {-1.f, 1.f}) {
    for (float x : {-.55f, .55f}) builder.Beam({x, 0, side * .28f}, {x, 1.5f, side * .04f}, .07f, frame);
    builder.Box({0, .25f, side * .17f}, {1.1f, 1.2f, .05f}, paper);
    for (float y : {.5f, .78f}) builder.Box({0, y, side * .2f}, {.7f, .12f, .02f}, text);
    builder.Box({0, 1.06f, side * .2f}, {.9f, .12f, .02f}, text);  // the headline
  }
}

// ---- the things

static Owned<SceneObject> MakeThing(const std::string& path) {
  struct Thing {
    const char* name;
    SmashableType type;
    int points;    // score for the driver who hits the thing
    Vector3 size;  // of its collider
    void (*build)(MeshBuilder& builder);
  };
  static const Thing things[] = {
      {"cone", SmashableType::Default, 10, {.5f, .74f, .5f}, &BuildCone},
      {"drum", SmashableType::Barrel, 20, {.66f, 1.02f, .66f}, &BuildDrum},
      {"barrel", SmashableType::Barrel, 25, {.64f, .94f, .64f}, &BuildBlueBarrel},
      {"redBarrel", SmashableType::Barrel, 25, {.64f, .94f, .64f}, &BuildRedBarrel},
      {"crate", SmashableType::Box, 25, {1, 1, 1}, &BuildCrate},
      {"carton", SmashableType::Box, 10, {.8f, .62f, .8f}, &BuildCarton},
      {"barrier", SmashableType::Fence, 15, {1.9f, 1.1f, .3f}, &BuildBarrier},
      {"fence", SmashableType::Fence, 15, {2, 1.15f, .25f}, &BuildFence},
      {"lamp", SmashableType::Lightpole, 30, {.5f, 3.52f, .5f}, &BuildLamp},
      {"table", SmashableType::Table, 15, {1, .76f, 1}, &BuildTable},
      {"billboard", SmashableType::Billboard, 20, {1.2f, 1.5f, .6f}, &BuildBillboard},
  };
  const std::string name = BaseName(path);
  const Thing* const thing = std::ranges::find(things, name, &Thing::name);
  if (thing == std::end(things)) throw std::invalid_argument("unknown loose object: " + name);

  Owned<SceneObject> made = SceneObject::CreateTemplate(name);
  made->layer = Layers::EngineSmashable;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  builder.SetOrigin({0, -thing->size.y / 2, 0});  // puts the middle of the thing at the object's position
  thing->build(builder);
  AddPiece(*made, "shape", std::move(mesh))->castsShadow = true;

  made->Add<engine::BoxCollider>()->SetSize(thing->size);
  const Ref<engine::RigidBody> body = made->Add<engine::RigidBody>();
  body->SetDrag(1.5f);  // without drag, a thing would fly on ahead of the car that has hit it
  body->SetAngularDrag(1);
  body->SetDebris(true);
  const Ref<SmashableObject> smashable = made->Add<SmashableObject>();
  smashable->type = thing->type;
  smashable->value = thing->points;
  made->Add<Kovra::DustEmitter>()->emissionMultiplier = .2f;
  return made;
}
static const ResourceMaker looseThings("Track/Things/*", &MakeThing);

}  // namespace content
