#include "content/tracks/RaceDay.h"
#include "content/tracks/Choices.h"
#include "content/tracks/Destinations.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/RoadsideRoom.h"
#include "content/tracks/Salutes.h"
#include "content/tracks/Welcome.h"
#include "core/TextHash.h"
#include "engine/physics/Collider.h"
#include "game/race/opponents/AIEscort.h"
#include "game/race/track/ContextualTrackObject.h"
#include "game/race/track/FilledWhenNear.h"
#include "game/race/track/GenericEventNode.h"

using KovraEngine::ContextualTrackObject;

namespace content {

static void AddScene(FilledWhenNear& choice, const char* kind, const std::string& piece) {
  choice.things.push_back({std::string("Track/") + kind + "/" + piece});
}

static Ref<SceneObject> AddScenes(SceneObject& root, const char* name, std::vector<const char*> kinds) {
  const Ref<SceneObject> holder = SceneObject::Create(name, &root);
  FilledWhenNear& scenes = *holder->Add<FilledWhenNear>();
  for (const char* kind : kinds) AddScene(scenes, kind, root.name);
  return holder;
}

// Adds a scout who knows the way, for races in which the player drives to the army alone.
static void AddScout(SceneObject& root) {
  const Ref<SceneObject> scout = SceneObject::Create("scout", &root), car = SceneObject::Create("car", scout);
  const Ref<GenericEventNode> group = scout->Add<GenericEventNode>();
  group->nodeType = NODE_TYPE::container;
  group->nodeID = NODE_ID::L;
  car->Add<ContextualTrackObject>()->disableInModes = ~int(ContextualTrackObject::GameMode::TimeTrial);
  car->Add<KovraEngine::EscortSpawner>()->m_OpponentID = "SI_TDSeparatists_Standard";
}

void AddStartScenes(SceneObject& root, const Piece& piece) {
  if (!RoadsideRoomOf(piece.area).HasAny()) return;
  if (!IsInSiberia(piece.area)) {
    AddScenes(root, "start", {"arch", RoadsideRoomOf(piece.area).HasCrowd() ? "crowd" : "flags"});
    AddStartSalute(root);
    return;
  }
  // The army only celebrates in its championship.
  const NODE_ID championship = NODE_ID::V;
  const auto addFor = [&](const char* name, std::vector<const char*> scenes) {
    const Ref<GenericEventNode> group = AddScenes(root, name, std::move(scenes))->Add<GenericEventNode>();
    group->nodeType = NODE_TYPE::container;
    group->nodeID = championship;
    return group;
  };
  addFor("championship", {"arch", "flags"})->disableWhenMatchingStoryID = false;
  addFor("army", {"checkpoint", "balloons"})->disableWhenMatchingStoryID = true;
  AddScout(root);
}

void AddRunOut(SceneObject& root, const Piece& piece) {
  const RoadsideRoom& room = RoadsideRoomOf(piece.area);
  if (room.HasCrowd()) AddScenes(root, "finish", {"finishCrowd", "flags"});
  else if (room.HasAny()) AddScenes(root, "finish", {"flags"});
  if (IsInSiberia(piece.area)) AddDestinations(root, piece);
  AddWelcome(root, piece, room.HasCrowd());
  // The race is over here.
  for (NODE_TYPE type : {NODE_TYPE::GhostAiTransition, NODE_TYPE::playerControlDisable, NODE_TYPE::boostDisable})
    AddGate(root, "race over", piece.PositionAt(12, 0), /*length=*/5)->object->Add<GenericEventNode>()->nodeType = type;
}

void AddRaceDay(SceneObject& root, const Piece& piece) {
  using enum ContextualTrackObject::GameMode;
  const RoadsideRoom& room = RoadsideRoomOf(piece.area);
  if (!room.HasAny() || piece.shape == Shape::Tunnel) return;
  constexpr int chases = int(Takedown) | int(EndlessTakedown) | int(Survival) | int(TutorialRace);  // without spectators
  const bool isEven = piece.shape == Shape::Straight || piece.shape == Shape::Crest || piece.shape == Shape::Dip;
  Choices choices(root, "race day");
  choices.Add("nothing");  // twice, so that more stretches stay empty
  choices.Add("nothing");
  AddScene(*choices.Add("balloons"), "balloons", root.name);
  if (!IsRamp(piece.shape) && piece.shape != Shape::Fork) AddScene(*choices.Add("flags", chases), "flags", root.name);
  if (isEven) AddScene(*choices.Add("arch", chases), "arch", root.name);
  if (isEven && room.HasCrowd()) AddScene(*choices.Add("crowd", chases), "crowd", root.name);
  if (isEven && IsInSiberia(piece.area)) AddScene(*choices.Add("checkpoint"), "checkpoint", root.name);
  if (!room.verge || !isEven) return;
  FilledWhenNear& patrol = *choices.Add("patrol", int(TutorialRace));
  for (float z : {118.f, 127.f}) {
    const float side = TextHash(root.name) % 2 ? 1.f : -1.f;
    const Vector3 position = piece.PositionAt(z, side * *room.verge, room.edgeHeight + .02f);
    patrol.things.push_back({"Vehicle/Parked/Police", position, piece.Yaw(z) * Rad2Deg - side * 30});
  }
}

}  // namespace content
