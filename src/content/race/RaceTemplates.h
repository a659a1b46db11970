#pragma once
#include <cstdint>
#include <functional>
#include <vector>
#include "engine/core/Transform.h"

class GameEngine;
namespace engine {
class Curve;
class TimelineDirector;
class VirtualCamera;
}  // namespace engine
namespace KovraEngine {
class ScriptedSequence;
}

// Templates of the parts of a race, apart from its level. The race controller, "GameEngine", holds all of them.
namespace content {

class MeshBuilder;

engine::Owned<engine::SceneObject> MakePlayerCarTemplate();
engine::Owned<engine::SceneObject> MakeRivalCarTemplate();
engine::Owned<engine::SceneObject> MakeChaseCameraTemplate();
engine::Owned<engine::SceneObject> MakeRaceControllerTemplate();
void AddTruckBoss(engine::SceneObject& object);  // adds the controller of a boss truck, to which a car can then be bound
// Adds a helicopter that hunts the player. damage, radius: of its missiles, in percent and m; without damage they are harmless
void AddGunship(engine::SceneObject& level, float damage, float radius);
void AddPursuitHelicopter(engine::SceneObject& level);  // far ahead of the player; its missiles do no damage
struct Helicopter {
  engine::Ref<engine::SceneObject> shape;
  engine::Ref<engine::Transform> mainRotor;
  engine::Ref<engine::Transform> tailRotor;
};
Helicopter AddHelicopter(engine::SceneObject& parent, uint32_t paint = 0x3A434C);  // the model alone; its nose is in front
void AddGunshipFinale(engine::SceneObject& level);  // for a level with a gunship: it is shot down, which wins the race

// ---- flying pieces of a wreck, for KovraEngine::Debris; lengths in m
void AddDebrisPhysics(engine::SceneObject& piece, engine::Vector3 size);
engine::Ref<engine::SceneObject> AddDebrisPiece(engine::SceneObject& debris, const char* name, engine::Vector3 position,
    engine::Vector3 size, const std::function<void(MeshBuilder&)>& build);

// ---- films before the race, for levels that have their gunship already
void AddOpeningScene(engine::SceneObject& level);     // of the game's first race: a helicopter drops the player's car on the road
void AddGunshipEntrance(engine::SceneObject& level);  // introduces the gunship

// ---- parts of the controller
struct SequenceSettings {
  float duration;  // s
};
engine::Ref<KovraEngine::ScriptedSequence> AddSequence(engine::SceneObject& parent, const char* name, SequenceSettings settings);
// Sets how strongly a sequence controls the camera's pose and field of view over its duration. At 0, the chase camera does.
void SetCameraWeight(KovraEngine::ScriptedSequence& sequence, const engine::Curve& weight);
// A shot in slow motion from beside the player's car.
struct TakedownShot {
  engine::Ref<engine::Transform> lookAt;  // null: the race sets it
  float duration;                         // s
  float timeScale;                        // fraction of the game's speed
  engine::Vector3 from;                   // m from the car, in its direction
};
engine::Ref<KovraEngine::ScriptedSequence> AddTakedownShot(engine::SceneObject& parent, const TakedownShot& settings);
void AddIntros(GameEngine& race);
// Plays the views of virtual cameras on the race's camera, each from its time on, in seconds.
struct CameraTake {
  engine::Ref<engine::VirtualCamera> camera;
  float from = 0;
  float glide = 0;  // duration of the transition from the previous take; 0: a cut
};
engine::Ref<engine::TimelineDirector> AddCameraTimeline(
    engine::SceneObject& object, const std::vector<CameraTake>& takes, float length);
struct VirtualCameraSettings {
  float fieldOfView;  // degrees
};
// Adds a camera that looks at the object with "Look" after its name.
engine::Ref<engine::VirtualCamera> AddVirtualCamera(engine::SceneObject& parent, const char* name, VirtualCameraSettings settings);
engine::Ref<engine::SceneObject> AddFinishLine(engine::SceneObject& parent);  // hidden until a race has one
// Adds the finish arch, with hidden place numbers.
std::vector<engine::Ref<engine::SceneObject>> AddWinnersArch(engine::SceneObject& parent);
std::vector<engine::Ref<engine::SceneObject>> AddStartNumbers(engine::SceneObject& parent);  // 3, 2, 1, GO; all hidden
std::vector<engine::Ref<engine::SceneObject>> AddPlaceNumbers(engine::SceneObject& parent);  // 1, 2, 3; all hidden

}  // namespace content
