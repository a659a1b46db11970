#include "game/race/session/intros/TachoGameRaceIntro.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/FxExhaust.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/PlayerCarInput.h"
#include "toolkit/framework/DeviceScreen.h"
#include "toolkit/framework/UIPopupManager.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(TachoGameRaceIntro);

engine::Static<bool> TachoGameRaceIntro::TutorialRunning;
engine::Static<engine::Shared<ITachoDataProvider>> TachoGameRaceIntro::DialOverride;

void TachoGameRaceIntro::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(m_Sequence);
  OPTIONAL(m_Anchor);
  OPTIONAL(m_Animation);
  OPTIONAL(m_CountdownAnimator);
  FIELD(m_CountdowNumbers);
  FIELD(m_PlayAnimation);
  FIELD(m_WaitForAnimation);
  FIELD(m_ChassisRumbleScale);
  FIELD(m_ChassisRumbleSpeed);
  FIELD(cameraRumbleAmplitude);
  FIELD(cameraRumbleFrequency);
  FIELD(m_AutoBoostDelay);
  FIELD(m_BoostFillPerfect);
  FIELD(m_BoostFillGood);
  FIELD(m_PreventTapControls);
  FIELD(m_ShowTapReminder);
  FIELD(m_MinTapControlDelay);
  FIELD(m_MaxTapControlDelay);
  FIELD(m_CountdownDelay);
}

Ref<PlayerCarInput> TachoGameRaceIntro::PlayerInput() const {
  Ref<DriftCar> player = GameEngine::PlayerCar();
  return player ? player->CInput().As<PlayerCarInput>() : nullptr;
}
// Returns true while the player revs the engine: with any steering input, or with the keys that usually accelerate.
bool TachoGameRaceIntro::IsThrottleHeld() const {
  return PlayerInput()->HasInput() || engine::Input::IsHeld(engine::Key::Up) || engine::Input::IsHeld(engine::Key::Space);
}
bool TachoGameRaceIntro::Validate() const { return bool(PlayerInput()); }

void TachoGameRaceIntro::Reset() {
  mUpdateLoop = nullptr;  // the loop uses the player's car, which may be destroyed already
  if (m_Animation) m_Animation->Stop();
  HideNumbers();
}

// ---- set-up

void TachoGameRaceIntro::OnPlay() {
  Send(Message::hudActivate);
  Ref<DriftCar> player = GameEngine::PlayerCar();
  player->SetAllowBoost(false);
  if (m_PreventTapControls && PlayerInput()->SteeringControl() == eSteeringType::Tap) {
    mLockSteeringControl = true;
    mLockSteeringDelay = m_MaxTapControlDelay;  // applies until Launch sets the time that fits the result
    StartRoutine(LockSteering());
  }
  mDataProvider = player->carUpgradeData;
  StartSequence();

  countdown.delay = m_CountdownDelay;
  countdown.Reset();
  mHasInput = mScreenPressed = false;
  constexpr float minIdle = .08f, maxIdle = .1f;  // shares of the dial
  mRevValueMin = RandomNorv::RangeWithNewSeed(minIdle, maxIdle);
  mRevValue = mRevValueMin;

  for (Ref<FxExhaust> exhaust : player->vehicle->ExhaustFx)
    exhaust->SetNitroAngle(0);  // a standing car's flames point straight back
  HideNumbers();
  PlayAnimationOrBegin();
}

void TachoGameRaceIntro::StartSequence() {
  if (!m_Sequence) return;
  const engine::Transform& car = *GameEngine::PlayerCar()->object->Transform();
  m_Sequence->object->Transform()->SetPositionAndRotation(car.Position(), car.Rotation());
  m_Sequence->waitFlag = SEQUENCE_WAIT_FLAG::waitIndefinitely;
  m_Sequence->waitPoint = 0;  // the camera stays at the start until Launch clears waitFlag
  RaiseCameraAnchor();
  GameEngine::Instance()->SetScriptedSequence(m_Sequence, {.forceReset = true});
}

// Raises the camera so far that a tall car doesn't hide the road: by a share of the distance from which the whole car fits into the
// picture, which is size / 2 / sin(fov / 2).
void TachoGameRaceIntro::RaiseCameraAnchor() {
  Ref<CarCamera> chaseCamera = GameEngine::Instance()->Camera();
  const auto& body = GameEngine::PlayerCar()->vehicle->MeshCollider;
  if (!m_Anchor || !chaseCamera || !chaseCamera->Camera() || !body) return;
  const Vector3 size = body->WorldBounds().Size();
  const float verticalFov = chaseCamera->FieldOfView() * engine::Deg2Rad;
  const float horizontalFov = 2 * std::atan(std::tan(verticalFov / 2) * chaseCamera->Camera()->Aspect());
  constexpr float lowCar = 1.5f, highCar = 10;  // m; the share is 0 behind a low car, and 2 / Pi behind a high one
  const float heightWeight = engine::InverseLerp(lowCar, highCar, size.y);
  const float rise = heightWeight * engine::Magnitude(size) / engine::Pi / std::sin(std::min(verticalFov, horizontalFov) / 2);

  Vector3 position = m_Anchor->LocalPosition();
  if (!mAnchorHeight) mAnchorHeight = position.y;
  position.y = *mAnchorHeight + rise;
  m_Anchor->SetLocalPosition(position);
}

