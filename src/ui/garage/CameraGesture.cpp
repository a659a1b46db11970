#include "ui/garage/CameraGesture.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "game/boot/DeviceConfigurator.h"

using namespace engine;

static bool IsDown(const Touch& touch) { return touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Canceled; }
static int FingerCount() { return int(std::ranges::count_if(Input::Touches(), IsDown)); }

static Vector2 FingerPosition() {
  const auto first = std::ranges::find_if(Input::Touches(), IsDown);
  return first == Input::Touches().end() ? Input::MousePosition() : first->position;
}

static float FingerDistance() {
  const auto& touches = Input::Touches();
  return touches.size() < 2 ? 0 : Distance(touches[0].position, touches[1].position);
}

void CameraGesture::Start() {
  const int fingers = FingerCount();
  if (fingers == 1) kind = Kind::Turn;
  if (fingers == 2) kind = Kind::Zoom;
  startPosition = FingerPosition();
  lastFingerDistance = FingerDistance();
}

bool CameraGesture::Stop() {
  const int fingers = FingerCount();
  const bool canContinue = fingers == 1 && IsZooming();
  if (fingers == 0 || canContinue) Cancel();
  return canContinue;
}

Vector2 CameraGesture::Angles() const {
  constexpr float degreesPerInch = 55;
  return (FingerPosition() - startPosition) * (degreesPerInch / std::max(DeviceConfigurator::Dpi(), 1.f));
}

float CameraGesture::ConsumeZoom() {
  constexpr float degreesPerScreen = 100;  // for fingers that move apart by the height of the screen
  const float distance = FingerDistance();
  // Spread fingers enlarge the car: the field of view becomes smaller.
  const float zoom = (lastFingerDistance - distance) / float(Screen::Height()) * degreesPerScreen;
  lastFingerDistance = distance;
  return zoom;
}
