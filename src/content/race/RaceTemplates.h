#pragma once
#include "engine/core/Transform.h"

class GameEngine;
namespace KovraEngine { class ScriptedSequence; }

// What a race is put together from, apart from its level. The race controller, "GameEngine", holds all of it.
namespace content {

engine::Owned<engine::SceneObject> MakePlayerCarTemplate();
engine::Owned<engine::SceneObject> MakeRivalCarTemplate();
engine::Owned<engine::SceneObject> MakeChaseCameraTemplate();
engine::Owned<engine::SceneObject> MakeRaceControllerTemplate();
void AddTruckBoss(engine::SceneObject& to);             // what drives a boss truck, for whoever binds one
void AddGunship(engine::SceneObject& level, bool isDeadly);            // hunts the player; else it only looks so
void AddPursuitHelicopter(engine::SceneObject& level);  // far ahead of the player; its missiles hurt nobody
void AddGunshipFinale(engine::SceneObject& level);      // for a level that has one: it is taken down, and the race is won

// ---- parts of the controller
engine::Ref<KovraEngine::ScriptedSequence> AddSequence(engine::SceneObject& parent, const char* name, float duration);     // s
engine::Ref<KovraEngine::ScriptedSequence> AddTakedownShot(engine::SceneObject& parent, engine::Ref<engine::Transform> lookAt, float duration, float timeScale,
                                                           engine::Vector3 from);                      // in slow motion
void AddIntros(GameEngine& race);
engine::Ref<engine::SceneObject> AddFinishLine(engine::SceneObject& parent);              // off until a race has one
std::vector<engine::Ref<engine::SceneObject>> AddStartNumbers(engine::SceneObject& parent);                              // 3, 2, 1, GO; all hidden

}  // namespace content
