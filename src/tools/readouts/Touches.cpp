#include "engine/core/EnumNames.h"
#include "engine/input/Input.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/window/Window.h"
#include "tools/readouts/Readout.h"

using namespace engine;

namespace {

// Lists the fingers on the screen, with their taps.
class TouchInputDebugInfo : public DeveloperPanel {
 public:
  void Draw() override {
    if (BeginOverlay("touches", ImVec2(1, 1))) {
      const bool hasTouchscreen = !Window::IsTouchscreenMissing();
      ImGui::Text("touchSupported = %s\ntouchCount = %zu", hasTouchscreen ? "True" : "False", Input::Touches().size());
      for (const Touch& touch : Input::Touches()) DrawTouch(touch);
    }
    ImGui::End();
  }

 private:
  struct Tap {
    double time = 0;  // real time in s
    Vector2 position{0};
    int count = 0;  // number of taps in quick succession
  };

  void DrawTouch(const Touch& touch) {
    const bool isMouse = touch.id == 0;  // see Input.h
    const int tapCount = UpdateTaps(touch);
    ImGui::Text("Touch %d  %s  %s  tapCount = %d  (%.0f, %.0f)", touch.id, isMouse ? "Mouse" : "Direct",
        std::string(EnumNames<TouchPhase>::Of(touch.phase)).c_str(), tapCount, touch.position.x, touch.position.y);
  }
  // Stores a new tap, and returns the number of taps so far.
  int UpdateTaps(const Touch& touch) {
    constexpr float maxPause = .3f;    // s
    constexpr float maxDistance = 50;  // pixels
    Tap& lastTap = taps[touch.id];
    const bool isKnown = touch.time == lastTap.time;  // touch.time is when the touch began
    if (isKnown) return lastTap.count;
    const bool isRepeated = touch.time - lastTap.time < maxPause && Distance(touch.position, lastTap.position) < maxDistance;
    lastTap = {touch.time, touch.position, isRepeated ? lastTap.count + 1 : 1};
    return lastTap.count;
  }
  std::map<int, Tap> taps;  // last tap by finger
};
const Readout touches("touches", &AddReadout<TouchInputDebugInfo>);

}  // namespace
