#pragma once
#include "engine/core/Scene.h"

// What a race is put together from, apart from its level. The race controller, "GameEngine", holds all of it.
namespace content {

engine::Owned<engine::SceneObject> MakePlayerCarTemplate();
engine::Owned<engine::SceneObject> MakeRivalCarTemplate();
engine::Owned<engine::SceneObject> MakeChaseCameraTemplate();
engine::Owned<engine::SceneObject> MakeRaceControllerTemplate();

}  // namespace content
