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

using engine::Clamp, engine::Input, engine::Vector2;

namespace KovraEngine {

REGISTER(MouseSteering);

void MouseSteering::Declare(engine::Declaration& d) {
  CarInput::Declare(d);
  FIELD(_useEdgeLimitAmplitude);
  FIELD(hardLimit);
}

bool MouseSteering::HasInput() const {
  return Input::Touches().empty() ? Input::IsMouseHeld() : IsOnScreen(Input::Touches().front());
}

bool MouseSteering::IsTakenOver() {
  engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return (race && race->CurrentScriptedSequenceHasAIControl()) || (Car() && Car()->Navigator() && Car()->Navigator()->HasControl());
}

void MouseSteering::EachFrame() {
  if (IsTakenOver()) return ClearSteering();
  const Vector2 position = Input::Touches().empty() ? _lastPos : Input::Touches().front().position;  // the mouse counts as a touch
  if (HasInput() && IsInSteeringArea(position)) Steer(position);
  else StopSteering();
  CheckTaps(position);
}

float MouseSteering::ZoneWidth() const {
  const float sensitivity = UserSettingsData::ControlSensitivty() * SteeringDriver::SensitivityOfRace();
  const float sensitivityWeight = Clamp(sensitivity * sensitivity, .1f, 1);  // squared, for fine steps at low sensitivities
  const float zone = DeviceConfigurator::Dpi() * engine::Lerp(DragMotion::longestDrag, DragMotion::shortestDrag, sensitivityWeight);
  return _useEdgeLimitAmplitude ? std::min({zone, _mouseAnchor.x, float(engine::Screen::Width()) - _mouseAnchor.x}) : zone;
}

void MouseSteering::Steer(Vector2 position) {
  const float frames = Timers::UIDP(), width = float(engine::Screen::Width()), zone = std::max(ZoneWidth(), 1.f);
  if (_flagResetBufferAnchor) {
    _flagResetBufferAnchor = false;
    _mouseAnchor = _lastPos = position;
    _bufferedFingerX = position.x;
  }
  const Vector2 movement = _lastPos - position;
  _movement.SetLength(SampleCount(frames));
  _movement.Add(movement);
  _verticalGesturePrepped = true;
  _lastPos = position;

  const float horizontality = DragMotion::Horizontality(movement);
  _bufferedFingerX += _engagementEase * horizontality * (position.x - _bufferedFingerX);
  _engagementEase = DragMotion::Engage(_engagementEase, horizontality, frames);
  const float steer = DragMotion::Soften(Clamp((_mouseAnchor.x - _bufferedFingerX) / zone, -1, 1));
  mCurrentSteerBase = Clamp(steer * SteeringDriver::SequenceFactor(), -hardLimit, hardLimit);

  const bool isNearEdge = _mouseAnchor.x < zone / 2 || _mouseAnchor.x > width - zone / 2;
  if (isNearEdge) _mouseAnchor.x += (width / 2 - _mouseAnchor.x) * DragMotion::centringRate * Timers::UIDT();
}

void MouseSteering::StopSteering() {
  if (_verticalGesturePrepped) CheckFlick();
  _verticalGesturePrepped = false;
  _movement.Clear();
  mCurrentSteerBase = _engagementEase = 0;
  _flagResetBufferAnchor = true;
}

// Boosts or brakes if the finger was lifted during a vertical movement.
void MouseSteering::CheckFlick() {
  const Vector2 movement = _movement.Average();
  // Lowest speed of a flick in pixels per frame; so low that only a resting finger is no flick
  const float minSpeed = 50 / DeviceConfigurator::Dpi();
  if (!Car() || std::abs(movement.y) <= std::abs(movement.x)) return;
  if (movement.y > minSpeed) OnBrakeInput();
  else if (movement.y < -minSpeed && Car()->allowBoost && boostControls == eBoostControlType::SwipeUp) OnBoostInput();
}

void MouseSteering::CheckTaps(Vector2 position) {
  const auto& touches = Input::Touches();
  bool shouldBoost = false;
  // These two gestures boost for as long as they last. Unlike a flick, they don't end braking.
  if (boostControls == eBoostControlType::MultiTouchTap) shouldBoost = HasInput() && touches.size() > 1;
  else if (boostControls == eBoostControlType::ForceTouch)
    shouldBoost = HasInput() && !touches.empty() && IsPressedHard(touches.front());
  if (!touches.empty() && touches.front().phase == engine::TouchPhase::Began) {
    const double now = engine::Clock::realTime;
    shouldBoost |= boostControls == eBoostControlType::DoubleTap && now - lastTimeTouch < doubleTapTime &&
        engine::Distance(position, lastInputPos) < doubleTapDistance;
    lastTimeTouch = now;
    lastInputPos = position;
  }
  if (shouldBoost && Car()) Car()->Handling()->TriggerBoost();
}

}  // namespace KovraEngine
