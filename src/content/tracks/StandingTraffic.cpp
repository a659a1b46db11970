// Parked cars at the roadside, and a lorry that blocks a lane and has lost its oil.
#include "content/cars/ModelPieces.h"
#include "content/tracks/Choices.h"
#include "content/tracks/PieceTemplateParts.h"
#include "core/Layers.h"
#include "core/TextHash.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/CivilianCarShadow.h"
#include "game/race/effects/FXSirenLights.h"
#include "game/race/track/ContextualTrackObject.h"
#include "game/race/track/FilledWhenNear.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/race/traffic/CivilianRoadBlock.h"
#include "game/race/traffic/TrafficNode.h"
#include "game/vehicle/physics/GroundSurfaceSampler.h"

using KovraEngine::CivilianCar, KovraEngine::CivilianRoadBlock, KovraEngine::ContextualTrackObject;

namespace content {

// Adds a warning light on the lorry's roof, for cars that come from behind.
static Ref<SceneObject> AddBeacon(SceneObject& lorry, Vector3 position) {
  const Ref<SceneObject> beacon = SceneObject::Create("beacon", &lorry);
  beacon->Transform()->SetLocalPosition(position);
  const Ref<FXWarningLight> warning = beacon->Add<FXWarningLight>();
  warning->light = Resources::Load<SceneObject>("Vehicle/FX/fx_beacon")->Copy(beacon);
  warning->projectionDist = .5f;
  return beacon;
}

namespace {
struct LorryPaint {
  Brush box, stripe, cab;
};
}  // namespace

// Adds the lorry's shape and its collider. The caller adds what makes it behave like a car.
static Ref<MeshRenderer> AddLorryShape(SceneObject& lorry, Vector3 size, const LorryPaint& paint) {
  const auto& [box, stripe, cab] = paint;
  const Brush glass{0x1A2028};
  const Brush dark{0x24262A};
  const Brush lamp{0xFFA020, Surface::Glow};
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  constexpr float boxBottom = .7f, boxMiddleZ = -1, boxLength = 5;  // m
  constexpr float overlap = .03f;                                   // m by which the stripe stands out
  constexpr float wheelX = .95f, wheelRadius = .46f;                // m
  builder.Box({0, .45f, 0}, {1.7f, .25f, size.z}, dark);            // the chassis
  builder.Box({0, boxBottom, boxMiddleZ}, {size.x, size.y - boxBottom, boxLength}, box);
  builder.Box({0, 1.3f, boxMiddleZ}, {size.x + overlap, .35f, boxLength + overlap}, stripe);
  builder.Box({0, .5f, 2.65f}, {2.1f, 1.9f, 1.7f}, cab);
  builder.Box({0, 1.5f, 2.7f}, {2.13f, .65f, 1.64f}, glass);
  for (float x : {-wheelX, wheelX}) {
    builder.Box({x, .75f, -3.53f}, {.3f, .22f, .06f}, lamp);  // hazard lights
    for (float axle : {-2.4f, -1.4f, 2.5f})
      builder.Pipe({x - .14f, wheelRadius, axle}, {x + .14f, wheelRadius, axle}, wheelRadius, 14, dark, Ends::Closed);
  }
  const Ref<MeshRenderer> shape = AddPiece(lorry, "shape", std::move(mesh));
  shape->castsShadow = true;
  return shape;
}

static Owned<SceneObject> MakeLorry(const std::string& path) {
  constexpr Vector3 size{2.3f, 2.9f, 7};  // m
  constexpr LorryPaint civilian{.box = {0xE6E2D8}, .stripe = {0xD8402C}, .cab = {0x2F5D8C}};
  constexpr LorryPaint military{.box = {0x5A6248}, .stripe = {0x4A523C}, .cab = {0x525A42}};
  const bool isMilitary = path == "Track/ArmyLorry";
  Owned<SceneObject> root = SceneObject::CreateTemplate("lorry");
  root->layer = Layers::EngineCivilian;
  const Ref<MeshRenderer> shape = AddLorryShape(*root, size, isMilitary ? military : civilian);
  const Ref<SceneObject> shadow = AddSoftShadow(*root, {size.x, size.z}, /*centerZ=*/0)->object;
  shadow->Add<KovraEngine::CivilianCarShadow>()->m_Renderers = {shape};
  Ref<engine::BoxCollider> collider = root->Add<engine::BoxCollider>();
  collider->SetSize(size);
  collider->SetCenter({0, size.y / 2, 0});
  root->Add<engine::RigidBody>();
  Ref<CivilianCar> lorry = root->Add<CivilianCar>();
  lorry->m_Mass = .5f;  // halves the impulse of a hit, in spite of its name, so that the lorry hardly flies
  lorry->m_AlwaysStationary = true;
  lorry->m_DeactivateOnCrash = {shadow};
  if (!isMilitary) lorry->m_DeactivateOnCrash.push_back(AddBeacon(*root, {0, size.y + .12f, -3.2f}));
  return root;
}
static const ResourceMaker lorry("Track/Lorry", &MakeLorry), armyLorry("Track/ArmyLorry", &MakeLorry);

// Creates a puddle of oil: black with an iridescent rim, soaked into the road at its edge.
static Owned<Mesh> MakePuddleOfOil() {
  constexpr uint32_t corners = 30, black = 0x0C0B0E, soaked = 0x55534F, film[] = {0x3F2A5A, 0x1B4E4C, 0x5A401A};
  constexpr float shiny = .3f, matt = 0;                           // clear coat
  constexpr float metal = 0, roughness = .05f, shadingHeight = 1;  // see Surface::Car
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  const auto add = [&](float radiusFactor, uint32_t corner, uint32_t color, float coat) {
    const float angle = 2 * Pi * float(corner) / corners, radius = radiusFactor * (1 + .15f * std::sin(3 * angle + 1));
    builder.Add({radius * std::sin(angle), 0, 1.2f * radius * std::cos(angle)}, Vector3Up, Color::Hex(color).Packed(),
        {coat, metal, roughness, shadingHeight}, Surface::Car);
  };

  add(0, 0, black, shiny);  // the middle
  for (uint32_t i = 0; i < corners; ++i) {
    const uint32_t filmColor = film[i / 2 % 3];  // changes at every other corner
    add(.6f, i, black, shiny);
    add(.82f, i, filmColor, shiny);
    add(1, i, soaked, matt);
    // Joins the three vertices of this corner to those of the next corner: a triangle to the middle, and a quad for each ring.
    const uint32_t a = 1 + 3 * i, b = 1 + 3 * ((i + 1) % corners);
    mesh->triangles.insert(mesh->triangles.end(), {0, a, b});
    for (uint32_t ring : {0, 1}) {
      const uint32_t inner = a + ring, outer = inner + 1, nextInner = b + ring, nextOuter = nextInner + 1;
      mesh->triangles.insert(mesh->triangles.end(), {inner, outer, nextOuter, inner, nextOuter, nextInner});
    }
  }
  return mesh;
}

// Creates an oil slick, small enough to lie on any road.
static Owned<SceneObject> MakeOil(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("oil");
  const Ref<MeshRenderer> puddle = AddPiece(*root, "puddle", MakePuddleOfOil());
  puddle->object->layer = Layers::EngineGround;
  const Ref<engine::BoxCollider> collider = puddle->object->Add<engine::BoxCollider>();
  collider->SetSize({2, .02f, 3.2f});
  collider->SetCenter({0, -.025f, 0});  // hardly above the road, or cars would jump
  const Ref<KovraEngine::GroundSurfaceSampler> sampler = puddle->object->Add<KovraEngine::GroundSurfaceSampler>();
  sampler->SurfaceType = KovraEngine::GroundSurfaceSamplerType::OIL;
  sampler->IsNotInSyncWithMeshRenderer = true;  // SurfaceType applies to the whole mesh
  return root;
}
static const ResourceMaker oil("Track/Oil", &MakeOil);

namespace {
class StandingTraffic {
 public:
  StandingTraffic(SceneObject& root, const Piece& piece)
      : piece(piece), choices(root, "standing traffic"), dice(int32_t(TextHash(root.name))) {}
  void Add(const LaneNodes& lanes);

