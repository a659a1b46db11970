#include "engine/core/Frame.h"
#include "engine/core/Option.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Template.h"
#include "tests/World.h"

using namespace engine;

namespace {

constexpr int warmUp = 10;  // frames before the objects begin to change
constexpr int change = 5;   // the frame after the warm-up in which most changes happen

// What an object on the screen does in each frame after the warm-up.
struct Behavior {
  const char* name;
  bool (*isVisible)(int frame) = [](int) { return true; };
  float (*x)(int frame) = [](int) { return 0.f; };  // units from the middle of the screen
};
const Behavior behaviors[] = {
    // ---- faults
    {.name = "Blinks", .isVisible = [](int frame) { return frame != change; }},
    {.name = "Flashes", .isVisible = [](int frame) { return frame == change; }},
    {.name = "Jumps", .x = [](int frame) { return frame == change ? 200.f : 0.f; }},
    // Is visible at its final position for a frame, and then slides in from the right.
    {.name = "Early",
        .isVisible = [](int frame) { return frame >= change; },
        .x = [](int frame) { return frame == change ? 0 : std::max(0.f, 300 - 20 * float(frame)); }},
    // ---- normal changes
    {.name = "Leaves", .isVisible = [](int frame) { return frame < change; }},
    {.name = "Glides", .x = [](int frame) { return 20 * float(frame); }},
};

void Update(SceneObject& page, int frame) {
  for (const Behavior& behavior : behaviors) {
    const Ref<SceneObject> object = page.Child(behavior.name);
    object->SetActive(behavior.isVisible(frame));
    RectOf(*object).SetAnchoredPosition({behavior.x(frame), 0});
  }
}

}  // namespace

TEST(FlickerDetector, ReportsOnlyObjectsThatFlicker) {
  // The option --unsteady starts the detector, which replaces the engine's drawing until the end of this test.
  const auto drawing = stages[int(Stage::Drawing)];
  const char* const words[] = {"test-tools", "--unsteady"};
  Option::Parse(2, words);
  world::CapturedLog log;

  Templates::SetText("page", R"({ "Canvas": {} })");
  Templates::SetText("object", R"({ "rect": ["center", 0, 0, 90, 90], "Image": {} })");
  const Ref<SceneObject> page = Templates::Make("page", nullptr);
  for (const Behavior& behavior : behaviors) Templates::Make("object", page)->name = behavior.name;
  Update(*page, 0);
  world::Frames(warmUp);
  for (int frame = 0; frame < 40; ++frame) {
    Update(*page, frame);
    world::Frames();
  }
  stages[int(Stage::Drawing)] = drawing;

  // A change that lasts one frame is reported two frames after it begins, in frame warmUp + change + 2. "Early" slides for another
  // ten frames.
  std::ranges::sort(log.lines);
  EXPECT_THAT(log.lines,
      testing::ElementsAre("warning: page/Blinks blinks, gone for 1 frame (frame 17)",
          "warning: page/Early is visible before it moves in, for 1 frame (frame 27)",
          "warning: page/Flashes appears briefly, for 1 frame (frame 17)",
          testing::StartsWith("warning: page/Jumps jumps away and back, by ")));
}
