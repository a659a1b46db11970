// What the player finds or chases in the Siberian series: rockets, a bomb, and the beacon that marks a destination. Measures are in
// m: x to the right, y up, z forward.
#include "content/cars/ModelPieces.h"
#include "content/tracks/Dressing.h"
#include "engine/physics/Collider.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/track/TrackMarkers.h"

namespace content {

static const Brush steel{0x4A525C}, dark{0x24282E}, olive{0x5A6248}, red{0xE03424}, white{0xF2F4F6};

// ---- a rocket on its launcher

static void AddStandingRocket(MeshBuilder& builder) {
  constexpr float nozzleBottom = .6f, bodyBottom = 2, bodyHeight = 15, tipHeight = 4.4f;
  constexpr float radius = 1.25f, bandRadius = 1.28f;
  builder.Column({0, nozzleBottom, 0}, 1.5f, 1.15f, bodyBottom - nozzleBottom, 14, dark, Ends::Open);
  builder.Column({0, bodyBottom, 0}, radius, radius, bodyHeight, 16, white, Ends::Open);
  for (float y : {4.f, 9.f, 14.f}) builder.Column({0, y, 0}, bandRadius, bandRadius, .8f, 16, red, Ends::Open);
  builder.Column({0, bodyBottom + bodyHeight, 0}, radius, .08f, tipHeight, 16, red, Ends::Open);

  // Four fins
  for (int i = 0; i < 4; ++i) {
    const float angle = float(i) * Pi / 2;
    const Vector3 outward(std::sin(angle), 0, std::cos(angle));
    const Vector3 top = Vector3(0, 2.4f, 0) + outward * 1.2f, bottom = Vector3(0, .9f, 0) + outward * 2.6f;
    builder.Beam(top, bottom, .4f, red);
  }
}

// Adds the gantry beside the rocket: two masts with braces, and an arm to the rocket.
static void AddRocketGantry(MeshBuilder& builder) {
  constexpr float nearMast = 2.4f, farMast = 4.4f;  // x
  constexpr float height = 19, braceHeight = 2.6f;
  for (float x : {nearMast, farMast}) builder.Beam({x, 0, 0}, {x, height, 0}, .3f, steel);
  for (float y = 1; y < height - 1; y += braceHeight) builder.Beam({nearMast, y, 0}, {farMast, y + braceHeight, 0}, .16f, steel);
  builder.Box({2.2f, 12, 0}, {2, .25f, 1.2f}, steel);  // the arm
}

// The rocket is built at full size, then scaled down so that it also fits into areas below ground.
static Owned<SceneObject> MakeRocket(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("rocket");
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  builder.Box({0, -3, 0}, {7, 3.6f, 7}, {0x8C949C, Surface::Concrete});  // the foundation
  AddStandingRocket(builder);
  AddRocketGantry(builder);
  constexpr float scale = .3f;
  AddPiece(*root, "shape", std::move(mesh))->object->Transform()->SetLocalScale(Vector3(scale));
  return root;
}

// ---- a rocket on a lorry

static Owned<Mesh> MakeRocketLorry() {
  const Brush window{0x1A2028}, tailLamp{0xFF3020, Surface::Glow}, warningLamp{0xFFA020, Surface::Glow};
  constexpr float frameY = .9f, wheelRadius = .62f;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  builder.Box({0, frameY, -.6f}, {2.7f, .4f, 11}, dark);       // the frame
  builder.Box({0, frameY, 5.8f}, {2.8f, 2.4f, 2}, olive);      // the cab
  builder.Box({0, 2.1f, 5.85f}, {2.83f, .8f, 1.94f}, window);  // its windows
  for (float side : {-1.f, 1.f}) {
    builder.Beam({side, 1.2f, 1.5f}, {side * .7f, 3.6f, 2.6f}, .22f, steel);  // supports the rocket
    builder.Box({side * 1.1f, 1, -6.12f}, {.5f, .3f, .06f}, tailLamp);
    builder.Box({side, 3.4f, 5.4f}, {.5f, .3f, .3f}, warningLamp);
    const float wheelX = side * 1.15f;
    for (float z : {-4.8f, -3.4f, .4f, 5.3f})
      builder.Pipe({wheelX - .2f, wheelRadius, z}, {wheelX + .2f, wheelRadius, z}, wheelRadius, 14, dark, Ends::Closed);
  }
  return mesh;
}

// The rocket points forward. The rear end of its body is the origin, about which it is tilted.
static Owned<Mesh> MakeLyingRocket() {
  constexpr float bodyEnd = 8, tipMiddle = 8.6f, tipEnd = 9.1f, nozzleEnd = -.35f;  // z
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  const auto addPipe = [&](float from, float to, float radius, int sides, const Brush& paint) {
    builder.Pipe({0, 0, from}, {0, 0, to}, radius, sides, paint, Ends::Closed);
  };
  addPipe(0, bodyEnd, .85f, 16, white);
  for (float z : {.5f, 3.6f, 6.4f}) addPipe(z, z + .7f, .88f, 16, red);
  addPipe(bodyEnd, tipMiddle, .6f, 16, red);
  addPipe(tipMiddle, tipEnd, .3f, 12, red);
  addPipe(nozzleEnd, 0, .6f, 14, dark);
  for (float x : {-1.f, 1.f})
    for (float y : {-1.f, 1.f}) builder.Beam({x * .6f, y * .6f, .5f}, {x * 1.25f, y * 1.25f, 0}, .16f, red);  // a fin
  return mesh;
}

static Owned<SceneObject> MakeRocketOnWheels(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("rocket on wheels");
  AddPiece(*root, "lorry", MakeRocketLorry())->castsShadow = true;
  const Ref<Transform> rocketTransform = AddPiece(*root, "rocket", MakeLyingRocket())->object->Transform();
  rocketTransform->SetLocalPosition({0, 2.5f, -6.2f});
  rocketTransform->SetLocalEulerAngles({-16, 0, 0});  // tilted up, so that a player behind the lorry sees it
  for (auto& part : root->Children()) part->Transform()->SetLocalScale(Vector3(1.15f));
  AddSoftShadow(*root, {3.2f, 14}, /*centerZ=*/0);
  return root;
}

// ---- destinations

// The bomb stands on a pallet: two layers of cylinders below a clock.
static Owned<SceneObject> MakeBomb(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("bomb");
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  const Brush pallet{0x7C5630}, digits{0xFF3020, Surface::Glow};
  const auto addCylinder = [&](float x, float y, const Brush& paint) {
    constexpr float halfLength = 1.4f, radius = .36f;
    builder.Pipe({x, y, -halfLength}, {x, y, halfLength}, radius, 12, paint, Ends::Closed);
  };
  builder.Box({0, 0, 0}, {2.6f, .35f, 3.4f}, pallet);
  for (float x : {-.75f, 0.f, .75f}) addCylinder(x, .8f, red);
  for (float x : {-.4f, .4f}) addCylinder(x, 1.4f, olive);
  builder.Box({0, 1.75f, 0}, {1.3f, .6f, .7f}, dark);  // the clock
  builder.Box({0, 1.88f, -.37f}, {1, .34f, .05f}, digits);
  AddPiece(*root, "shape", std::move(mesh))->castsShadow = true;
  return root;
}

// The beacon consists of two beams of light beside the road, which are visible from afar and go out when the player gets there.
static Owned<SceneObject> MakeBeacon(const std::string&) {
  const Brush light{0x50F080, Surface::Glow};
  Owned<SceneObject> root = SceneObject::CreateTemplate("beacon");
  AddTriggerAcross(*root, "end zone", Vector3(0), /*length=*/4)->object->Add<EndZoneTrigger>();
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  for (float side : {-1.f, 1.f}) builder.Column({side * 9.4f, -5, 0}, .22f, .12f, /*height=*/70, 6, light, Ends::Open);
  AddPiece(*root->Child("end zone"), "light", std::move(mesh));  // child of the trigger, so that both are disabled together
  return root;
}

static const ResourceMaker rocket("Track/Rocket", &MakeRocket);
static const ResourceMaker rocketOnWheels("Track/RocketOnWheels", &MakeRocketOnWheels);
static const ResourceMaker bomb("Track/Bomb", &MakeBomb);
static const ResourceMaker beacon("Track/Beacon", &MakeBeacon);

}  // namespace content
