#include "engine/interface/CrowdedTexts.h"
#include "engine/interface/Template.h"
#include "engine/window/Screen.h"
#include "tests/World.h"
using namespace engine;

// Overlaps are found by the visible strokes: here, only the accent of the Ú reaches the text above. Hidden texts don't count.
TEST(CrowdedTexts, AreTooLongOrOverlapTheirSiblings) {
  Screen::SetDeviceSize(1080, 1920);
  Templates::SetText("crowd", R"({ "children": {
    "Accent": { "rect": ["top", 0, 0, 300, 40], "TextLabel": { "text": "Úrsula", "size": 40 } },
    "Above": { "rect": ["top", 0, 34, 300, 28], "TextLabel": { "text": "above", "size": 38 } },
    "TooNarrow": { "rect": ["top", 0, -90, 60, 40], "TextLabel": { "text": "much too long", "size": 40 } },
    "Hidden": { "rect": ["top", 0, 0, 300, 40], "CanvasGroup": { "alpha": 0 }, "TextLabel": { "text": "hidden", "size": 40 } } } })");
  EXPECT_THAT(FindCrowdedTexts(*Templates::Make("crowd")),
      testing::ElementsAre("crowd/TooNarrow: \"much too long\" is too long", "crowd/Accent overlaps Above"));
}
