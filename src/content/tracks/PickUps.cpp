// Pick-ups on a road, for races without opponents: boost on the left branch of a fork, repairs in survival and endless races, and
// extra time in endless races. In races about flying, boost floats in the air after ramps.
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

// ---- models of the pick-ups. Their origin is in the middle; lengths are in m. A column has a lower radius, an upper radius, and a
// height.

// A bottle with a cap and a label.
static void BuildBoost(MeshBuilder& builder) {
  const Brush blue{0x2A8CFF, Surface::Glow}, white{0xE8EEF4};
  builder.Column({0, -.62f, 0}, .3f, .3f, .86f, 12, blue);
  builder.Column({0, .24f, 0}, .3f, .12f, .2f, 12, blue);  // shoulder
  builder.Column({0, .44f, 0}, .1f, .1f, .2f, 8, white);   // cap
  builder.Column({0, -.3f, 0}, .315f, .315f, .16f, 12, white, Ends::Open);
}

// A box with a cross on each side.
static void BuildRepair(MeshBuilder& builder) {
  constexpr float boxSize = .9f, barLength = .66f, barWidth = .24f, thickness = .04f;
  constexpr float acrossY = -.12f, uprightY = -.33f;  // y at which the bars of a cross begin
  const Brush white{0xF2F4F0}, green{0x28D860, Surface::Glow};
  builder.Box({0, -boxSize / 2, 0}, Vector3(boxSize), white);
  for (float side : {-.46f, .46f}) {
    builder.Box({side, acrossY, 0}, {thickness, barWidth, barLength}, green);
    builder.Box({side, uprightY, 0}, {thickness, barLength, barWidth}, green);
    builder.Box({0, acrossY, side}, {barLength, barWidth, thickness}, green);
    builder.Box({0, uprightY, side}, {barWidth, barLength, thickness}, green);
  }
}

// A clock with a face on either side.
static void BuildClock(MeshBuilder& builder) {
  const Brush face{0xFFF4D8, Surface::Glow}, rim{0xFFA81E}, hand{0x30343A};
  builder.Pipe({0, 0, -.12f}, {0, 0, .12f}, /*radius=*/.55f, 20, rim, Ends::Closed);
  for (float side : {-1.f, 1.f}) {
    const Vector3 middle(0, 0, side * .16f), top(0, .34f, side * .16f), right(.22f, 0, side * .16f);
    builder.Pipe({0, 0, side * .1f}, {0, 0, side * .14f}, /*radius=*/.44f, 20, face, Ends::Closed);
    builder.Beam(middle, top, /*thickness=*/.07f, hand);
    builder.Beam(middle, right, /*thickness=*/.07f, hand);
  }
  builder.Column({0, .55f, 0}, .1f, .1f, .14f, 8, rim);  // knob
}

static Owned<SceneObject> MakePickUp(const std::string& path) {
  struct PickUp {
    const char* name;
    COLLECTABLE_TYPE type;
    float value;     // what the player gets. Boost: share of the boost meter; repairs: points of health; time: s
    uint32_t color;  // colour of the light that runs over the car
    void (*build)(MeshBuilder& builder);
  };
  static constexpr PickUp pickUps[] = {
      {"boost", COLLECTABLE_TYPE::Boost, .25f, 0x3C9CFF, &BuildBoost},
      {"boostBonus", COLLECTABLE_TYPE::Boost, 1, 0xFFC81E, &BuildBoost},
      {"repair", COLLECTABLE_TYPE::Health, 15, 0x28D860, &BuildRepair},
      {"clock", COLLECTABLE_TYPE::Time, 3, 0xFFA81E, &BuildClock},
  };
  const std::string name = BaseName(path);
  const PickUp* const pickUp = std::ranges::find(pickUps, name, &PickUp::name);
  if (pickUp == std::end(pickUps)) throw std::invalid_argument("unknown pick-up: " + name);

  Owned<SceneObject> made = SceneObject::CreateTemplate(name);
  made->Add<engine::SphereCollider>()->SetRadius(1.9f);
  const Ref<Collectable> collectable = made->Add<Collectable>();
  collectable->radius = 1.3f;
  collectable->collectableType = pickUp->type;
  collectable->value = pickUp->value;
  collectable->fxColor = Color::Hex(pickUp->color);

  const Ref<SceneObject> turning = SceneObject::Create("turning", made.get());
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  pickUp->build(builder);
  constexpr float scale = 1.7f;  // so that it is visible from afar at speed
  AddPiece(*turning, "shape", std::move(mesh))->object->Transform()->SetLocalScale(Vector3(scale));
  turning->Add<Animator>()->SetController("pickUp");
  return made;
}
static const ResourceMaker singlePickUps("Track/PickUp/*", &MakePickUp);

