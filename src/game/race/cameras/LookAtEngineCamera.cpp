/*
 * In each frame, turns its object towards the race's camera and adds a fixed rotation; without a
 * race or camera, the object keeps its rotation.
 */
#include "game/race/cameras/LookAtEngineCamera.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"

REGISTER(LookAtEngineCamera);

void LookAtEngineCamera::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(rotationOffset);
}

void LookAtEngineCamera::EachFrame() {
  engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->Camera()) return;
  object->Transform()->LookAt(race->Camera()->object->Transform()->Position());
  // Must follow LookAt, which sets the whole rotation anew.
  object->Transform()->Rotate(rotationOffset);
}
