#include "game/vehicle/physics/MouseSteering.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/window/Screen.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/SteeringDriver.h"

using engine::Clamp, engine::Clamp01, engine::Input, engine::Touch, engine::Vector2;

namespace KovraEngine {

REGISTER(MouseSteering);

// Length of a drag to full lock, at the lowest and at the highest sensitivity.
static constexpr float maxZoneInches = .425f;
static constexpr float minZoneInches = .1615f;

static constexpr float minFlickSpeed = 50;  // divided by the screen's dpi, this is the threshold in pixels per frame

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
  const Vector2 position = Input::Touches().empty() ? _lastPos : Input::Touches().front().position;
  constexpr float steeringArea = .75f;  // share of the screen's height, below the HUD
  _controlEngaged = HasInput() && position.y < float(engine::Screen::Height()) * steeringArea;
  if (_controlEngaged) Steer(position);
  else EndTrack();
  CheckTaps(position);
}

float MouseSteering::ZoneWidth() const {
  const float raceFactor = GameEngine::currentRace.Get() ? GameEngine::currentRace->steeringMultiplier : 0;
  const float sensitivity = UserSettingsData::ControlSensitivty() * (raceFactor ? raceFactor : 1);
  const float zone =
      DeviceConfigurator::Dpi() * engine::Lerp(maxZoneInches, minZoneInches, Clamp(sensitivity * sensitivity, .1f, 1));
  return _useEdgeLimitAmplitude ? std::min({zone, _mouseAnchor.x, float(engine::Screen::Width()) - _mouseAnchor.x}) : zone;
}

void MouseSteering::Steer(Vector2 position) {
  const float frames = Timers::UIDP(), width = float(engine::Screen::Width()), zone = std::max(ZoneWidth(), 1.f);
  if (_flagResetBufferAnchor) {
    _flagResetBufferAnchor = false;
    _mouseAnchor = _lastPos = position;
    _bufferedFingerX = position.x;
  }
  _verticalGesturePrepped = true;
  currentChangeSpeed = DragSteeringDriver::ChangeSmoothing(mCurrentSteerBase - lastBaseVal);
  lastBaseVal = mCurrentSteerBase;

  const Vector2 movement = _lastPos - position, averageMovement = _movement.Average();
  _movement.SetLength(SampleCount(frames));
  _movement.Add(movement);
  _lastPos = position;
  const float horizontality = DragSteeringDriver::Horizontality(movement);
  _bufferedFingerX += _engagementEase * horizontality * (position.x - _bufferedFingerX);
  const float steer = Clamp((_mouseAnchor.x - _bufferedFingerX) / zone, -1, 1);

  // Near the edge of the screen, the anchor moves towards the centre, so that the finger has room on both sides.
  constexpr float anchorRate = 1.5f;  // share of the distance per second
  if (_mouseAnchor.x < zone / 2 || _mouseAnchor.x > width - zone / 2)
    _mouseAnchor.x += (width / 2 - _mouseAnchor.x) * anchorRate * Timers::UIDT();

  mCurrentSteerBase = Clamp(DragSteeringDriver::Soften(steer) * SteeringDriver::SequenceFactor(), -hardLimit, hardLimit);
  _engagementEase += (1 - _engagementEase) * DragSteeringDriver::EngagementGain(horizontality, frames);
  const float steerWeight = DragSteeringDriver::SteerWeight(averageMovement);
  currentSteerEased +=
      (mCurrentSteerBase - currentSteerEased) * Clamp01(frames * steerWeight * _engagementEase * (1 - currentChangeSpeed));
}

// Called when the finger is lifted: detects flicks.
void MouseSteering::EndTrack() {
  const Vector2 movement = _movement.Average();
  const float minSpeed = minFlickSpeed / DeviceConfigurator::Dpi();
  if (_verticalGesturePrepped && Car() && std::abs(movement.y) > std::abs(movement.x)) {
    if (movement.y > minSpeed) OnBrakeInput();
    else if (movement.y < -minSpeed && Car()->allowBoost && boostControls == eBoostControlType::SwipeUp) OnBoostInput();
  }
  _verticalGesturePrepped = false;
  _movement.Clear();
  mCurrentSteerBase = currentSteerEased = _engagementEase = 0;
  _flagResetBufferAnchor = true;
}

void MouseSteering::CheckTaps(Vector2 position) {
  const auto& touches = Input::Touches();
  bool shouldBoost = false;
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
