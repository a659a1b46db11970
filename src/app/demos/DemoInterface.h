#pragma once
#include <string>
#include "engine/core/Scene.h"

// Creates the game's interface without any screens, and returns the parent for the demo's own elements.
engine::Ref<engine::SceneObject> MakeInterface();
// Creates the interface like MakeInterface, with a picture of a road at dusk behind the demo's elements.
engine::Ref<engine::SceneObject> MakeInterfaceWithBackdrop();

// Changes the language until the program ends. Returns false if there is no such language. name: such as "de"
bool SetLanguage(const std::string& name);
