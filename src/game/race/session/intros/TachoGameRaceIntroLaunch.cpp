// The rev-counter game, the start of the race, and the boost for a good start.
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/input/Input.h"
#include "game/audio/CarAudio.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/cameras/CameraRumble.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/intros/TachoGameRaceIntro.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/PlayerCarInput.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

static void RumbleCamera(float amplitude, float frequency, float seconds) {
  Ref<CarCamera> chaseCamera = GameEngine::Instance()->Camera();
  if (chaseCamera && chaseCamera->rumble) chaseCamera->rumble->Play(amplitude, frequency, seconds);
}
// Restores the slight downward angle of the exhaust flames, which OnPlay has straightened.
static void ResetNitroAngle(const DriftCar& car) {
  for (Ref<FxExhaust> exhaust : car.vehicle->ExhaustFx) exhaust->ResetNitroAngle();
}

// ---- the rev-counter game

void TachoGameRaceIntro::GameStep(HandleInput input) {
  HoldCar();
  DriftCar& player = *GameEngine::PlayerCar();

  // Factors for the frequency of the camera's rumble: while no input is handled, and with the needle in the green zone.
  constexpr float idleFrequency = .1f, greenFrequency = 3;
  float frequencyFactor = idleFrequency;
  if (input == HandleInput::Yes) {
    const bool hadInput = std::exchange(mHasInput, IsThrottleHeld());
    MoveNeedle();
    Send(Message::raceTachoUpdate, mRevValue);
    if (mHasInput != hadInput) Send(Message::raceTachoInput, mHasInput ? 1.f : 0.f);

    const bool isGreen = TachoExtensions::GetTachoInputResult(Dial().get(), mRevValue) == TachoResult::Perfect;
    if (isGreen) player.Handling()->BoostFXStart(FxNitroStrength::Mid);
    else player.Handling()->BoostFXStop();
    frequencyFactor = isGreen ? greenFrequency : 1;
    ShakeBody();
  }

  const float frequency = cameraRumbleFrequency.Evaluate(mRevValue) * frequencyFactor;
  RumbleCamera(cameraRumbleAmplitude.Evaluate(mRevValue), frequency, /*seconds=*/1);  // renewed in each frame
  if (player.Audio()) player.Audio()->Rev(mRevValue, {.revUp = mHasInput});
}

void TachoGameRaceIntro::HoldCar() {
  DriftHandling& handling = *GameEngine::PlayerCar()->Handling();
  handling.SetVelocity(engine::Vector3Zero);
  handling.SetAngularVelocity(engine::Vector3Zero);
}

// Moves the needle up while a control is held, else down. It rises at a constant speed. It falls ever more slowly, since timeLeft
// is the time to 0, but the needle only falls to the position of an idling engine.
void TachoGameRaceIntro::MoveNeedle() {
  constexpr float defaultDuration = .5f;  // s
  float duration = 0;                     // time in s in which the needle crosses the whole dial
  if (Dial()) duration = mHasInput ? Dial()->TachoAcceleration() : Dial()->TachoDeceleration();
  if (duration <= 0) duration = defaultDuration;

  const bool isRising = mHasInput;
  const float target = isRising ? 1 : mRevValueMin;
  const float timeLeft = duration * (isRising ? 1 - mRevValue : mRevValue);
  float next = target;
  if (timeLeft > 0) {
    const float share = GameEngine::Instance()->UnscaledDeltaTime() / timeLeft;
    next = mRevValue + (target - mRevValue) * share;
  }
  if (!std::isfinite(next)) return;  // the needle has arrived, and timeLeft is too small to divide by

  const float lowest = isRising ? 0 : std::min(mRevValueMin, mRevValue);  // in a long frame, the needle doesn't fall below idle
  mRevValue = engine::Clamp(next, lowest, 1);
}

void TachoGameRaceIntro::ShakeBody() {
  engine::Transform& body = *GameEngine::PlayerCar()->vehicle->TransformBody;
  Vector3 offset = m_ChassisRumbleScale * mRevValue;
  for (int axis = 0; axis < 3; ++axis)
    if (RandomNorv::Value() < .5f) offset[axis] = -offset[axis];
  body.SetLocalPosition(engine::Lerp(body.LocalPosition(), offset, Timers::GameDT() * m_ChassisRumbleSpeed));
}

