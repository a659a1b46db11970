// Films of rolling starts whose cameras move as the player's car advances.
#include <optional>
#include "content/tracks/OpeningFilms.h"
#include "game/race/cameras/RSCameraRig.h"

using KovraEngine::RSCameraRig, KovraEngine::RSMotionFlow;

namespace content {

namespace {
// Where the camera is when the player's car reaches a point of the road. The camera always looks at the car.
struct View {
  float carZ;         // m along the road
  Vector3 eye;        // place of the camera, see OpeningFilms.h
  float fieldOfView;  // degrees
};
// A camera movement between two views. The player starts at z = 90, shortly after the beginning of each film's first shot, and the
// cars to take down stand 85 m ahead.
struct Shot {
  View from;
  View to;
  std::optional<float> slowFrom;  // fraction of the way after which slow motion begins, if there is any
  bool hasTitle = false;          // shows the race's title
};
}  // namespace

static Ref<RSMotionFlow> AddShot(SceneObject& rig, const Piece& piece, const Shot& shot) {
  SceneObject& root = *SceneObject::Create("shot", &rig);
  const Ref<RSMotionFlow> flow = root.Add<RSMotionFlow>();
  flow->SegmentEntrance = AddMarker(root, "entrance", {0, 0, shot.from.carZ});
  flow->SegmentExit = AddMarker(root, "exit", {0, 0, shot.to.carZ});
  flow->locatorA = AddMarker(root, "A", FilmPosition(piece, shot.from.eye));
  flow->locatorB = AddMarker(root, "B", FilmPosition(piece, shot.to.eye));
  flow->leadInCurve = Curve::Constant(1);  // a cut
  flow->FOVCurve = Curve::Linear(0, shot.from.fieldOfView, 1, shot.to.fieldOfView);
  flow->ambientRumble = 1.5f;
  if (shot.hasTitle) {
    flow->superTag = "title";
    flow->superDuration = titleDuration;
  }
  if (shot.slowFrom) {
    flow->HasSlowMoPhase = true;
    flow->slowMoInPoint = *shot.slowFrom;
    flow->slowMoDuration = 1.5f;
    flow->timeScaleCurve = Curve::Lines({{0, 1}, {.15f, .22f}, {.8f, .22f}, {1, 1}});
  }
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
  const Shot fromEdge{
      .from = {.carZ = 80, .eye = {rightRoadEdge, 2, 126}, .fieldOfView = 46},
      .to = {.carZ = 132, .eye = {rightRoadEdge, 1.8f, 131}, .fieldOfView = 36},
      .slowFrom = .62f,
      .hasTitle = true,
  };
  const Shot fromAbove{
      .from = {.carZ = 132, .eye = {-6, 5.5f, 150}, .fieldOfView = 48},
      .to = {.carZ = 200, .eye = {-2.5f, 3, 196}, .fieldOfView = 62},
  };
  return AddRig(parent, piece, {fromEdge, fromAbove});
}

// Adds a film whose camera comes down from high above the road, then moves along the road's edge.
static Ref<RSCameraRig> AddCraneRig(SceneObject& parent, const Piece& piece) {
  const float emptyEdge = EmptyRoadEdge(piece);
  const Shot descent{
      .from = {.carZ = 80, .eye = {0, 16, 146}, .fieldOfView = 50},
      .to = {.carZ = 130, .eye = {1.5f, 3.6f, 150}, .fieldOfView = 34},
      .hasTitle = true,
  };
  const Shot fromEdge{
      .from = {.carZ = 130, .eye = {emptyEdge, .9f, 160}, .fieldOfView = 40},
      .to = {.carZ = 200, .eye = {emptyEdge, 1.3f, 204}, .fieldOfView = 58},
      .slowFrom = .3f,
  };
  return AddRig(parent, piece, {descent, fromEdge});
}

// Adds a film whose camera moves along close to the car, then ahead of the car, above the road.
static Ref<RSCameraRig> AddCloseRig(SceneObject& parent, const Piece& piece) {
  const Shot alongside{
      .from = {.carZ = 80, .eye = {5.4f, 2.2f, 102}, .fieldOfView = 50},
      .to = {.carZ = 124, .eye = {5, 2.1f, 128}, .fieldOfView = 40},
      .slowFrom = .4f,
      .hasTitle = true,
  };
  const Shot fromAbove{
      .from = {.carZ = 124, .eye = {-5, 5.4f, 164}, .fieldOfView = 42},
      .to = {.carZ = 198, .eye = {-1.5f, 3.8f, 196}, .fieldOfView = 58},
  };
  return AddRig(parent, piece, {alongside, fromAbove});
}

std::vector<Ref<RSCameraRig>> AddRigFilms(SceneObject& parent, const Piece& piece) {
  return {AddRoadsideRig(parent, piece), AddCraneRig(parent, piece), AddCloseRig(parent, piece)};
}

}  // namespace content
