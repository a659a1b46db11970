// Loose things at the edges of roads that cars can knock about: cones, barrels, crates and fences.
#include "content/cars/ModelPieces.h"
#include "content/tracks/Dressing.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/effects/DustEmitter.h"
#include "game/race/track/SmashableObject.h"

namespace content {

// ---- models of the loose things, with their origin at the bottom

static void BuildCone(MeshBuilder& builder) {
  const Brush orange{0xF2601C}, white{0xF4F1EA};
  builder.Box(Vector3(0), {.52f, .05f, .52f}, {0x26282C});
  builder.Column({0, .05f, 0}, .2f, .15f, .24f, 10, orange, Ends::Open);
  builder.Column({0, .29f, 0}, .15f, .1f, .2f, 10, white, Ends::Open);
  builder.Column({0, .49f, 0}, .1f, .04f, .26f, 10, orange);
}

// A traffic drum, as at road works: four bands that get narrower towards the top.
static void BuildDrum(MeshBuilder& builder) {
  constexpr int bands = 4;
  // Height of a band, and how much smaller its radius is than that of the band below, in m.
  constexpr float height = .24f, taper = .015f;
  for (int band = 0; band < bands; ++band) {
    const Brush paint{band % 2 ? 0xF4F1EAu : 0xF2601Cu};
    const bool isTop = band == bands - 1;
    builder.Column({0, .06f + height * float(band), 0}, .31f - taper * float(band), .295f - taper * float(band), height, 12, paint,
        isTop ? Ends::Closed : Ends::Open);
  }
  builder.Column(Vector3(0), .36f, .34f, .07f, 12, {0x26282C});
}

static void BuildBarrel(MeshBuilder& builder, uint32_t color) {
  const Brush paint{color}, ring{Shade(color, .7f)};
  builder.Column(Vector3(0), .3f, .3f, .92f, 14, paint);
  for (float h : {.02f, .3f, .6f, .86f}) builder.Column({0, h, 0}, .325f, .325f, .05f, 14, ring);
  builder.Column({0, .92f, 0}, .05f, .05f, .03f, 6, ring);
}

static void BuildCrate(MeshBuilder& builder) {
  const Brush board{0xA97B48}, frame{0x7C5630};
  builder.Box({0, .04f, 0}, Vector3(.92f), board);
  for (float x : {-.46f, .46f})
    for (float z : {-.46f, .46f}) builder.Box({x, 0, z}, {.1f, 1, .1f}, frame);
  for (float h : {0.f, .9f})
    for (float side : {-.46f, .46f}) {
      builder.Box({side, h, 0}, {.1f, .1f, .9f}, frame);
      builder.Box({0, h, side}, {.9f, .1f, .1f}, frame);
    }
}

static void BuildCarton(MeshBuilder& builder) {
  builder.Box(Vector3(0), {.8f, .62f, .8f}, {0xC79C66}, {0xD2AC78});
  builder.Box({0, .621f, 0}, {.14f, .004f, .8f}, {0xE4D2A8});  // sticky tape
}

// A red and white board on two feet.
static void BuildBarrier(MeshBuilder& builder) {
  for (int i = 0; i < 5; ++i) builder.Box({-.8f + .4f * float(i), .62f, 0}, {.4f, .3f, .06f}, {i % 2 ? 0xF4F1EAu : 0xD8342Cu});
  for (float x : {-.75f, .75f}) {
    builder.Box({x, 0, 0}, {.07f, .95f, .07f}, {0x4C525C});
    builder.Box({x, 0, 0}, {.1f, .06f, .7f}, {0x4C525C});
  }
  builder.Box({0, .95f, 0}, {.16f, .16f, .16f}, {0xFFB020, Surface::Glow});
}

// A wooden fence that keeps off snow, sand or people.
static void BuildFence(MeshBuilder& builder) {
  const Brush wood{0x9C7248}, dark{0x7A5634};
  for (float x : {-.9f, .9f}) builder.Box({x, 0, 0}, {.09f, 1.15f, .09f}, dark);
  for (float h : {.2f, .5f, .8f}) builder.Box({0, h, .05f}, {2, .17f, .04f}, wood);
  builder.Beam({-.9f, .1f, .09f}, {.9f, 1.02f, .09f}, .07f, dark);
}

// A work light.
static void BuildLamp(MeshBuilder& builder) {
  const Brush steel{0x4C525C};
  builder.Column(Vector3(0), .26f, .2f, .14f, 8, steel);
  builder.Column({0, .14f, 0}, .07f, .05f, 3.1f, 6, {0xF2A81C});
  builder.Box({0, 3.22f, 0}, {.5f, .3f, .24f}, {0xFFF0C8, Surface::Glow}, steel);
}

// The table of a café.
static void BuildTable(MeshBuilder& builder) {
  const Brush steel{0x3A3F48};
  builder.Column(Vector3(0), .3f, .24f, .05f, 10, steel);
  builder.Column({0, .05f, 0}, .05f, .05f, .66f, 6, steel);
  builder.Column({0, .71f, 0}, .5f, .5f, .05f, 14, {0xE8E2D4});
}

// Two boards that lean on each other.
static void BuildBillboard(MeshBuilder& builder) {
  const Brush frame{0x30343C}, paper{0xE8402C}, words{0xF8F2E0};
  for (float side : {-1.f, 1.f}) {
    builder.Beam({-.55f, 0, side * .28f}, {-.55f, 1.5f, side * .04f}, .07f, frame);
    builder.Beam({.55f, 0, side * .28f}, {.55f, 1.5f, side * .04f}, .07f, frame);
    builder.Box({0, .25f, side * .17f}, {1.1f, 1.2f, .05f}, paper);
    for (float line : {.5f, .78f, 1.06f}) builder.Box({0, line, side * .2f}, {line > 1 ? .9f : .7f, .12f, .02f}, words);
  }
}

namespace {
struct Thing {
  const char* name;
  SmashableType type;
  int value;     // points for the driver who hits it
  Vector3 size;  // m
  void (*build)(MeshBuilder& builder);
};
}  // namespace

static const Thing things[] = {
    {"cone", SmashableType::Default, 10, {.5f, .74f, .5f}, &BuildCone},
    {"drum", SmashableType::Barrel, 20, {.66f, 1.02f, .66f}, &BuildDrum},
    {"barrel", SmashableType::Barrel, 25, {.64f, .94f, .64f}, [](MeshBuilder& builder) { BuildBarrel(builder, 0x2F6F86); }},
    {"redBarrel", SmashableType::Barrel, 25, {.64f, .94f, .64f}, [](MeshBuilder& builder) { BuildBarrel(builder, 0xB83A26); }},
    {"crate", SmashableType::Box, 25, Vector3(1), &BuildCrate},
    {"carton", SmashableType::Box, 10, {.8f, .62f, .8f}, &BuildCarton},
    {"barrier", SmashableType::Fence, 15, {1.9f, 1.1f, .3f}, &BuildBarrier},
    {"fence", SmashableType::Fence, 15, {2, 1.15f, .25f}, &BuildFence},
    {"lamp", SmashableType::Lightpole, 30, {.5f, 3.52f, .5f}, &BuildLamp},
    {"table", SmashableType::Table, 15, {1, .76f, 1}, &BuildTable},
    {"billboard", SmashableType::Billboard, 20, {1.2f, 1.5f, .6f}, &BuildBillboard},
};

static const Thing& FindThing(const std::string& name) {
  const auto* thing = std::ranges::find(things, name, &Thing::name);
  if (thing == std::end(things)) throw std::invalid_argument("unknown loose object: " + name);
  return *thing;
}

static const ResourceMaker looseThings("Track/Things/*", [](const std::string& path) {
  const Thing* const thing = &FindThing(BaseName(path));
  Owned<SceneObject> made = SceneObject::CreateTemplate(thing->name);
  made->layer = Layers::EngineSmashable;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  builder.SetOrigin({0, -thing->size.y / 2, 0});  // moves the origin to the thing's middle
  thing->build(builder);
  AddPiece(*made, "shape", std::move(mesh))->castsShadow = true;
  made->Add<engine::BoxCollider>()->SetSize(thing->size);
  const Ref<engine::RigidBody> body = made->Add<engine::RigidBody>();
  body->SetDrag(1.5f);  // without drag, a thing would fly on ahead of the car that has hit it
  body->SetAngularDrag(1);
  body->SetDebris(true);
  Ref<SmashableObject> smashable = made->Add<SmashableObject>();
  smashable->type = thing->type;
  smashable->value = thing->value;
  made->Add<Kovra::DustEmitter>()->emissionMultiplier = .2f;
  return made;
});

// ---- places of the loose things

static const std::string thingFolder = "Track/Things/";

// Returns the height in m at which the middle of a thing is put: slightly above the road, onto which it then settles. below: height
// of the things on which it stands
static float MiddleHeight(const Thing& thing, float below = 0) {
  constexpr float clearance = .04f;  // m
  return thing.size.y * .5f + below + clearance;
}

// A member of Dressing, since camps have piles, too.
void Dressing::Pile(const std::string& thing, float z, float side, const PileSize& pile) {
  constexpr float offset = 6.6f;                // m from the road's middle, on the outer lane
  constexpr float gap = .05f, gapAbove = .02f;  // m between things
  const auto [width, height] = pile;
  const Thing& pileThing = FindThing(thing);
  const Vector3 size = pileThing.size;
  // Each row is shorter by one thing, so there can't be more rows than things in the lowest one.
  for (int level = 0; level < std::min(height, width); ++level)
    for (int i = 0; i < width - level; ++i) {
      const float column = float(i) + .5f * float(level);  // each row is shifted by half a thing
      Put(thingFolder + thing,
          {.z = z + column * (size.z + gap),
              .d = side * offset,
              .h = MiddleHeight(pileThing, float(level) * (size.y + gapAbove)),
              .turn = dice.Between(-6, 6)});
    }
}

namespace {
class LooseThings : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> Make();

