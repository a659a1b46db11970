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

// Adds an object that shows several scenes together. kinds: the kinds of scenes, such as "flags"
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

// The army only celebrates in its championship. In all other races it has a post at the start.
static void AddArmy(SceneObject& root) {
  const Ref<SceneObject> championship = AddSceneGroup(root, "championship", {"arch", "flags"});
  LimitToStory(*championship, Story::championship);
  const Ref<SceneObject> post = AddSceneGroup(root, "army", {"checkpoint", "balloons"});
  LimitToStory(*post, Story::championship)->disableWhenMatchingStoryID = true;  // active in all stories except this one
}

void AddStartScenes(SceneObject& root, const Piece& piece) {
  const RoadsideRoom& room = RoadsideRoomOf(piece.area);
  if (!room.HasRoom()) return;
  if (IsInSiberia(piece.area)) {
    AddArmy(root);
    AddScout(root);
  } else {
    AddSceneGroup(root, "start", {"arch", room.HasCrowd() ? "crowd" : "flags"});
    AddStartSalute(root);
  }
}

void AddRunOut(SceneObject& root, const Piece& piece) {
  const RoadsideRoom& room = RoadsideRoomOf(piece.area);
  if (room.HasCrowd()) AddSceneGroup(root, "finish", {"finishCrowd", "flags"});
  else if (room.HasRoom()) AddSceneGroup(root, "finish", {"flags"});
  if (IsInSiberia(piece.area)) AddDestinations(root, piece);
  AddWelcome(root, piece, room.HasCrowd());

  // Nodes that affect cars behind the finish line. Each node has a single effect, so several nodes are in the same place.
  constexpr float behindFinish = 12;  // m
  for (NODE_TYPE type : {
           NODE_TYPE::GhostAiTransition,     // the AI takes over from recorded drivers
           NODE_TYPE::playerControlDisable,  // the AI takes over from the player
           NODE_TYPE::boostDisable,
       }) {
    const Ref<SceneObject> gate = AddTriggerAcross(root, "race over", piece.PositionAt(behindFinish, 0), /*length=*/5)->object;
    gate->Add<GenericEventNode>()->nodeType = type;
  }
}

// Adds two police cars that stand obliquely on the verge.
static void AddPatrol(FilledWhenNear& scene, const Piece& piece, const std::string& pieceName) {
  constexpr float turn = 30;         // degrees, towards the road
  constexpr float clearance = .02f;  // m between wheels and ground
  const RoadsideRoom& room = RoadsideRoomOf(piece.area);
  const float side = TextHash(pieceName) % 2 ? 1.f : -1.f;
  for (float z : {118.f, 127.f}) {
    const Vector3 position = piece.PositionAt(z, side * *room.carDistance, room.groundHeight + clearance);
    scene.things.push_back({"Vehicle/Parked/Police", position, piece.Yaw(z) * Rad2Deg - side * turn});
  }
}

void AddRaceDay(SceneObject& root, const Piece& piece) {
  using enum ContextualTrackObject::GameMode;
  const RoadsideRoom& room = RoadsideRoomOf(piece.area);
  if (!room.HasRoom() || piece.shape == Shape::Tunnel) return;

  constexpr int chases = int(Takedown) | int(EndlessTakedown) | int(Survival) | int(TutorialRace);  // races without spectators
  Choices choices(root, "race day");
  const auto addScene = [&](const char* kind, int notInModes = 0) { AddSceneTo(*choices.Add(kind, notInModes), kind, root.name); };
  choices.Add("nothing");  // twice, so that more stretches stay empty
  choices.Add("nothing");
  addScene("balloons");
  if (!IsRamp(piece.shape) && piece.shape != Shape::Fork) addScene("flags", /*notInModes=*/chases);

  const bool isStraight = piece.shape == Shape::Straight || piece.shape == Shape::Crest || piece.shape == Shape::Dip;
  if (!isStraight) return;
  addScene("arch", /*notInModes=*/chases);
  if (room.HasCrowd()) addScene("crowd", /*notInModes=*/chases);
  if (IsInSiberia(piece.area)) addScene("checkpoint");
  if (room.carDistance) AddPatrol(*choices.Add("patrol", /*notInModes=*/int(TutorialRace)), piece, root.name);
}

}  // namespace content
