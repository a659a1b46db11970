/*
 * Builds small templates from JSON and compares the descriptions that FindCrowdedTexts returns for
 * texts that are too long or overlap. CrowdedAmong wraps the given children in a template named
 * "crowd", which is why the expected paths begin with that name.
 */
#include "engine/interface/CrowdedTexts.h"
#include "engine/interface/Template.h"
#include "engine/window/Screen.h"
#include "tests/World.h"
using namespace engine;

// Creates an object with these children, and returns the descriptions of its crowded texts.
static std::vector<std::string> CrowdedAmong(const std::string& children) {
  // A fixed size of the screen keeps the measurements the same in each test.
  Screen::SetDeviceSize(1080, 1920);
  Templates::SetText("crowd", R"({ "children": { )" + children + " } }");
  return FindCrowdedTexts(*Templates::Make("crowd"));
}

TEST(CrowdedTexts, AreTooLong) {
  EXPECT_THAT(CrowdedAmong(R"("Narrow": { "rect": ["top", 0, 0, 60, 40], "TextLabel": { "text": "much too long", "size": 40 } })"),
      testing::ElementsAre("crowd/Narrow: \"much too long\" is too long"));
}

// The visible strokes count, not the rectangles: only an accent reaches the text above.
TEST(CrowdedTexts, OverlapTheirSiblings) {
  const std::string above = R"("Above": { "rect": ["top", 0, 34, 300, 28], "TextLabel": { "text": "above", "size": 38 } }, )";
  const auto name = [](const std::string& text) {
    return R"("Name": { "rect": ["top", 0, 0, 300, 40], "TextLabel": { "text": ")" + text + R"(", "size": 40 } })";
  };
  // Both calls use the same rectangles and sizes. Only the accent on the U differs, so a check
  // that compared rectangles would give the same answer twice.
  EXPECT_THAT(CrowdedAmong(above + name("Ursula")), testing::IsEmpty());
  EXPECT_THAT(CrowdedAmong(above + name("Úrsula")), testing::ElementsAre("crowd/Above overlaps Name"));
}

TEST(CrowdedTexts, AreVisible) {
  // Both texts have the same place, size and words, so they would be reported as overlapping if
  // the one with an alpha of 0 counted.
  EXPECT_THAT(CrowdedAmong(R"(
    "Visible": { "rect": ["top", 0, 0, 300, 40], "TextLabel": { "text": "text", "size": 40 } },
    "Hidden": { "rect": ["top", 0, 0, 300, 40], "CanvasGroup": { "alpha": 0 }, "TextLabel": { "text": "text", "size": 40 } })"),
      testing::IsEmpty());
}