static Ref<Collectable> LoadPickUp(const char* name) { return Resources::Load<Collectable>(std::string("Track/PickUp/") + name); }

// ---- places of the pick-ups

namespace {
class PickUps : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> MakeRoadPickUps();
  Owned<SceneObject> MakeAirPickUps();

 private:
  // Adds an object for pick-ups that certain races don't have. excludedModes: see ContextualTrackObject::disableInModes
  Ref<SceneObject> AddHolder(int excludedModes);
  void AddBoostRow(SceneObject& holder, float from, float to, float d);  // from, to: z
  void AddSingle(SceneObject& holder, const char* pickUp, float z, float d);
};
}  // namespace

Ref<SceneObject> PickUps::AddHolder(int excludedModes) {
  const Ref<SceneObject> holder = SceneObject::Create("pick-ups", root.get());
  holder->Add<ContextualTrackObject>()->disableInModes = excludedModes;
  return holder;
}

// Adds a row of boost pick-ups, with a bonus for collecting all of them.
void PickUps::AddBoostRow(SceneObject& holder, float from, float to, float d) {
  constexpr int sections = 4;  // the row follows the road in this many straight parts
  const Ref<SceneObject> row = SceneObject::Create("line", &holder);
  std::vector<Vector3> points;
  for (int i = 0; i <= sections; ++i) points.push_back(piece.PositionAt(Lerp(from, to, float(i) / sections), d, /*h=*/1));
  row->Add<PointPath>()->points = KovraEngine::PointPathArray(points);
  const Ref<CollectablePath> path = row->Add<CollectablePath>();
  path->collectableTemplate = LoadPickUp("boost");
  path->bonusTemplate = LoadPickUp("boostBonus");
  path->rows = 5;  // number of pick-ups
  path->snapToGround = true;
}

void PickUps::AddSingle(SceneObject& holder, const char* pickUp, float z, float d) {
  const Ref<CollectableSpawn> spawn = SceneObject::Create("spawn", &holder)->Add<CollectableSpawn>();
  spawn->object->Transform()->SetLocalPosition(piece.PositionAt(z, d, /*h=*/1));
  spawn->collectableTemplate = LoadPickUp(pickUp);
  spawn->snapToGround = true;
}

Owned<SceneObject> PickUps::MakeRoadPickUps() {
  using enum ContextualTrackObject::GameMode;
  constexpr int distanceModes = int(EndlessDistance) | int(Endless);  // such runs count as both modes
  constexpr int lastingModes = int(Survival) | distanceModes;         // the run lasts as long as the car
  constexpr int racesWithoutBoost = int(AIRace) | int(GhostRace) | int(TutorialRace) | int(AirTime);  // AirTime: boost in the air
  const float length = piece.length;
  const float side = dice.Side();
  switch (piece.shape) {
    case Shape::Fork: AddBoostRow(*AddHolder(racesWithoutBoost), length * .35f, length * .65f, -forkBranchOffset); break;
    case Shape::Crest:
    case Shape::Dip: AddSingle(*AddHolder(~lastingModes), "repair", length * .6f, side * 4.5f); break;
    case Shape::Jump: AddSingle(*AddHolder(~distanceModes), "clock", length * .82f, side * 3); break;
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
  row->collectableTemplate = LoadPickUp("boost");
  row->rows = 3;                 // number of pick-ups
  row->timeRange = {.3f, .85f};  // part of the flight path on which the pick-ups are placed
  return std::move(root);
}

static const ResourceMaker onTheRoad("Track/PickUps/*", MakerOf(&PickUps::MakeRoadPickUps)),
    inTheAir("Track/PickUpsInTheAir/*", MakerOf(&PickUps::MakeAirPickUps));

}  // namespace content