void TachoGameRaceIntro::PlayAnimationOrBegin() {
  PlaceNumbers();
  mIsFTUE = !Storage::User().TutorialData().IsTutorialCompleted(Tutorial::Tacho);
  TutorialRunning = mIsFTUE;
  if (!m_Animation || !m_PlayAnimation || mIsFTUE) return BeginRevving();
  m_Animation->Play(*GameEngine::PlayerCar()->object->Transform());
  if (!m_WaitForAnimation) return BeginRevving();
  // The player can skip to the rev counter with any press. The camera animation then continues behind the dial.
  mUpdateLoop = [this] {
    if (!m_Animation->IsPlaying() || engine::Input::IsAnyPressed()) BeginRevving();
  };
}

void TachoGameRaceIntro::BeginRevving() {
  mUpdateLoop = [this] { MainLoop(); };
  mFirstPressDelay = .15f;  // s; the press that ended the animation must not start the countdown, too
  Send(Message::raceTachoStart, 0, Dial());
  if (mIsFTUE) StartRoutine(Tutorial());
}

// Lets the HUD explain the rev counter, then puts the needle in the middle of the green zone to show the goal. The HUD resets
// TutorialRunning when the player closes the explanation.
engine::Routine TachoGameRaceIntro::Tutorial() {
  Send(Message::raceTachoTutorialStart, 0, Dial());
  constexpr float timeout = 3;  // time in s without an open popup, after which the tutorial counts as closed
  float timeWithoutPopup = 0;
  while (TutorialRunning && timeWithoutPopup < timeout) {
    if (UIPopupManager::IsAnyPopupOpen()) timeWithoutPopup = 0;
    co_await engine::NextFrame();
    timeWithoutPopup += Timers::UIDT();
  }
  TutorialRunning = false;
  countdown.Reset();
  if (Dial()) mRevValue = Dial()->TachoGreenStart() + Dial()->TachoGreenSize() * .5f;
  Send(Message::raceTachoTutorialEnd, mRevValue);

  constexpr float thumbDelay = .25f;  // s
  co_await engine::RealSeconds(thumbDelay);
  Send(Message::raceTachoShowThumbTutorial);
}

// ---- each frame

void TachoGameRaceIntro::EachFrame() {
  PlaceNumbers();  // depends on the screen's orientation, which may have changed
  RaceIntro::EachFrame();
}

void TachoGameRaceIntro::MainLoop() {
  if (TutorialRunning) return GameStep(HandleInput::No);
  if (!mScreenPressed) return WatchForFirstPress();
  const int step = countdown.Advance(GameEngine::Instance()->UnscaledDeltaTime());
  if (step == StartCountdown::GoStep) return Launch();
  GameStep(HandleInput::Yes);
  if (step > 0) ShowNumber(step);
}

void TachoGameRaceIntro::WatchForFirstPress() {
  mFirstPressDelay -= Timers::GameDT();
  // A click also starts the countdown, even if the mouse doesn't steer.
  mScreenPressed = mFirstPressDelay <= 0 && (engine::Input::IsMouseHeld() || IsThrottleHeld());
  Send(mScreenPressed ? Message::raceTachoHideThumbIndicator : Message::raceTachoShowThumbIndicator);
  GameStep(mFirstPressDelay <= 0 ? HandleInput::Yes : HandleInput::No);
}

// ---- countdown numbers

void TachoGameRaceIntro::PlaceNumbers() {
  if (!m_CountdownAnimator) return;
  engine::Transform& numbers = *m_CountdownAnimator->object->Transform();
  Vector3 position = numbers.LocalPosition();
  constexpr float landscapeZ = -8, portraitZ = -1.1f;  // m from the car
  position.z = Kovra::ScreenDimensions::Current().IsLandscape() ? landscapeZ : portraitZ;
  numbers.SetLocalPosition(position);
}

void TachoGameRaceIntro::ShowNumber(int step) {
  if (!m_CountdownAnimator) return;
  m_CountdownAnimator->object->SetActive(true);
  m_CountdownAnimator->SetEnabled(true);
  m_CountdownAnimator->SetInteger("Countdown", step);
}

void TachoGameRaceIntro::HideNumbers() {
  if (!m_CountdownAnimator) return;
  m_CountdownAnimator->object->SetActive(false);
  m_CountdownAnimator->SetEnabled(false);
  m_CountdownAnimator->SetInteger("Countdown", 0);
  for (auto& number : m_CountdowNumbers)
    if (number) number->SetActive(false);
}

}  // namespace KovraEngine
