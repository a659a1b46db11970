// The models of a breakdown: a lorry, "Track/Lorry", and the oil that it has lost, "Track/Oil". The army's lorries have the same
// shape. Lengths are in m: x to the right, y up from the road, z forward from the model's middle.
#include "content/cars/ModelPieces.h"
#include "content/tracks/MeshBuilder.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/CivilianCarShadow.h"
#include "game/race/effects/FXSirenLights.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/GroundSurfaceSampler.h"

using KovraEngine::CivilianCar, KovraEngine::GroundSurfaceSampler;

namespace content {

// ---- lorries

static constexpr Vector3 lorrySize{2.3f, 2.9f, 7};

namespace {
struct LorryPaint {
  Brush box, stripe, cab;
};
}  // namespace

static Owned<Mesh> MakeLorryMesh(const LorryPaint& paint) {
  const Brush glass{0x1A2028}, dark{0x24262A}, hazardLight{0xFFA020, Surface::Glow};
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);

  // The chassis, and the box with a stripe that stands out from it
  constexpr float boxBottom = .7f, boxZ = -1, boxLength = 5, stripeThickness = .03f;
  builder.Box({0, .45f, 0}, {1.7f, .25f, lorrySize.z}, dark);
  builder.Box({0, boxBottom, boxZ}, {lorrySize.x, lorrySize.y - boxBottom, boxLength}, paint.box);
  builder.Box({0, 1.3f, boxZ}, {lorrySize.x + stripeThickness, .35f, boxLength + stripeThickness}, paint.stripe);

  // The cab and its windows
  builder.Box({0, .5f, 2.65f}, {2.1f, 1.9f, 1.7f}, paint.cab);
  builder.Box({0, 1.5f, 2.7f}, {2.13f, .65f, 1.64f}, glass);

  // A hazard light and three wheels on each side
  constexpr float sideX = .95f, wheelRadius = .46f, halfWheelWidth = .14f;
  for (float x : {-sideX, sideX}) {
    builder.Box({x, .75f, -3.53f}, {.3f, .22f, .06f}, hazardLight);
    for (float axleZ : {-2.4f, -1.4f, 2.5f})
      builder.Pipe(
          {x - halfWheelWidth, wheelRadius, axleZ}, {x + halfWheelWidth, wheelRadius, axleZ}, wheelRadius, 14, dark, Ends::Closed);
  }
  return mesh;
}

// Creates a lorry that stands on the road. To the game, it is a car of the traffic.
static Owned<SceneObject> MakeLorry(const LorryPaint& paint) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("lorry");
  root->layer = Layers::EngineCivilian;
  const Ref<MeshRenderer> shape = AddPiece(*root, "shape", MakeLorryMesh(paint));
  shape->castsShadow = true;
  const Ref<SceneObject> shadow = AddSoftShadow(*root, {lorrySize.x, lorrySize.z}, /*centerZ=*/0)->object;
  shadow->Add<KovraEngine::CivilianCarShadow>()->m_Renderers = {shape};

  const Ref<engine::BoxCollider> collider = root->Add<engine::BoxCollider>();
  collider->SetSize(lorrySize);
  collider->SetCenter({0, lorrySize.y / 2, 0});
  root->Add<engine::RigidBody>();
  const Ref<CivilianCar> car = root->Add<CivilianCar>();
  car->m_Mass = .5f;  // halves the impulse of a hit, in spite of its name, so that the lorry hardly flies
  car->m_AlwaysStationary = true;
  car->m_DeactivateOnCrash = {shadow};
  return root;
}

// Adds a warning light on the lorry's roof, for cars that come from behind.
static Ref<SceneObject> AddBeacon(SceneObject& lorry) {
  const Ref<SceneObject> beacon = SceneObject::Create("beacon", &lorry);
  beacon->Transform()->SetLocalPosition({0, lorrySize.y + .12f, -3.2f});
  const Ref<FXWarningLight> warning = beacon->Add<FXWarningLight>();
  warning->light = Resources::Load<SceneObject>("Vehicle/FX/fx_beacon")->Copy(beacon);
  warning->projectionDist = .5f;
  return beacon;
}