 private:
  void PutThing(const char* thing, float z, float d, float turn = 0) {
    Put(thingFolder + thing, {.z = z, .d = d, .h = MiddleHeight(FindThing(thing)), .turn = turn});
  }
  void AddCones(float z, float side);
  void AddRow(const char* thing, float z, float side);  // adds fences or barriers along the road
  void AddCafe(float z, float side);
  void AddGroup(float z, float side);
};
}  // namespace

// Adds a closed lane: cones lead in, boards and a lamp stand at the end.
void LooseThings::AddCones(float z, float side) {
  constexpr float spacing = 4;              // m between cones
  constexpr float edge = 8, inwards = .4f;  // m: distance of the first cone from the road's middle, and its decrease per cone
  const int count = 5 + dice.Pick(3);
  const float end = z + spacing * float(count);
  for (int i = 0; i < count; ++i) PutThing("cone", z + spacing * float(i), side * (edge - inwards * float(i)));
  for (float d : {7.2f, 5.2f}) PutThing("barrier", end, side * d);
  PutThing("lamp", end + 2, side * 7.6f);
}

void LooseThings::AddRow(const char* thing, float z, float side) {
  const int count = 4 + dice.Pick(3);
  for (int i = 0; i < count; ++i) PutThing(thing, z + 2.3f * float(i), side * 8.4f, 90);
}