 private:
  void Put(FilledWhenNear& choice, const std::string& thing, float z, float d, float h = .02f);
  void AddParked(float side);
  void AddBreakdown(const LaneNodes& lanes);
  void AddRoadBlock(SceneObject& breakdown, float z, const LaneNodes& lanes);

  static constexpr int notInLessons = int(ContextualTrackObject::GameMode::TutorialRace);
  const Piece& piece;
  Choices choices;
  Dice dice;  // gives each piece the same random numbers every time
};
}  // namespace

// Adds an object to a choice. It is created when the player comes near, if the race has selected this choice. d, h: see Course
void StandingTraffic::Put(FilledWhenNear& choice, const std::string& thing, float z, float d, float h) {
  Resources::Load<SceneObject>(thing);  // preloads it while the player waits anyway
  choice.things.push_back({thing, piece.PositionAt(z, d, h), piece.Yaw(z) * Rad2Deg + (d < 0 ? 180 : 0)});
}

// Adds two parked cars at the roadside, over the last 12 m of the piece, where no loose things lie. Some pieces get none.
void StandingTraffic::AddParked(float side) {
  static const char* const kinds[] = {"Hatch", "Saloon", "Pickup", "Van"};  // only the first two fit beside the pavement in town
  // This choice is added even if no cars are parked here, so that each piece has the same number of choices.
  FilledWhenNear& choice = *choices.Add(side < 0 ? "parked on the left" : "parked on the right", notInLessons);
  // No cars park on the inside of a bend: at its end the road turns back, and cars drift outwards to this side.
  const Shape bendToThisSide = side < 0 ? Shape::BendLeft : Shape::BendRight;
  if (piece.area == Area::Tunnel || piece.shape == bendToThisSide) return;
  const bool isInTown = piece.area == Area::Downtown;
  const int kindCount = isInTown ? 2 : 4;
  constexpr float distanceInTown = 7.55f, usualDistance = 7.9f;  // m from the road's middle
  const float d = side * (isInTown ? distanceInTown : usualDistance);
  for (float distance : {12.f, 4.5f})
    Put(choice, std::string("Vehicle/Parked/") + kinds[dice.Pick(kindCount)], piece.length - distance, d);
}

// Adds a lorry that has broken down on the right, with its oil, cones and barriers. Traffic stops before it gets there.
void StandingTraffic::AddBreakdown(const LaneNodes& lanes) {
  // Heights of the middle of a cone and of a barrier above the road, in m: half of their sizes in LooseThings.cpp, and a small gap
  constexpr float coneHeight = .41f, barrierHeight = .59f;
  const float z = piece.length - 34;  // position of the lorry along the road
  FilledWhenNear& choice = *choices.Add("breakdown", notInLessons);
  Put(choice, "Track/Lorry", z, 4.4f);
  for (int i = 0; i < 5; ++i) Put(choice, "Track/Oil", z - 2 + 2.6f * float(i), i % 2 ? .8f : 1.7f);  // where all cars drive
  for (int i = 0; i < 6; ++i)  // a row of cones that leads away from the verge
    Put(choice, "Track/Things/cone", z - 30 + 4 * float(i), 6.2f - .75f * float(i), coneHeight);
  for (float d : {3.3f, 5.4f}) Put(choice, "Track/Things/barrier", z - 8, d, barrierHeight);
  AddRoadBlock(*choice.object, z - 12, lanes);
}

// Lets traffic slow down 45 m ahead of this z, and stop at the nodes within 20 m of it.
void StandingTraffic::AddRoadBlock(SceneObject& breakdown, float z, const LaneNodes& lanes) {
  constexpr float slowdownDistance = 45, range = 20;
  const Ref<SceneObject> roadBlock = SceneObject::Create("road block", &breakdown);
  roadBlock->Transform()->SetLocalPosition(piece.PositionAt(z, 4));
  const Ref<CivilianRoadBlock> block = roadBlock->Add<CivilianRoadBlock>();
  block->slowdownRadius = slowdownDistance;
  for (const Ref<KovraEngine::TrafficNode>& node : lanes) {
    const float offset = node->object->Transform()->LocalPosition().z - z;
    if (offset > -range && offset <= range) block->affectedNodes.push_back(node);
  }
}

void StandingTraffic::Add(const LaneNodes& lanes) {
  choices.Add("nothing");
  AddParked(1);
  AddParked(-1);
  if (piece.shape == Shape::Straight || piece.shape == Shape::Dip) AddBreakdown(lanes);
}

// Returns true if there is room for standing vehicles at the end of a piece. There is no room below a gallery, where cars land
// behind a ramp, and where they run wide behind a chicane or long bends.
static bool HasRoomAtItsEnd(Shape shape) {
  switch (shape) {
    case Shape::Jump:
    case Shape::Chicane:
    case Shape::S:
    case Shape::Sweep:
    case Shape::Tunnel: return false;
    default: return true;
  }
}

void AddStandingTraffic(SceneObject& root, const Piece& piece, const LaneNodes& lanes) {
  const bool isPublic = piece.area != Area::Bunker && piece.area != Area::Cave && piece.area != Area::Ice;
  if (isPublic && HasRoomAtItsEnd(piece.shape)) StandingTraffic(root, piece).Add(lanes);
}

}  // namespace content
