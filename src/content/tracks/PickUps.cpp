// Pick-ups on a road, for races without opponents: boost on the left branch of a fork, repairs in survival and endless races, and
// extra time in endless races. In races about flying, boost floats in the air behind ramps.
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/tracks/Dressing.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Collider.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/track/Collectable.h"
#include "game/race/track/CollectablePath.h"
#include "game/race/track/ContextualTrackObject.h"
#include "game/race/track/Paths.h"

using KovraEngine::ContextualTrackObject, KovraEngine::PointPath;

namespace content {

// ---- models of the pick-ups, with their origin in the middle

static void BuildBoost(MeshBuilder& builder) {  // a bottle
  const Brush blue{0x2A8CFF, Surface::Glow}, cap{0xE8EEF4};
  builder.Column({0, -.62f, 0}, .3f, .3f, .86f, 12, blue);
  builder.Column({0, .24f, 0}, .3f, .12f, .2f, 12, blue);
  builder.Column({0, .44f, 0}, .1f, .1f, .2f, 8, cap);
  builder.Column({0, -.3f, 0}, .315f, .315f, .16f, 12, cap, Ends::Open);
}

static void BuildRepair(MeshBuilder& builder) {  // a box with a cross on each side
  const Brush box{0xF2F4F0}, green{0x28D860, Surface::Glow};
  builder.Box({0, -.45f, 0}, Vector3(.9f), box);
  for (float side : {-.46f, .46f}) {
    builder.Box({side, -.12f, 0}, {.04f, .24f, .66f}, green);
    builder.Box({side, -.33f, 0}, {.04f, .66f, .24f}, green);
    builder.Box({0, -.12f, side}, {.66f, .24f, .04f}, green);
    builder.Box({0, -.33f, side}, {.24f, .66f, .04f}, green);
  }
}

static void BuildClock(MeshBuilder& builder) {
  const Brush face{0xFFF4D8, Surface::Glow}, rim{0xFFA81E}, hand{0x30343A};
  builder.Pipe({0, 0, -.12f}, {0, 0, .12f}, .55f, 20, rim, Ends::Closed);
  for (float side : {-1.f, 1.f}) {
    builder.Pipe({0, 0, side * .1f}, {0, 0, side * .14f}, .44f, 20, face, Ends::Closed);
    builder.Beam({0, 0, side * .16f}, {0, .34f, side * .16f}, .07f, hand);
    builder.Beam({0, 0, side * .16f}, {.22f, 0, side * .16f}, .07f, hand);
  }
  builder.Column({0, .55f, 0}, .1f, .1f, .14f, 8, rim);
}

namespace {
struct PickUp {
  const char* name;
  COLLECTABLE_TYPE type;
  float value;     // what the player gets. Boost: share of the boost meter; repairs: points of health; time: s
  uint32_t color;  // colour of the light that runs over the car
  void (*build)(MeshBuilder& builder);
};
}  // namespace

static const PickUp pickUps[] = {
    {"boost", COLLECTABLE_TYPE::Boost, .25f, 0x3C9CFF, &BuildBoost},
    {"boostBonus", COLLECTABLE_TYPE::Boost, 1, 0xFFC81E, &BuildBoost},
    {"repair", COLLECTABLE_TYPE::Health, 15, 0x28D860, &BuildRepair},
    {"clock", COLLECTABLE_TYPE::Time, 3, 0xFFA81E, &BuildClock},
};

static const ResourceMaker singlePickUps("Track/PickUp/*", [](const std::string& path) {
  const std::string name = BaseName(path);
  const auto* kind = std::ranges::find(pickUps, name, &PickUp::name);
  if (kind == std::end(pickUps)) throw std::invalid_argument("unknown pick-up: " + name);
  Owned<SceneObject> made = SceneObject::CreateTemplate(name);
  made->Add<engine::SphereCollider>()->SetRadius(1.9f);
  Ref<Collectable> collectable = made->Add<Collectable>();
  collectable->radius = 1.3f;
  collectable->collectableType = kind->type;
  collectable->value = kind->value;
  collectable->fxColor = Color::Hex(kind->color);
  Ref<SceneObject> turning = SceneObject::Create("turning", made.get());
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  kind->build(builder);
  AddPiece(*turning, "shape", std::move(mesh))->object->Transform()->SetLocalScale(Vector3(1.7f));  // visible from afar at speed
  turning->Add<Animator>()->SetController("pickUp");
  return made;
});

// ---- places of the pick-ups

namespace {
class PickUps : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> MakeRoadPickUps();
  Owned<SceneObject> MakeAirPickUps();

