#pragma once
#include <string>
#include <vector>

namespace engine {
class SceneObject;
}

// Shows the hall of a versus race, into which the cars drive one by one, for samples of the demo `page`. picture: an object with a
// RawImage; cars: descriptions without "Car=", the player's first
void ShowRivals(engine::SceneObject& picture, std::vector<std::string> cars);
