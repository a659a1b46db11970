// Films of rolling starts whose cameras move as the player's car advances.
#include <optional>
#include "content/tracks/OpeningFilms.h"
#include "game/race/cameras/RSCameraRig.h"

using KovraEngine::RSCameraRig, KovraEngine::RSMotionFlow;

namespace content {

namespace {
// A camera movement: while the car drives from `from` to `to`, the camera moves from eyeFrom to eyeTo. It always looks at the
// player's car. The player starts at z = 90, shortly after the beginning of each film's first shot, and the cars to take down stand
// 85 m ahead.
struct Shot {
  float from;  // z of the car
  float to;
  Vector3 eyeFrom;  // position of the camera: m to the right of the player's lane, up, and along the road
  Vector3 eyeTo;
  float fieldOfViewFrom;  // degrees
  float fieldOfViewTo;
  std::optional<float> slowFrom;  // fraction of the way after which slow motion begins, if there is any
  bool hasTitle = false;          // shows the race's title
};
}  // namespace

static Ref<RSMotionFlow> AddShot(SceneObject& rig, const Piece& piece, const Shot& shot) {
  SceneObject& root = *SceneObject::Create("shot", &rig);
  const Ref<RSMotionFlow> flow = root.Add<RSMotionFlow>();
  flow->SegmentEntrance = AddMarker(root, "entrance", {0, 0, shot.from});
  flow->SegmentExit = AddMarker(root, "exit", {0, 0, shot.to});
  flow->locatorA = AddMarker(root, "A", FilmPosition(piece, shot.eyeFrom));
  flow->locatorB = AddMarker(root, "B", FilmPosition(piece, shot.eyeTo));
  flow->leadInCurve = Curve::Constant(1);  // a cut
  flow->FOVCurve = Curve::Linear(0, shot.fieldOfViewFrom, 1, shot.fieldOfViewTo);
  flow->ambientRumble = 1.5f;
  if (shot.hasTitle) {
    flow->superTag = "title";
    flow->superDuration = titleDuration;
  }
  if (!shot.slowFrom) return flow;
  flow->HasSlowMoPhase = true;
  flow->slowMoInPoint = *shot.slowFrom;
  flow->slowMoDuration = 1.5f;
  flow->timeScaleCurve = Curve::Lines({{0, 1}, {.15f, .22f}, {.8f, .22f}, {1, 1}});
  return flow;
}

static Ref<RSCameraRig> AddRig(SceneObject& parent, const Piece& piece, std::initializer_list<Shot> shots) {
  const Ref<RSCameraRig> rig = SceneObject::Create("rig", &parent)->Add<RSCameraRig>();
  rig->UseManualOpponentSpawns = false;
  for (const Shot& shot : shots) rig->rsMotionStack.push_back(AddShot(*rig->object, piece, shot));
  return rig;
}

// Adds a film from the right edge of the road, then from above its left edge.
static Ref<RSCameraRig> AddRoadsideRig(SceneObject& parent, const Piece& piece) {
  const Shot fromEdge{.from = 80,
      .to = 132,
      .eyeFrom = {rightRoadEdge, 2, 126},
      .eyeTo = {rightRoadEdge, 1.8f, 131},
      .fieldOfViewFrom = 46,
      .fieldOfViewTo = 36,
      .slowFrom = .62f,
      .hasTitle = true};
  const Shot fromAbove{
      .from = 132, .to = 200, .eyeFrom = {-6, 5.5f, 150}, .eyeTo = {-2.5f, 3, 196}, .fieldOfViewFrom = 48, .fieldOfViewTo = 62};
  return AddRig(parent, piece, {fromEdge, fromAbove});
}

// Adds a film whose camera comes down from high above the road, then moves along the road's edge.
static Ref<RSCameraRig> AddCraneRig(SceneObject& parent, const Piece& piece) {
  const float emptyEdge = EmptyRoadEdge(piece);
  const Shot descent{.from = 80,
      .to = 130,
      .eyeFrom = {0, 16, 146},
      .eyeTo = {1.5f, 3.6f, 150},
      .fieldOfViewFrom = 50,
      .fieldOfViewTo = 34,
      .hasTitle = true};
  const Shot fromEdge{.from = 130,
      .to = 200,
      .eyeFrom = {emptyEdge, .9f, 160},
      .eyeTo = {emptyEdge, 1.3f, 204},
      .fieldOfViewFrom = 40,
      .fieldOfViewTo = 58,
      .slowFrom = .3f};
  return AddRig(parent, piece, {descent, fromEdge});
}

// Adds a film whose camera moves along close to the car, then ahead of the car, above the road.
static Ref<RSCameraRig> AddCloseRig(SceneObject& parent, const Piece& piece) {
  const Shot alongside{.from = 80,
      .to = 124,
      .eyeFrom = {5.4f, 2.2f, 102},
      .eyeTo = {5, 2.1f, 128},
      .fieldOfViewFrom = 50,
      .fieldOfViewTo = 40,
      .slowFrom = .4f,
      .hasTitle = true};
  const Shot fromAbove{
      .from = 124, .to = 198, .eyeFrom = {-5, 5.4f, 164}, .eyeTo = {-1.5f, 3.8f, 196}, .fieldOfViewFrom = 42, .fieldOfViewTo = 58};
  return AddRig(parent, piece, {alongside, fromAbove});
}

std::vector<Ref<RSCameraRig>> AddRigFilms(SceneObject& parent, const Piece& piece) {
  return {AddRoadsideRig(parent, piece), AddCraneRig(parent, piece), AddCloseRig(parent, piece)};
}

}  // namespace content
