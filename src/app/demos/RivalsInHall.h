#pragma once
#include <string>
#include <vector>

namespace engine {
class SceneObject;
}

// The hall of a versus race, into which these cars drive one by one. picture: has a RawImage; cars: the player's first
void ShowRivals(engine::SceneObject& picture, std::vector<std::string> cars);
