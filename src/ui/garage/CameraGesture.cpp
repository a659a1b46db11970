#include "ui/garage/CameraGesture.h"
#include <vector>
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "game/boot/DeviceConfigurator.h"

using namespace engine;

static bool IsDown(const Touch& touch) { return touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Canceled; }

// Returns the positions of the fingers on the screen, in pixels. The list of touches also contains those that end in this frame.
static std::vector<Vector2> FingerPositions() {
  std::vector<Vector2> positions;
  for (const Touch& touch : Input::Touches())
    if (IsDown(touch)) positions.push_back(touch.position);
  return positions;
}

// Returns the position of the first finger. Once all fingers are lifted, returns where the last one was: MousePosition stays there.
static Vector2 PointerPosition() {
  const std::vector<Vector2> fingers = FingerPositions();
  return fingers.empty() ? Input::MousePosition() : fingers[0];
}

void CameraGesture::Start() {
  const std::vector<Vector2> fingers = FingerPositions();
  if (fingers.size() == 1) kind = Kind::Turn;
  if (fingers.size() == 2) kind = Kind::Zoom;  // a third finger doesn't change the gesture
  startPosition = PointerPosition();
  if (fingers.size() >= 2) lastFingerDistance = Distance(fingers[0], fingers[1]);
}

bool CameraGesture::Stop() {
  const size_t fingerCount = FingerPositions().size();
  const bool oneOfTwoRemains = fingerCount == 1 && IsZooming();
  if (fingerCount == 0 || oneOfTwoRemains) Cancel();
  return oneOfTwoRemains;
}

Vector2 CameraGesture::Angles() const { return (PointerPosition() - startPosition) * (degreesPerInch / DeviceConfigurator::Dpi()); }

float CameraGesture::ConsumeZoom() {
  constexpr float degreesPerScreen = 100;  // zoom when two fingers move apart by the height of the screen
  const std::vector<Vector2> fingers = FingerPositions();
  if (fingers.size() < 2) return 0;  // a finger was lifted in this frame
  const float distance = Distance(fingers[0], fingers[1]);
  // Spread fingers enlarge the car: the field of view becomes smaller.
  const float zoom = (lastFingerDistance - distance) / float(Screen::Height()) * degreesPerScreen;
  lastFingerDistance = distance;
  return zoom;
}
