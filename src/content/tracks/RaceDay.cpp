#include "content/tracks/RaceDay.h"
#include "content/tracks/Choices.h"
#include "content/tracks/Destinations.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/RoadsideRoom.h"
#include "content/tracks/Salutes.h"
#include "content/tracks/Stories.h"
#include "content/tracks/Welcome.h"
#include "core/TextHash.h"
#include "engine/physics/Collider.h"
#include "game/race/opponents/AIEscort.h"
#include "game/race/track/ContextualTrackObject.h"
#include "game/race/track/FilledWhenNear.h"
#include "game/race/track/GenericEventNode.h"

using KovraEngine::ContextualTrackObject;

namespace content {

static void AddSceneTo(FilledWhenNear& place, const char* kind, const std::string& pieceName) {
  place.things.push_back({std::string("Track/") + kind + "/" + pieceName});
}

// Adds an object that shows several scenes together.
static Ref<SceneObject> AddSceneGroup(SceneObject& root, const char* name, const std::vector<const char*>& kinds) {
  const Ref<SceneObject> group = SceneObject::Create(name, &root);
  FilledWhenNear& scenes = *group->Add<FilledWhenNear>();
  for (const char* kind : kinds) AddSceneTo(scenes, kind, root.name);
  return group;
}

// Adds a scout who knows the way, for races in which the player drives to the army alone.
static void AddScout(SceneObject& root) {
  // Two objects, since the story switches the outer one, and the race's mode the inner one.
  const Ref<SceneObject> scout = SceneObject::Create("scout", &root);
  const Ref<SceneObject> car = SceneObject::Create("car", scout);
  LimitToStory(*scout, Story::convoy);
  car->Add<ContextualTrackObject>()->disableInModes = ContextualTrackObject::allModesButTimeTrials;
  car->Add<KovraEngine::EscortSpawner>()->m_OpponentID = "SI_TDSeparatists_Standard";  // the scout drives this opponent's car
}

void AddStartScenes(SceneObject& root, const Piece& piece) {
  if (!RoadsideRoomOf(piece.area).HasRoom()) return;
  if (!IsInSiberia(piece.area)) {
    AddSceneGroup(root, "start", {"arch", RoadsideRoomOf(piece.area).HasCrowd() ? "crowd" : "flags"});
    AddStartSalute(root);
    return;
  }
  // The army only celebrates in its championship. In all other races it has a post at the start.
  LimitToStory(*AddSceneGroup(root, "championship", {"arch", "flags"}), Story::championship);
  const Ref<SceneObject> army = AddSceneGroup(root, "army", {"checkpoint", "balloons"});
  LimitToStory(*army, Story::championship)->disableWhenMatchingStoryID = true;  // active in all stories except this one
  AddScout(root);
}

void AddRunOut(SceneObject& root, const Piece& piece) {
  const RoadsideRoom& room = RoadsideRoomOf(piece.area);
  if (room.HasCrowd()) AddSceneGroup(root, "finish", {"finishCrowd", "flags"});
  else if (room.HasRoom()) AddSceneGroup(root, "finish", {"flags"});
  if (IsInSiberia(piece.area)) AddDestinations(root, piece);
  AddWelcome(root, piece, room.HasCrowd());
  // Behind the finish line, the player can neither steer nor boost any more. Each node has a single type, so there are several
  // nodes in one place.
  constexpr float behindFinish = 12;  // m
  for (NODE_TYPE type : {NODE_TYPE::GhostAiTransition, NODE_TYPE::playerControlDisable, NODE_TYPE::boostDisable}) {
    const Ref<SceneObject> gate = AddTriggerAcross(root, "race over", piece.PositionAt(behindFinish, 0), /*length=*/5)->object;
    gate->Add<GenericEventNode>()->nodeType = type;
  }
}

// Adds two police cars that stand obliquely on the verge.
static void AddPatrol(FilledWhenNear& choice, const Piece& piece, const RoadsideRoom& room, const std::string& pieceName) {
  constexpr float turn = 30;                        // degrees, towards the road
  constexpr float firstCar = 118, secondCar = 127;  // z
  const float side = TextHash(pieceName) % 2 ? 1.f : -1.f;
  for (float z : {firstCar, secondCar}) {
    const Vector3 position = piece.PositionAt(z, side * *room.verge, room.edgeHeight + .02f);
    choice.things.push_back({"Vehicle/Parked/Police", position, piece.Yaw(z) * Rad2Deg - side * turn});
  }
}

void AddRaceDay(SceneObject& root, const Piece& piece) {
  using enum ContextualTrackObject::GameMode;
  const RoadsideRoom& room = RoadsideRoomOf(piece.area);
  if (!room.HasRoom() || piece.shape == Shape::Tunnel) return;
  constexpr int chases = int(Takedown) | int(EndlessTakedown) | int(Survival) | int(TutorialRace);  // game modes without spectators
  const bool goesStraightOn = piece.shape == Shape::Straight || piece.shape == Shape::Crest || piece.shape == Shape::Dip;
  Choices choices(root, "race day");
  choices.Add("nothing");  // twice, so that more stretches stay empty
  choices.Add("nothing");
  AddSceneTo(*choices.Add("balloons"), "balloons", root.name);
  if (!IsRamp(piece.shape) && piece.shape != Shape::Fork)
    AddSceneTo(*choices.Add("flags", /*notInModes=*/chases), "flags", root.name);
  if (!goesStraightOn) return;
  AddSceneTo(*choices.Add("arch", /*notInModes=*/chases), "arch", root.name);
  if (room.HasCrowd()) AddSceneTo(*choices.Add("crowd", /*notInModes=*/chases), "crowd", root.name);
  if (IsInSiberia(piece.area)) AddSceneTo(*choices.Add("checkpoint"), "checkpoint", root.name);
  if (room.verge) AddPatrol(*choices.Add("patrol", /*notInModes=*/int(TutorialRace)), piece, room, root.name);
}

}  // namespace content