 private:
  // modes: flags of ContextualTrackObject::GameMode in which the pick-ups are there
  Ref<SceneObject> AddHolder(int modes);
  void AddRow(float from, float to, float d, int modes);
  void AddSingle(const char* pickUp, float z, float d, int modes);
};
}  // namespace

static Ref<Collectable> Load(const char* pickUp) { return Resources::Load<Collectable>(std::string("Track/PickUp/") + pickUp); }

Ref<SceneObject> PickUps::AddHolder(int modes) {
  const Ref<SceneObject> holder = SceneObject::Create("pick-ups", root.get());
  holder->Add<ContextualTrackObject>()->disableInModes = ~modes;
  return holder;
}

// Adds a row of boost pick-ups, with a bonus for collecting all of them.
void PickUps::AddRow(float from, float to, float d, int modes) {
  constexpr int sections = 4;  // the row follows the road in this many straight parts
  const Ref<SceneObject> row = SceneObject::Create("line", AddHolder(modes));
  std::vector<Vector3> points;
  for (int i = 0; i <= sections; ++i) points.push_back(piece.PositionAt(Lerp(from, to, float(i) / sections), d, /*h=*/1));
  row->Add<PointPath>()->points = KovraEngine::PointPathArray(points);
  const Ref<CollectablePath> path = row->Add<CollectablePath>();
  path->collectableTemplate = Load("boost");
  path->bonusTemplate = Load("boostBonus");
  path->rows = 5;  // number of pick-ups
  path->snapToGround = true;
}

void PickUps::AddSingle(const char* pickUp, float z, float d, int modes) {
  const Ref<CollectableSpawn> spawn = SceneObject::Create("spawn", AddHolder(modes))->Add<CollectableSpawn>();
  spawn->object->Transform()->SetLocalPosition(piece.PositionAt(z, d, /*h=*/1));
  spawn->collectableTemplate = Load(pickUp);
  spawn->snapToGround = true;
}

Owned<SceneObject> PickUps::MakeRoadPickUps() {
  using enum ContextualTrackObject::GameMode;
  constexpr int distanceModes = int(EndlessDistance) | int(Endless);  // such runs count as both modes
  constexpr int lastingModes = int(Survival) | distanceModes;         // the run lasts as long as the car
  // Boost lies on the road in all modes, except for races against opponents, lessons, and races in which boost floats in the air.
  constexpr int boostModes = ~(int(AIRace) | int(GhostRace) | int(TutorialRace) | int(AirTime));
  const float length = piece.length, side = dice.Side();
  switch (piece.shape) {
    case Shape::Fork: AddRow(length * .35f, length * .65f, -forkBranchOffset, boostModes); break;
    case Shape::Crest:
    case Shape::Dip: AddSingle("repair", length * .6f, side * 4.5f, lastingModes); break;
    case Shape::Jump: AddSingle("clock", length * .82f, side * 3, distanceModes); break;
    default: break;
  }
  return std::move(root);
}

// Creates boost along the path on which a fast car flies.
Owned<SceneObject> PickUps::MakeAirPickUps() {
  constexpr float start = jumpRampEnd - 4;  // z; just before the ramp's end
  constexpr float height = 1.4f;            // m above the ramp
  constexpr float slope = -4;               // degrees; negative: upwards
  constexpr float carSpeed = 62;            // m/s
  const Ref<SceneObject> flight = SceneObject::Create("flight", root.get());
  flight->Transform()->SetLocalPosition(piece.PositionAt(start, piece.rampProfile.center, height));
  flight->Transform()->SetLocalEulerAngles({slope, piece.Yaw(start) * Rad2Deg, 0});
  const Ref<KovraEngine::TrajectoryPath> path = flight->Add<KovraEngine::TrajectoryPath>();
  path->force = carSpeed;  // despite its name, `force` is a speed
  const Ref<CollectablePath> row = flight->Add<CollectablePath>();
  row->collectableTemplate = Load("boost");
  row->rows = 3;  // number of pick-ups
  row->timeRange = {.3f, .85f};
  return std::move(root);
}

static const ResourceMaker onTheRoad("Track/PickUps/*", MakerOf(&PickUps::MakeRoadPickUps)),
    inTheAir("Track/PickUpsInTheAir/*", MakerOf(&PickUps::MakeAirPickUps));

}  // namespace content
