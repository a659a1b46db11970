#include "content/tracks/Destinations.h"
#include "content/cars/ModelPieces.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/Scheme.h"
#include "content/tracks/Stories.h"
#include "engine/physics/Collider.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/session/TriggerRaceEnd.h"
#include "game/race/setpieces/Runaway.h"
#include "game/race/track/ContextualTrackObject.h"
#include "game/race/track/FilledWhenNear.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/Triggers.h"

using KovraEngine::ContextualTrackObject;

namespace content {

static const Brush green{0x50F080, Surface::Glow}, steel{0x4A525C}, dark{0x24282E}, olive{0x5A6248}, red{0xE03424}, white{0xF2F4F6};

// ---- things

// Creates a rocket on its launcher. It is built at full size, then scaled down to fit below ground.
static Owned<SceneObject> MakeRocket(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("rocket");
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  builder.Box({0, -3, 0}, {7, 3.6f, 7}, {0x8C949C, Surface::Concrete});
  builder.Column({0, .6f, 0}, 1.5f, 1.15f, 1.4f, 14, dark, Ends::Open);
  builder.Column({0, 2, 0}, 1.25f, 1.25f, 15, 16, white, Ends::Open);
  for (float h : {4.f, 9.f, 14.f}) builder.Column({0, h, 0}, 1.28f, 1.28f, .8f, 16, red, Ends::Open);
  builder.Column({0, 17, 0}, 1.25f, .08f, 4.4f, 16, red, Ends::Open);
  for (int i = 0; i < 4; ++i) {
    const float angle = float(i) * Pi / 2;
    const Vector3 outward(std::sin(angle), 0, std::cos(angle));
    builder.Beam(Vector3(0, 2.4f, 0) + outward * 1.2f, Vector3(0, .9f, 0) + outward * 2.6f, .4f, red);
  }
  for (float x : {-1.f, 1.f}) builder.Beam({x + 3.4f, 0, 0}, {x + 3.4f, 19, 0}, .3f, steel);
  for (float h = 1; h < 18; h += 2.6f) builder.Beam({2.4f, h, 0}, {4.4f, h + 2.6f, 0}, .16f, steel);
  builder.Box({2.2f, 12, 0}, {2, .25f, 1.2f}, steel);
  constexpr float scaleBelowGround = .3f;
  AddPiece(*root, "shape", std::move(mesh))->object->Transform()->SetLocalScale(Vector3(scaleBelowGround));
  return root;
}

// Creates a rocket on a lorry, raised so that it is visible from behind.
static Owned<SceneObject> MakeRocketOnWheels(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("rocket on wheels");
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  builder.Box({0, .9f, -.6f}, {2.7f, .4f, 11}, dark);
  builder.Box({0, .9f, 5.8f}, {2.8f, 2.4f, 2}, olive);
  builder.Box({0, 2.1f, 5.85f}, {2.83f, .8f, 1.94f}, {0x1A2028});
  for (float x : {-1.f, 1.f}) {
    builder.Beam({x, 1.2f, 1.5f}, {x * .7f, 3.6f, 2.6f}, .22f, steel);
    builder.Box({x * 1.1f, 1, -6.12f}, {.5f, .3f, .06f}, {0xFF3020, Surface::Glow});
    builder.Box({x, 3.4f, 5.4f}, {.5f, .3f, .3f}, {0xFFA020, Surface::Glow});
    for (float z : {-4.8f, -3.4f, .4f, 5.3f})
      builder.Pipe({x * 1.15f - .2f, .62f, z}, {x * 1.15f + .2f, .62f, z}, .62f, 14, dark, Ends::Closed);
  }
  AddPiece(*root, "lorry", std::move(mesh))->castsShadow = true;

  Owned<Mesh> body(new Mesh);
  MeshBuilder rocket(*body, MeshBuilder::Kind::Moving);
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

// Creates a bomb that a lorry hides: cylinders below a clock.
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

// Creates a beam of light that is visible from afar, and goes out when the player gets there.
static Owned<SceneObject> MakeBeacon(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("beacon");
  AddTriggerAcross(*root, "end zone", Vector3(0), /*length=*/4)->object->Add<EndZoneTrigger>();
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  for (float side : {-1.f, 1.f}) builder.Column({side * 9.4f, -5, 0}, .22f, .12f, 70, 6, green, Ends::Open);
  AddPiece(*root->Child("end zone"), "light", std::move(mesh));
  return root;
}

static const ResourceMaker rocket("Track/Rocket", &MakeRocket), onWheels("Track/RocketOnWheels", &MakeRocketOnWheels),
    bomb("Track/Bomb", &MakeBomb), beacon("Track/Beacon", &MakeBeacon);

// ---- where they are

namespace {
struct Thing {
  const char* path;
  float z;      // m along the road
  float d;      // m to the right of its middle
  float h = 0;  // m above it
};
struct Destination {
  NODE_ID story;
  std::vector<Thing> things;
};
}  // namespace

static const std::vector<Destination>& Destinations() {
  static const std::vector<Destination> all{
      {Story::convoy,
          {{"Track/Beacon", 14, 0}, {"Track/ArmyLorry", 34, 8.2f}, {"Track/ArmyLorry", 46, 8.2f}, {"Track/ArmyLorry", 58, 8.2f},
              {"Track/ArmyLorry", 66, -8}, {"Track/Mast", 22, 14}}},
      {Story::bomb, {{"Track/Beacon", 14, 0}, {"Track/Bomb", 40, 7.6f}, {"Track/ArmyLorry", 50, 8.2f}}},
      {Story::rockets,
          {{"Track/Beacon", 14, 0}, {"Track/Rocket", 30, 9.4f, .1f}, {"Track/Rocket", 42, 9.4f, .1f},
              {"Track/Rocket", 36, -9.4f, .1f}}},
  };
  return all;
}

void AddDestinations(SceneObject& runOut, const Piece& piece) {
  constexpr float besideRoad = 10;  // m; further out, areas without sky have rock
  for (const Destination& destination : Destinations()) {
    const Ref<SceneObject> holder = SceneObject::Create("destination", &runOut);
    LimitToStory(*holder, destination.story);
    const Ref<FilledWhenNear> contents = holder->Add<FilledWhenNear>();
    for (const Thing& thing : destination.things) {
      const bool hasRoom = HasSky(piece.area) || std::abs(thing.d) < besideRoad;
      if (hasRoom)
        contents->things.push_back({thing.path, piece.PositionAt(thing.z, thing.d, thing.h), piece.Yaw(thing.z) * Rad2Deg});
    }
  }
}

void AddRunaway(SceneObject& level) {
  const Ref<SceneObject> rocket = Resources::Load<SceneObject>("Track/RocketOnWheels")->Copy(&level);
  rocket->Add<KovraEngine::Runaway>()->race = "HeroEscort_Round_05_Race02";  // "Catch the missile"
}

void AddArrival(SceneObject& level) {
  // Races against the clock end this many m before the finish line; races against opponents end at the line itself.
  constexpr float distance = 4;
  const Ref<SceneObject> holder = SceneObject::Create("arrival", &level);
  holder->Add<ContextualTrackObject>()->disableInModes =
      ~int(ContextualTrackObject::GameMode::TimeTrial);  // only in races against the clock
  const Ref<TriggerRaceEnd> end = holder->Add<TriggerRaceEnd>();
  end->PlayStandardVictorySequence = true;
  const Ref<DistanceTriggerer> trigger = holder->Add<DistanceTriggerer>();
  trigger->m_Distance = -distance;
  trigger->m_Triggerables = {end};
}

}  // namespace content
