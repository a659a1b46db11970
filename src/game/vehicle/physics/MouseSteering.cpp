#include "game/vehicle/physics/MouseSteering.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/window/Screen.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DragMotion.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/SteeringDriver.h"
#include "game/vehicle/physics/SteeringInput.h"

using engine::Clamp, engine::Input, engine::Vector2;

namespace KovraEngine {

REGISTER(MouseSteering);

void MouseSteering::Declare(engine::Declaration& d) {
  CarInput::Declare(d);
  FIELD(_useEdgeLimitAmplitude);
  FIELD(hardLimit);
}

// The left mouse button counts as a touch, too.
bool MouseSteering::HasInput() const { return !Input::Touches().empty() && IsOnScreen(Input::Touches().front()); }

bool MouseSteering::IsTakenOver() {
  engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return (race && race->CurrentScriptedSequenceHasAIControl()) || (Car() && Car()->Navigator() && Car()->Navigator()->HasControl());
}

void MouseSteering::EachFrame() {
  if (IsTakenOver()) return ClearSteering();
  const Vector2 position = Input::Touches().empty() ? _lastPos : Input::Touches().front().position;
  if (HasInput() && IsInSteeringArea(position)) Steer(position);
  else StopSteering();
  CheckTaps(position);
}

// ---- steering

void MouseSteering::Steer(Vector2 position) {
  if (_flagResetBufferAnchor) BeginDrag(position);
  FollowFinger(position);
  const float fullDrag = std::max(FullDragLength(), 1.f);
  const float drag = Clamp((_mouseAnchor.x - _bufferedFingerX) / fullDrag, -1, 1);  // positive to the left: see the class
  mCurrentSteerBase = Clamp(DragMotion::Soften(drag) * SteeringDriver::SequenceFactor(), -hardLimit, hardLimit);
  CenterAnchor(fullDrag);
}

float MouseSteering::FullDragLength() const {
  const float sensitivity = UserSettingsData::ControlSensitivty() * SteeringDriver::SensitivityOfRace();
  const float sensitivityWeight = Clamp(sensitivity * sensitivity, .1f, 1);  // squared, for fine steps at low sensitivities
  const float inches = engine::Lerp(DragMotion::longestDrag, DragMotion::shortestDrag, sensitivityWeight);
  const float length = DeviceConfigurator::Dpi() * inches;
  if (!_useEdgeLimitAmplitude) return length;
  const float distanceToLeftEdge = _mouseAnchor.x;
  const float distanceToRightEdge = float(engine::Screen::Width()) - _mouseAnchor.x;
  return std::min({length, distanceToLeftEdge, distanceToRightEdge});
}

void MouseSteering::BeginDrag(Vector2 position) {
  _flagResetBufferAnchor = false;
  _mouseAnchor = _lastPos = position;
  _bufferedFingerX = position.x;
}

// Updates the smoothed position of the finger, and records its movement for a flick.
void MouseSteering::FollowFinger(Vector2 position) {
  const float frames = Timers::UIDP();
  const Vector2 movement = position - _lastPos;
  _movement.SetLength(SampleCount(frames));
  _movement.Add(movement);
  _verticalGesturePrepped = true;
  _lastPos = position;

  const float horizontality = DragMotion::Horizontality(movement);
  _bufferedFingerX += _engagementEase * horizontality * (position.x - _bufferedFingerX);
  _engagementEase = DragMotion::Engage(_engagementEase, horizontality, frames);
}

// Moves the start of the drag away from the edge of the screen, so that the finger has room on both sides.
void MouseSteering::CenterAnchor(float fullDrag) {
  const float width = float(engine::Screen::Width());
  const float minRoom = fullDrag / 2;
  const bool isNearEdge = _mouseAnchor.x < minRoom || _mouseAnchor.x > width - minRoom;
  if (isNearEdge) _mouseAnchor.x += (width / 2 - _mouseAnchor.x) * DragMotion::centeringRate * Timers::UIDT();
}

// Ends the drag. Called in each frame in which no finger steers.
void MouseSteering::StopSteering() {
  if (_verticalGesturePrepped) CheckFlick();
  _verticalGesturePrepped = false;
  _movement.Clear();
  mCurrentSteerBase = _engagementEase = 0;
  _flagResetBufferAnchor = true;
}

// ---- gestures

// Boosts or brakes if the finger was lifted during a vertical movement. y increases upwards.
void MouseSteering::CheckFlick() {
  constexpr float minSpeedTimesDpi = 50;
  const float minSpeed = minSpeedTimesDpi / DeviceConfigurator::Dpi();  // pixels per frame; only a resting finger is slower
  const Vector2 movement = _movement.Average();
  if (!Car() || std::abs(movement.y) <= std::abs(movement.x)) return;
  if (movement.y < -minSpeed) OnBrakeInput();
  else if (movement.y > minSpeed && Car()->allowBoost && boostControls == eBoostControlType::SwipeUp) OnBoostInput();
}

// Boosts if the player has chosen another gesture than a flick. These boost even while the car brakes; a flick only ends the
// braking.
void MouseSteering::CheckTaps(Vector2 position) {
  const auto& touches = Input::Touches();
  if (touches.empty()) return;
  const engine::Touch& finger = touches.front();
  const bool isDoubleTap = finger.phase == engine::TouchPhase::Began && RecordTap(position);

  const bool shouldBoost = (boostControls == eBoostControlType::DoubleTap && isDoubleTap) ||
      (boostControls == eBoostControlType::MultiTouchTap && HasInput() && touches.size() > 1) ||
      (boostControls == eBoostControlType::ForceTouch && HasInput() && IsPressedHard(finger));
  if (shouldBoost && Car()) Car()->Handling()->TriggerBoost();
}

bool MouseSteering::RecordTap(Vector2 position) {
  const double now = engine::Clock::realTime;
  const bool isDoubleTap = now - lastTimeTouch < doubleTapTime && engine::Distance(position, lastInputPos) < doubleTapDistance;
  lastTimeTouch = now;
  lastInputPos = position;
  return isDoubleTap;
}

}  // namespace KovraEngine
