#pragma once
#include "engine/core/Curve.h"
#include "engine/core/Transform.h"

namespace KovraEngine {
class ScriptedSequence;
}

// Functions that create scripted sequences, which control the camera and the speed of the game for some seconds.
// ScriptedSequenceSettings.h describes all their settings.
namespace content {

struct SequenceSettings {  // a struct, so that callers write {.duration = 2}
  float duration;          // s
};
engine::Ref<KovraEngine::ScriptedSequence> AddSequence(engine::SceneObject& parent, const char* name, SequenceSettings settings);

// Sets how strongly a sequence controls the camera's pose and field of view: a curve over the sequence, both from 0 to 1. At 0, the
// chase camera controls them.
void SetCameraWeight(KovraEngine::ScriptedSequence& sequence, const engine::Curve& weight);

// Returns the weight of a sequence that takes over gradually from the chase camera, and gradually returns to it.
engine::Curve AwayAndBack();

struct FieldsOfView {  // vertical angles in degrees
  float landscape;
  float upright;  // for portrait screens; larger, so that enough is visible beside the car
};
void SetFieldsOfView(KovraEngine::ScriptedSequence& shot, const FieldsOfView& fields);

// ---- kinds of shots

// A shot of a wreck from close by, as it tumbles along the road. The race sets the wreck.
struct WreckShot {
  float duration;  // s
  float side;      // side of the wreck on which the camera is: 1 right, -1 left
};
engine::Ref<KovraEngine::ScriptedSequence> AddWreckShot(engine::SceneObject& parent, const char* name, const WreckShot& settings);

// A slow motion from beside the player's car, which shows the end of a boss. The boss sets the target.
struct BossEndShot {
  float duration;              // s
  engine::Curve timeScale;     // fraction of the game's speed, over the shot
  engine::Vector3 from;        // position of the camera relative to the car, in m: to its right, up, and ahead
  engine::Vector3 lookOffset;  // m from the boss to the middle of the picture
};
engine::Ref<KovraEngine::ScriptedSequence> AddBossEndShot(engine::SceneObject& parent, const BossEndShot& settings);

}  // namespace content
