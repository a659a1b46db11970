// What stands at the destinations of the Siberian series: rockets, a bomb, and the beacon that marks the place.
#include "content/cars/ModelPieces.h"
#include "content/tracks/Dressing.h"
#include "engine/physics/Collider.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/track/TrackMarkers.h"

namespace content {

static const Brush green{0x50F080, Surface::Glow}, steel{0x4A525C}, dark{0x24282E}, olive{0x5A6248}, red{0xE03424}, white{0xF2F4F6};

// Creates a rocket on its launcher. It is built at full size, then scaled down so that it also fits into areas below ground.
static Owned<SceneObject> MakeRocket(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("rocket");
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  builder.Box({0, -3, 0}, {7, 3.6f, 7}, {0x8C949C, Surface::Concrete});
  // The rocket: nozzle, body with red bands, tip and fins
  builder.Column({0, .6f, 0}, 1.5f, 1.15f, 1.4f, 14, dark, Ends::Open);
  builder.Column({0, 2, 0}, 1.25f, 1.25f, 15, 16, white, Ends::Open);
  for (float h : {4.f, 9.f, 14.f}) builder.Column({0, h, 0}, 1.28f, 1.28f, .8f, 16, red, Ends::Open);
  builder.Column({0, 17, 0}, 1.25f, .08f, 4.4f, 16, red, Ends::Open);
  for (int i = 0; i < 4; ++i) {
    const float angle = float(i) * Pi / 2;
    const Vector3 outward(std::sin(angle), 0, std::cos(angle));
    builder.Beam(Vector3(0, 2.4f, 0) + outward * 1.2f, Vector3(0, .9f, 0) + outward * 2.6f, .4f, red);
  }
  // The gantry beside it: two masts with braces, and an arm to the rocket
  for (float x : {-1.f, 1.f}) builder.Beam({x + 3.4f, 0, 0}, {x + 3.4f, 19, 0}, .3f, steel);
  for (float h = 1; h < 18; h += 2.6f) builder.Beam({2.4f, h, 0}, {4.4f, h + 2.6f, 0}, .16f, steel);
  builder.Box({2.2f, 12, 0}, {2, .25f, 1.2f}, steel);
  constexpr float scale = .3f;
  AddPiece(*root, "shape", std::move(mesh))->object->Transform()->SetLocalScale(Vector3(scale));
  return root;
}

// Creates a lorry with a rocket, which is tilted up so that a player behind the lorry sees it.
static Owned<SceneObject> MakeRocketOnWheels(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("rocket on wheels");
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  // Chassis, cab and windows of the lorry
  builder.Box({0, .9f, -.6f}, {2.7f, .4f, 11}, dark);
  builder.Box({0, .9f, 5.8f}, {2.8f, 2.4f, 2}, olive);
  builder.Box({0, 2.1f, 5.85f}, {2.83f, .8f, 1.94f}, {0x1A2028});
  for (float x : {-1.f, 1.f}) {
    builder.Beam({x, 1.2f, 1.5f}, {x * .7f, 3.6f, 2.6f}, .22f, steel);                // support of the rocket
    builder.Box({x * 1.1f, 1, -6.12f}, {.5f, .3f, .06f}, {0xFF3020, Surface::Glow});  // tail lamp
    builder.Box({x, 3.4f, 5.4f}, {.5f, .3f, .3f}, {0xFFA020, Surface::Glow});         // warning lamp
    for (float z : {-4.8f, -3.4f, .4f, 5.3f})
      builder.Pipe({x * 1.15f - .2f, .62f, z}, {x * 1.15f + .2f, .62f, z}, .62f, 14, dark, Ends::Closed);
  }
  AddPiece(*root, "lorry", std::move(mesh))->castsShadow = true;

  Owned<Mesh> body(new Mesh);
  MeshBuilder rocket(*body, MeshBuilder::Kind::Moving);
  // Body with red bands, tip, nozzle and fins of the rocket
  rocket.Pipe({0, 0, 0}, {0, 0, 8}, .85f, 16, white, Ends::Closed);
  for (float z : {.5f, 3.6f, 6.4f}) rocket.Pipe({0, 0, z}, {0, 0, z + .7f}, .88f, 16, red, Ends::Closed);
  rocket.Pipe({0, 0, 8}, {0, 0, 8.6f}, .6f, 16, red, Ends::Closed);
  rocket.Pipe({0, 0, 8.6f}, {0, 0, 9.1f}, .3f, 12, red, Ends::Closed);
  rocket.Pipe({0, 0, -.35f}, {0, 0, 0}, .6f, 14, dark, Ends::Closed);
  for (float x : {-1.f, 1.f})
    for (float y : {-1.f, 1.f}) rocket.Beam({x * .6f, y * .6f, .5f}, {x * 1.25f, y * 1.25f, 0}, .16f, red);
  const Ref<Transform> rocketTransform = AddPiece(*root, "rocket", std::move(body))->object->Transform();
  rocketTransform->SetLocalPosition({0, 2.5f, -6.2f});
  rocketTransform->SetLocalEulerAngles({-16, 0, 0});
  for (auto& part : root->Children()) part->Transform()->SetLocalScale(Vector3(1.15f));
  AddSoftShadow(*root, {3.2f, 14}, /*centreZ=*/0);
  return root;
}

// Creates a bomb, which stands behind a lorry: cylinders below a clock.
static Owned<SceneObject> MakeBomb(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("bomb");
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  builder.Box({0, 0, 0}, {2.6f, .35f, 3.4f}, {0x7C5630});
  for (float x : {-.75f, 0.f, .75f}) builder.Pipe({x, .8f, -1.4f}, {x, .8f, 1.4f}, .36f, 12, red, Ends::Closed);
  for (float x : {-.4f, .4f}) builder.Pipe({x, 1.4f, -1.4f}, {x, 1.4f, 1.4f}, .36f, 12, olive, Ends::Closed);
  builder.Box({0, 1.75f, 0}, {1.3f, .6f, .7f}, dark);
  builder.Box({0, 1.88f, -.37f}, {1, .34f, .05f}, {0xFF3020, Surface::Glow});
  AddPiece(*root, "shape", std::move(mesh))->castsShadow = true;
  return root;
}

// Creates two beams of light beside the road, which are visible from afar and go out when the player gets there.
static Owned<SceneObject> MakeBeacon(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("beacon");
  AddTriggerAcross(*root, "end zone", Vector3(0), /*length=*/4)->object->Add<EndZoneTrigger>();
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  for (float side : {-1.f, 1.f}) builder.Column({side * 9.4f, -5, 0}, .22f, .12f, 70, 6, green, Ends::Open);
  AddPiece(*root->Child("end zone"), "light", std::move(mesh));  // the trigger switches itself off, and the light with it
  return root;
}

static const ResourceMaker rocket("Track/Rocket", &MakeRocket), onWheels("Track/RocketOnWheels", &MakeRocketOnWheels),
    bomb("Track/Bomb", &MakeBomb), beacon("Track/Beacon", &MakeBeacon);

}  // namespace content
