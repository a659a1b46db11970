#pragma once
#include "engine/core/Transform.h"
#include "game/race/session/EndRaceSequences.h"

class GameEngine;
namespace engine {
class Curve;
}
namespace KovraEngine {
class OutOfBoundsCinematic;
class ScriptedSequence;
}  // namespace KovraEngine

// The shots with which a race's camera shows takedowns, leaps, crashes and the end, most of them in slow motion.
namespace content {

// Adds all shots below `parent`, and registers them with the race.
void AddRaceShots(GameEngine& race, engine::SceneObject& parent);

// Adds the shots after a race, and returns them by the race's outcome.
KovraEngine::EndRaceSequences AddEndShots(engine::SceneObject& parent);

// Adds the shot of a car that has left the track.
engine::Ref<KovraEngine::OutOfBoundsCinematic> AddOutOfBoundsShot(engine::SceneObject& parent);

// ---- for all shots

struct SequenceSettings {  // a struct, so that callers write {.duration = 2}
  float duration;          // s
};
engine::Ref<KovraEngine::ScriptedSequence> AddSequence(engine::SceneObject& parent, const char* name, SequenceSettings settings);

// Sets how strongly a sequence controls the camera's pose and field of view: a curve over the sequence, both from 0 to 1. At 0, the
// chase camera controls them.
void SetCameraWeight(KovraEngine::ScriptedSequence& sequence, const engine::Curve& weight);

struct FieldsOfView {  // vertical angles in degrees
  float landscape;
  float upright;  // field of view on portrait screens; larger, so that enough is visible beside the car
};
void SetFieldsOfView(KovraEngine::ScriptedSequence& shot, const FieldsOfView& fields);

// ---- kinds of shots

// A slow motion from beside the player's car, which shows how a wreck flies.
struct TakedownShot {
  engine::Ref<engine::Transform> lookAt;  // null: the race sets it
  float duration;                         // s
  float timeScale;                        // fraction of the game's speed
  engine::Vector3 from;                   // position of the camera relative to the car, in m: to its right, up, and ahead
};
engine::Ref<KovraEngine::ScriptedSequence> AddTakedownShot(engine::SceneObject& parent, const TakedownShot& settings);

// A shot of a wreck from close by, as it tumbles along the road.
struct WreckShot {
  float duration;  // s
  float side;      // side of the wreck on which the camera is: 1 right, -1 left
};
engine::Ref<KovraEngine::ScriptedSequence> AddWreckShot(engine::SceneObject& parent, const char* name, const WreckShot& settings);

}  // namespace content
