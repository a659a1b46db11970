#include "game/vehicle/physics/SteeringDriver.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/window/Screen.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/data/races/DRace.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"

using engine::Clamp, engine::Clamp01, engine::Vector2;

namespace KovraEngine {

REGISTER(TapSteeringDriver);
REGISTER(DragSteeringDriver);

// ---- common to both modes

void SteeringDriver::AtCreation() {
  UserSettingsData::OnControlsChanged.Add<&SteeringDriver::UpdateFromSettings>(this);
  UpdateFromSettings();
}
void SteeringDriver::UpdateFromSettings() {
  mSteeringDir = IsFlipped() ? -1 : 1;
  mSteeringSensitivity = UserSettingsData::ControlSensitivty();
}

float SteeringDriver::SensitivityOfRace() {
  if (!GameEngine::currentRace.Get()) return 1;
  const float factor = GameEngine::currentRace->steeringMultiplier;
  return factor == 0 ? 1 : factor;  // 0: the race doesn't set it
}

void SteeringDriver::ClampSteering() {
  mSteeringBase = Clamp(mSteeringBase, -m_SteerLimit, m_SteerLimit);
  mSteeringEased = Clamp(mSteeringEased, -m_SteerLimit, m_SteerLimit);
}

float SteeringDriver::SequenceFactor() {
  engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  engine::Ref<ScriptedSequence> sequence = race ? race->CurrentScriptedSequence() : nullptr;
  return sequence && sequence->multiplyPlayerControlByTimeScale ? sequence->TimeScaleCurrent() : 1;
}

// Steering of a pressed key, by the share of the time to full lock that has passed. Keys can't be pressed halfway, so a third of
// the steering takes effect immediately, which lets a short press correct the line. A longer press makes the car slide.
static const engine::Curve keySteeringCurve = engine::Curve::Lines({{0, .3f}, {.6f, .6f}, {1, 1}});
static bool IsSteeredByKey() { return engine::Input::Touches().empty(); }  // the mouse counts as a touch
static float SideOf(Vector2 position) { return position.x > float(engine::Screen::Width()) / 2 ? 1 : -1; }

// ---- tap

void TapSteeringDriver::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_SteerLimit);
  FIELD(m_SteeringCurve);
  FIELD(m_SensitivityCurve);
  FIELD(m_MinSensitivitySteeringTime);
  FIELD(m_MaxSensitivitySteeringTime);
  FIELD(m_Sensitivity);
  FIELD(m_InputDelay);
  FIELD(DistanceThresholdMm);
  FIELD(SpeedThresholdMm);
}

void TapSteeringDriver::StartTouch(Vector2 position) {
  mResetStateFlag = false;
  mInputDeltaBuffer.Clear();
  mInputSpeedBuffer.Clear();
  mInputPrevPos = mInputStartPos = position;
  mSteeringEased = 0;
}

// Called while nothing steers. mInputDuration decreases slowly instead of becoming 0: the finger may only have slipped into the HUD
// for a moment.
void TapSteeringDriver::Release(float delta) {
  mSteeringBase = mSteeringEased = 0;
  mResetStateFlag = true;
  mInputDuration = std::max(mInputDuration - delta, 0.f);
  mInputDeltaBuffer.Clear();
}

void TapSteeringDriver::UpdateSteering() {
  const float delta = Timers::UIDT();
  const Vector2 position = mInput->Position();
  mControlEngaged = HasSteeringInput();
  if (!mControlEngaged) return Release(delta);
  if (mResetStateFlag) StartTouch(position);

  const float side = SideOf(position);
  // True if the later of two keys was released while the other one is still held
  const bool returnsToOtherKey = IsSteeredByKey() && mSteeringBase * side < 0;
  if (mInput->IsStarting() || returnsToOtherKey) mInputDuration = 0;
  const float sensitivity = m_SensitivityCurve.Evaluate(InputSensitivity());
  const float rampTime = engine::Lerp(m_MinSensitivitySteeringTime, m_MaxSensitivitySteeringTime, 1 - sensitivity);
  mInputDuration = std::min(mInputDuration + delta, rampTime + m_InputDelay);
  const float progress = rampTime > 0 ? Clamp01((mInputDuration - m_InputDelay) / rampTime) : 1;

  const float swipeFactor = VerticalSwipeFactor(position - mInputPrevPos, delta);
  mInputPrevPos = position;
  const engine::Curve& steeringCurve = IsSteeredByKey() ? keySteeringCurve : m_SteeringCurve;
  mSteeringBase = side * steeringCurve.Evaluate(progress * swipeFactor) * SequenceFactor();
  mSteeringEased += (mSteeringBase - mSteeringEased) * Clamp01(m_Sensitivity * Timers::UIDP());
  ClampSteering();
}

float TapSteeringDriver::VerticalSwipeFactor(Vector2 movement, float delta) {
  constexpr float mmPerInch = 25.4f;
  const float mmPerPixel = mmPerInch / DeviceConfigurator::Dpi();
  mInputDeltaBuffer.Add(movement);
  mInputSpeedBuffer.Add(delta > 0 ? engine::Magnitude(movement) * mmPerPixel / delta : 0);
  const Vector2 average = mInputDeltaBuffer.Average() * mmPerPixel;
  if (std::abs(average.y) <= DistanceThresholdMm || mInputSpeedBuffer.Average() <= SpeedThresholdMm) return 1;
  // 0 for a swipe straight up or down. The height is squared, so that the fastest swipes steer least.
  return Clamp01(std::abs(average.x) / (average.y * average.y));
}

void TapSteeringDriver::ClearSteering() {
  mSteeringBase = mSteeringEased = 0;
  mControlEngaged = false;
  mResetStateFlag = true;
  mInput->Reset();
}

// ---- drag