// ---- start of the race

void TachoGameRaceIntro::Launch() {
  DriftCar& player = *GameEngine::PlayerCar();
  ShowNumber(StartCountdown::GoStep);  // also plays its sound; a good start then shows the result in place of "go"
  Send(Message::raceStartCountdownEnd);
  if (m_Sequence) m_Sequence->waitFlag = SEQUENCE_WAIT_FLAG::NONE;  // the camera returns to the chase
  player.vehicle->TransformBody->SetLocalPosition(engine::Vector3Zero);
  player.Handling()->BoostFXStop();

  const TachoResult result = TachoExtensions::GetTachoInputResult(Dial().get(), mRevValue);
  LevelGoalCheck::SetTachoResult(result);
  mLockSteeringControl = false;
  mLockSteeringDelay = SteeringLockAfterGo(result);
  if (result == TachoResult::None) {
    ResetNitroAngle(player);
    player.SetAllowBoost(true);
  } else {
    const bool isPerfect = result == TachoResult::Perfect;
    player.Handling()->RefillBoost(isPerfect ? m_BoostFillPerfect : m_BoostFillGood);
    StartRoutine(BoostAfterDelay(result));
    HideNumbers();
    Send(Message::raceTachoResult, float(result));
  }
  Complete();
}

// The better the start, the sooner the player can steer.
float TachoGameRaceIntro::SteeringLockAfterGo(TachoResult result) const {
  switch (result) {
    case TachoResult::Perfect: return m_MinTapControlDelay;
    case TachoResult::Good: return engine::Lerp(m_MinTapControlDelay, m_MaxTapControlDelay, .5f);
    case TachoResult::None: break;
  }
  return m_MaxTapControlDelay;
}

void TachoGameRaceIntro::OnCompleted() {
  if (mIsFTUE) Storage::User().TutorialData().SetTutorialComplete(Tutorial::Tacho);
}

engine::Routine TachoGameRaceIntro::BoostAfterDelay(TachoResult result) {
  if (m_AutoBoostDelay > 0) co_await engine::Seconds(m_AutoBoostDelay);
  Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) co_return;
  ResetNitroAngle(*player);
  player->SetAllowBoost(true);
  const bool isPerfect = result == TachoResult::Perfect;
  // After a good start, the flames are at most of medium strength.
  const FxNitroStrength goodStrength = std::min(player->Handling()->GetDefaultBoostFXStrength(), FxNitroStrength::Mid);
  player->Handling()->TriggerBoost(isPerfect ? FxNitroStrength::High : goodStrength);
  constexpr float rumbleDuration = 1.6f;  // s
  if (isPerfect) RumbleCamera(/*amplitude=*/.2f, /*frequency=*/8, rumbleDuration);
  else RumbleCamera(/*amplitude=*/.1f, /*frequency=*/4, rumbleDuration);
}

// Locks the steering until "go", and mLockSteeringDelay seconds longer.
engine::Routine TachoGameRaceIntro::LockSteering() {
  constexpr float reminderTime = .1f;  // the reminder appears this many seconds before steering is unlocked
  bool hasReminded = !m_ShowTapReminder;
  Ref<PlayerCarInput> input = PlayerInput();
  while (input && mLockSteeringDelay > 0) {
    input->InputEnabled = false;
    input->SteeringDriver()->ClearSteering();
    const bool isAfterGo = !mLockSteeringControl;
    if (isAfterGo) {
      mLockSteeringDelay -= Timers::GameDT();
      if (mLockSteeringDelay <= reminderTime && !hasReminded) {
        hasReminded = true;
        // Only for touch screens: the thumb that has revved the engine now steers. Keys don't change their function.
        if (!engine::Input::UsesKeyboard()) Send(Message::tap_reminder);
      }
    }
    co_await engine::NextFrame();
  }
  input = PlayerInput();
  if (input) input->InputEnabled = true;
}

}  // namespace KovraEngine
