// The flicker detector reports the names of objects that visibly flicker, but not of those that appear, disappear or move normally.
#include "engine/core/Frame.h"
#include "engine/core/Option.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Template.h"
#include "tests/World.h"

using namespace engine;

TEST(FlickerDetector, ReportsObjectsThatBlinkOrJump) {
  const auto drawing = stages[int(Stage::Drawing)];  // --unsteady replaces the engine's drawing; it is restored at the end
  const char* const words[] = {"test-tools", "--unsteady"};
  Option::Parse(2, words);
  Templates::SetText("unsteady", R"({ "Canvas": {}, "children": {
    "Blinks": { "rect": ["center", 0, 0, 90, 90], "Image": {} },
    "Flashes": { "active": false, "rect": ["center", 0, 0, 90, 90], "Image": {} },
    "Jumps": { "rect": ["center", 0, 0, 90, 90], "Image": {} },
    "Early": { "active": false, "rect": ["center", 0, 0, 90, 90], "Image": {} },
    "Leaves": { "rect": ["center", 0, 0, 90, 90], "Image": {} },
    "Glides": { "rect": ["center", 0, 0, 90, 90], "Image": {} }
  } })");
  const Ref<SceneObject> all = Templates::Make("unsteady", nullptr);
  const auto show = [&](const char* name, bool on) { all->Child(name)->SetActive(on); };
  const auto move = [&](const char* name, float x) { RectOf(*all->Child(name)).SetAnchoredPosition({x, 0}); };
  world::CapturedLog log;
  constexpr int warmUp = 10, change = 5;  // frames
  world::Frames(warmUp);
  for (int frame = 0; frame < 40; ++frame) {
    const bool isChange = frame == change;
    show("Blinks", !isChange);
    show("Flashes", isChange);
    show("Leaves", frame < change);
    move("Jumps", isChange ? 200 : 0);
    move("Glides", 20 * float(frame));
    // Is visible at its final place for a frame, and then slides in from the right.
    show("Early", frame >= change);
    move("Early", isChange ? 0 : std::max(0.f, 300 - 20 * float(frame)));
    world::Frames();
  }
  stages[int(Stage::Drawing)] = drawing;
  std::ranges::sort(log.lines);
  // A change that lasts one frame is reported two frames after it begins, in frame 10 + 5 + 2. "Early" slides for another ten
  // frames.
  EXPECT_THAT(log.lines,
      testing::ElementsAre("warning: unsteady/Blinks blinks, gone for 1 frame (frame 17)",
          "warning: unsteady/Early is visible before it moves in, for 1 frame (frame 27)",
          "warning: unsteady/Flashes appears briefly, for 1 frame (frame 17)",
          testing::StartsWith("warning: unsteady/Jumps jumps away and back, by ")));
}