static Owned<SceneObject> MakeBrokenLorry(const std::string&) {
  Owned<SceneObject> lorry = MakeLorry({.box = {0xE6E2D8}, .stripe = {0xD8402C}, .cab = {0x2F5D8C}});
  lorry->Get<CivilianCar>()->m_DeactivateOnCrash.push_back(AddBeacon(*lorry));
  return lorry;
}

static Owned<SceneObject> MakeArmyLorry(const std::string&) {
  return MakeLorry({.box = {0x5A6248}, .stripe = {0x4A523C}, .cab = {0x525A42}});
}

static const ResourceMaker brokenLorry("Track/Lorry", &MakeBrokenLorry), armyLorry("Track/ArmyLorry", &MakeArmyLorry);

// ---- oil

// Creates a puddle of oil: black with an iridescent rim, soaked into the road at its edge.
static Owned<Mesh> MakePuddleOfOil() {
  constexpr uint32_t black = 0x0C0B0E, soaked = 0x55534F, iridescent[] = {0x3F2A5A, 0x1B4E4C, 0x5A401A};
  constexpr float shiny = .3f, matt = 0;                           // clear coat
  constexpr float metal = 0, roughness = .05f, shadingHeight = 1;  // see Surface::Car
  constexpr uint32_t corners = 30, rings = 3;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  const auto addVertex = [&](uint32_t corner, float size, uint32_t color, float coat) {
    const float angle = 2 * Pi * float(corner) / corners;
    const float radius = size * (1 + .15f * std::sin(3 * angle + 1));  // with three bulges
    builder.AddVertex({radius * std::sin(angle), 0, 1.2f * radius * std::cos(angle)}, Vector3Up, Color::Hex(color).Packed(),
        {coat, metal, roughness, shadingHeight}, Surface::Car);
  };

  addVertex(0, 0, black, shiny);  // the middle
  for (uint32_t corner = 0; corner < corners; ++corner) {
    addVertex(corner, .6f, black, shiny);
    addVertex(corner, .82f, iridescent[corner / 2 % 3], shiny);
    addVertex(corner, 1, soaked, matt);
  }

  // Triangles round the middle, and quads from ring to ring.
  const auto vertexAt = [](uint32_t corner, uint32_t ring) { return 1 + rings * (corner % corners) + ring; };
  for (uint32_t corner = 0; corner < corners; ++corner) {
    const uint32_t next = corner + 1;
    mesh->triangles.insert(mesh->triangles.end(), {0, vertexAt(corner, 0), vertexAt(next, 0)});
    for (uint32_t inner = 0; inner + 1 < rings; ++inner) {
      const uint32_t outer = inner + 1;
      mesh->triangles.insert(mesh->triangles.end(),
          {vertexAt(corner, inner), vertexAt(corner, outer), vertexAt(next, outer), vertexAt(corner, inner), vertexAt(next, outer),
              vertexAt(next, inner)});
    }
  }
  return mesh;
}

// Creates an oil slick, small enough to lie on any road.
static Owned<SceneObject> MakeOil(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("oil");
  const Ref<SceneObject> puddle = AddPiece(*root, "puddle", MakePuddleOfOil())->object;
  puddle->layer = Layers::EngineGround;
  const Ref<engine::BoxCollider> collider = puddle->Add<engine::BoxCollider>();
  collider->SetSize({2, .02f, 3.2f});
  collider->SetCenter({0, -.025f, 0});  // hardly above the road, or cars would jump
  const Ref<GroundSurfaceSampler> sampler = puddle->Add<GroundSurfaceSampler>();
  sampler->SurfaceType = KovraEngine::GroundSurfaceSamplerType::OIL;
  sampler->IsNotInSyncWithMeshRenderer = true;  // SurfaceType applies to the whole mesh
  return root;
}
static const ResourceMaker oil("Track/Oil", &MakeOil);

}  // namespace content
