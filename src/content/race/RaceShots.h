#pragma once
#include "engine/core/Scene.h"
#include "game/race/session/EndRaceSequences.h"

class GameEngine;
namespace KovraEngine {
class ScriptedSequence;
}

// The shots with which a race's camera shows takedowns, leaps, crashes and the end, most of them in slow motion.
namespace content {

void AddRaceShots(GameEngine& race, engine::SceneObject& parent);

// The shots after a race, won or lost.
KovraEngine::EndRaceSequences AddEndShots(engine::SceneObject& parent);

struct FieldsOfView {  // vertical angles in degrees
  float landscape;
  float upright;  // for portrait screens: larger, otherwise they would show only half as much beside the car
};
void SetFieldsOfView(KovraEngine::ScriptedSequence& shot, const FieldsOfView& fields);

struct WreckShot {
  float duration;  // s
  float side;      // of the wreck on which the camera is: 1 right, -1 left
};
engine::Ref<KovraEngine::ScriptedSequence> AddWreckShot(engine::SceneObject& parent, const char* name, const WreckShot& settings);

}  // namespace content