void DragSteeringDriver::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_SteerLimit);
  FIELD(m_Sensitivity);
  FIELD(m_SensitivityCurve);
  FIELD(m_MinPhysicalSteerRange);
  FIELD(m_MaxPhysicalSteerRange);
}

void DragSteeringDriver::UpdateSteering() {
  mControlEngaged = HasSteeringInput();
  if (!mControlEngaged) Release();
  else if (IsSteeredByKey()) SteerByKey();
  else SteerByFinger(mInput->Position());
}

void DragSteeringDriver::Release() {
  mInputBuffer.Clear();
  mSteeringBase = mSteeringEased = mEngagementEase = 0;
  mResetStateFlag = true;
}

void DragSteeringDriver::StartDrag(Vector2 position) {
  mResetStateFlag = false;
  mInputPrevPos = mInputAnchor = position;
  mInputBufferX = position.x;
}

void DragSteeringDriver::SteerByKey() {
  constexpr float timeToFullLock = .3f;  // s
  constexpr float easing = .8f;          // share of the difference in a frame of 1/60 s
  const float side = SideOf(mInput->Position());
  const bool wasSteeringThere = mSteeringBase * side > 0;
  if (!wasSteeringThere) mKeyDuration = 0;
  mKeyDuration = std::min(mKeyDuration + Timers::UIDT(), timeToFullLock);
  mSteeringBase = side * keySteeringCurve.Evaluate(mKeyDuration / timeToFullLock) * SequenceFactor();
  mSteeringEased += (mSteeringBase - mSteeringEased) * Clamp01(easing * Timers::UIDP());
  mInputBuffer.Clear();
  mResetStateFlag = true;  // a finger that follows starts a new drag
  ClampSteering();
}

// Weight of the steering: low for vertical movements, such as the swipe for a boost. average: movement of the last frames.
static float SteerWeight(Vector2 average) {
  return std::abs(average.y) > std::abs(average.x) ? std::abs(average.x) / std::abs(average.y) : 1;
}

// Returns how strongly the steering is smoothed: the more it has changed since the last frame, the stronger.
static float ChangeSmoothing(float change) {
  constexpr float smoothing = 7.5f, minSmoothing = .1f, maxSmoothing = .5f;
  return Clamp(std::abs(change) * smoothing, minSmoothing, maxSmoothing);
}

// Steers by the distance between the finger's smoothed position and the start of the drag. Short drags are then softened, and fast
// changes are smoothed.
void DragSteeringDriver::SteerByFinger(Vector2 position) {
  if (mResetStateFlag) StartDrag(position);
  mCurrentChangeSpeed = ChangeSmoothing(mSteeringBase - mSteeringBasePrev);
  mSteeringBasePrev = mSteeringBase;
  FollowFinger(position);

  const float zone = ZoneWidth();
  const float drag = Clamp((mInputBufferX - mInputAnchor.x) / zone, -1, 1);  // share of a drag to full lock
  CenterAnchor(drag, zone, Timers::UIDT());
  mSteeringBase = DragMotion::Soften(drag) * SequenceFactor();

  const float steerWeight = SteerWeight(mInputBuffer.Average());
  const float easing = Timers::UIDP() * steerWeight * mEngagementEase * (1 - mCurrentChangeSpeed);
  mSteeringEased += (mSteeringBase - mSteeringEased) * Clamp01(easing);
  ClampSteering();
}

// Updates the smoothed position of the finger. At the beginning of a drag and during vertical movements, it hardly follows.
void DragSteeringDriver::FollowFinger(Vector2 position) {
  const float frames = Timers::UIDP();
  const Vector2 movement = position - mInputPrevPos;
  const float horizontality = DragMotion::Horizontality(movement);
  mInputBuffer.SetLength(SampleCount(frames));
  mInputBuffer.Add(movement);
  mInputPrevPos = position;
  mInputBufferX += mEngagementEase * horizontality * (position.x - mInputBufferX);
  mEngagementEase = DragMotion::Engage(mEngagementEase, horizontality, frames);
}

// Returns how far in pixels the finger has to move for full lock from mInputAnchor, where the drag began. It is less at a high
// sensitivity.
float DragSteeringDriver::ZoneWidth() const {
  const float sensitivity = m_SensitivityCurve.Evaluate(InputSensitivity() * m_Sensitivity);
  const float dpi = DeviceConfigurator::Dpi(), minZone = dpi * m_MinPhysicalSteerRange;
  return std::max(engine::LerpUnclamped(minZone, dpi * m_MaxPhysicalSteerRange, 1 - sensitivity), minZone);
}

// Moves the anchor towards the centre when the finger steers towards an edge of the screen and has no room left.
void DragSteeringDriver::CenterAnchor(float drag, float zone, float delta) {
  constexpr float margin = 25;           // pixels
  constexpr float nearlyFullLock = .9f;  // drag at which the finger may have reached the edge
  const float width = float(engine::Screen::Width()), center = width / 2, x = mInputAnchor.x;
  const bool isNearEdge = x + zone + margin > width || x - (zone + margin) < 0;
  const bool pointsToLeftEdge = drag <= -nearlyFullLock && x < center;
  const bool pointsToRightEdge = drag >= nearlyFullLock && x > center;
  if (isNearEdge && (pointsToLeftEdge || pointsToRightEdge)) mInputAnchor.x += (center - x) * DragMotion::centeringRate * delta;
}

void DragSteeringDriver::ClearSteering() {
  mInput->Reset();
  mInputBuffer.Clear();
  mSteeringBase = mSteeringBasePrev = mSteeringEased = 0;
  mInputBufferX = mEngagementEase = mCurrentChangeSpeed = 0;
  mControlEngaged = false;
  mResetStateFlag = true;
}

}  // namespace KovraEngine