void LooseThings::AddCafe(float z, float side) {
  PutThing("billboard", z, side * 8.6f);
  for (int i = 0; i < 4; ++i) PutThing("table", z + 2.6f + 2.1f * float(i), side * (i % 2 ? 9.7f : 8.7f));
}

// Adds one of two groups of things that suit the area.
void LooseThings::AddGroup(float z, float side) {
  const bool isFirstChoice = dice.Chance(.5f);
  const auto pile = [&](const char* thing, int width, int height) { Pile(thing, z, side, {.width = width, .height = height}); };
  switch (piece.area) {
    case Area::River:
      if (isFirstChoice) pile("carton", 4, 3);
      else AddCones(z, side);
      break;
    case Area::Docks:
      if (isFirstChoice) pile("crate", 3, 2);
      else pile("barrel", 4, 1);
      break;
    case Area::Downtown: {
      const bool hasCafe = !isFirstChoice && piece.shape != Shape::Fork && dice.Chance(.5f);
      if (hasCafe) AddCafe(z, side);
      else if (isFirstChoice) AddRow("barrier", z, side);
      else pile("carton", 3, 3);
      break;
    }
    case Area::Freeway:
      if (isFirstChoice) AddCones(z, side);
      else pile("drum", 5, 1);
      break;
    case Area::Industry:
      if (isFirstChoice) pile("redBarrel", 4, 2);
      else pile("crate", 3, 2);
      break;
    case Area::Quarry:
      if (isFirstChoice) AddRow("fence", z, side);
      else pile("redBarrel", 4, 1);
      break;
    case Area::RaisedFreeway:
    case Area::Tunnel:
      if (isFirstChoice) AddCones(z, side);
      else pile("drum", 4, 1);
      break;
    case Area::Bunker: pile(isFirstChoice ? "crate" : "redBarrel", 3, 2); break;
    case Area::Cave: pile(isFirstChoice ? "crate" : "barrel", 3, 1); break;
    case Area::Mountain:
    case Area::Ice:
      if (isFirstChoice) AddRow("fence", z, side);
      else pile("barrel", 3, 1);
      break;
    case Area::Count: break;
  }
}

Owned<SceneObject> LooseThings::Make() {
  const float z = dice.Between(.1f, .8f) * piece.length;
  AddGroup(z, dice.Side());
  return std::move(root);
}

// "Track/LooseThings2/trackPiece_LA_RVR_bendLeft_B": the second group on that piece.
static const ResourceMaker groups("Track/LooseThings*", MakerOf(&LooseThings::Make));

}  // namespace content
