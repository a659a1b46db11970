#pragma once
#include <string>
#include <vector>

namespace engine {
class SceneObject;
}

// Shows the hall of a versus race, into which the cars drive one by one. The demo `page` calls it for samples such as
// "rivals:gtx,civic".
// picture: an object with a RawImage, which shows the hall
// cars: the player's first, as vehicle descriptors without "Car=", such as "gtx;Paint=paint_gloss_redatomic"
void ShowVersusHall(engine::SceneObject& picture, std::vector<std::string> cars);
