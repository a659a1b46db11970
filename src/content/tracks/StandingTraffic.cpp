// Parked cars at the roadside, and a lorry that has broken down and blocks a lane. BreakdownModels.cpp makes its model.
#include "content/tracks/Choices.h"
#include "content/tracks/PieceTemplateParts.h"
#include "core/TextHash.h"
#include "engine/storage/Resources.h"
#include "game/race/track/ContextualTrackObject.h"
#include "game/race/track/FilledWhenNear.h"
#include "game/race/traffic/CivilianRoadBlock.h"
#include "game/race/traffic/TrafficNode.h"

using KovraEngine::CivilianRoadBlock, KovraEngine::ContextualTrackObject;

namespace content {

namespace {
class StandingTraffic {
 public:
  StandingTraffic(SceneObject& root, const Piece& piece)
      : piece(piece), choices(root, "standing traffic"), dice(int32_t(TextHash(root.name))) {}
  void Add(const LaneNodes& lanes);

 private:
  struct Place {
    float z;         // m along the road
    float d;         // m to the right of the road's middle
    float h = .02f;  // m above the road; leaves a small gap
  };
  void Put(FilledWhenNear& choice, const std::string& model, const Place& place);
  void AddParkedCars(float side);  // side: -1 left, 1 right
  void AddBreakdown(const LaneNodes& lanes);
  void AddRoadBlock(SceneObject& breakdown, float z, const LaneNodes& lanes);

  static constexpr int notInLessons = int(ContextualTrackObject::GameMode::TutorialRace);
  const Piece& piece;
  Choices choices;
  Dice dice;  // gives each piece the same random numbers every time
};
}  // namespace

// Adds an object to a choice. It is created when the player comes near, if the race has selected this choice.
void StandingTraffic::Put(FilledWhenNear& choice, const std::string& model, const Place& place) {
  Resources::Load<SceneObject>(model);           // preloads it while the player waits anyway
  const float turn = place.d < 0 ? 180.f : 0.f;  // degrees; on the left, vehicles face the player
  const float yaw = piece.Yaw(place.z) * Rad2Deg + turn;
  choice.things.push_back({model, piece.PositionAt(place.z, place.d, place.h), yaw});
}

// Adds two parked cars at the end of the piece, where no loose things lie. Some pieces get none.
void StandingTraffic::AddParkedCars(float side) {
  // This choice is added even if no cars are parked here, so that each piece has the same number of choices.
  FilledWhenNear& choice = *choices.Add(side < 0 ? "parked on the left" : "parked on the right", notInLessons);
  // No cars park on the inside of a bend: at its end the road turns back, and cars drift outwards to this side.
  const Shape bendToThisSide = side < 0 ? Shape::BendLeft : Shape::BendRight;
  if (piece.area == Area::Tunnel || piece.shape == bendToThisSide) return;

  static constexpr const char* models[] = {"Hatch", "Saloon", "Pickup", "Van"};
  const bool isInTown = piece.area == Area::Downtown;
  const int modelCount = isInTown ? 2 : 4;                 // only the first two fit beside the pavement in town
  const float roadsideDistance = isInTown ? 7.55f : 7.9f;  // m from the road's middle
  for (float distanceFromEnd : {12.f, 4.5f}) {
    const std::string model = models[dice.Pick(modelCount)];
    Put(choice, "Vehicle/Parked/" + model, {.z = piece.length - distanceFromEnd, .d = side * roadsideDistance});
  }
}

// Adds a lorry that has broken down on the right, with its oil, cones and barriers. Traffic stops before it gets there.
void StandingTraffic::AddBreakdown(const LaneNodes& lanes) {
  FilledWhenNear& choice = *choices.Add("breakdown", notInLessons);
  const float lorryZ = piece.length - 34;
  Put(choice, "Track/Lorry", {.z = lorryZ, .d = 4.4f});

  // The oil runs along the road beside the lorry, where all cars drive.
  for (int i = 0; i < 5; ++i) Put(choice, "Track/Oil", {.z = lorryZ - 2 + 2.6f * float(i), .d = i % 2 ? .8f : 1.7f});

  // m from the road to the middle of a cone and of a barrier: half of their heights in LooseThingModels.cpp, and a small gap
  constexpr float coneHeight = .41f, barrierHeight = .59f;
  for (int i = 0; i < 6; ++i)  // a row of cones that leads away from the verge
    Put(choice, "Track/Things/cone", {.z = lorryZ - 30 + 4 * float(i), .d = 6.2f - .75f * float(i), .h = coneHeight});
  for (float d : {3.3f, 5.4f}) Put(choice, "Track/Things/barrier", {.z = lorryZ - 8, .d = d, .h = barrierHeight});
  AddRoadBlock(*choice.object, lorryZ - 12, lanes);
}

// Makes traffic slow down ahead of this z, and stop at the nodes around it.
void StandingTraffic::AddRoadBlock(SceneObject& breakdown, float z, const LaneNodes& lanes) {
  constexpr float slowdownDistance = 45, blockedDistance = 20;  // m
  const Ref<SceneObject> roadBlock = SceneObject::Create("road block", &breakdown);
  roadBlock->Transform()->SetLocalPosition(piece.PositionAt(z, /*d=*/4));
  const Ref<CivilianRoadBlock> block = roadBlock->Add<CivilianRoadBlock>();
  block->slowdownRadius = slowdownDistance;
  for (const Ref<KovraEngine::TrafficNode>& node : lanes) {
    const float offset = node->object->Transform()->LocalPosition().z - z;
    if (offset > -blockedDistance && offset <= blockedDistance) block->affectedNodes.push_back(node);
  }
}

void StandingTraffic::Add(const LaneNodes& lanes) {
  choices.Add("nothing");
  AddParkedCars(1);
  AddParkedCars(-1);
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
