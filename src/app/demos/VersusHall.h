#pragma once
#include <string>
#include <vector>

namespace engine {
class SceneObject;
}

// Shows the hall of a versus race, into which the cars drive one by one. Used by the demo `page` for samples such as
// "rivals:gtx,civic".
// picture: an object with a RawImage
// cars: the player's first, as car descriptions without "Car=", such as "civic"
void ShowVersusHall(engine::SceneObject& picture, std::vector<std::string> cars);
