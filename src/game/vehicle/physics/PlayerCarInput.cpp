#include "game/vehicle/physics/PlayerCarInput.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Register.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(PlayerCarInput);

void PlayerCarInput::AtCreation() {
  UserSettingsData::OnControlsChanged.Add<&PlayerCarInput::OnUserControlsChanged>(this);
  OnUserControlsChanged();
}

void PlayerCarInput::OnDestroyed() { UserSettingsData::OnControlsChanged.Remove<&PlayerCarInput::OnUserControlsChanged>(this); }

void PlayerCarInput::OnUserControlsChanged() {
  m_SteeringControl = UserSettingsData::SteerControls();
  m_BoostControl = UserSettingsData::BoostControls();
  if (!mSteeringDriver || m_SteeringControl != mActiveSteeringType) BindSteeringDriver(m_SteeringControl);
  else mSteeringDriver->Input()->SetBoostControlType(m_BoostControl);
}

// Activates the driver component for a steering mode. The previous one stays on the object, and is reused if the player switches
// back.
void PlayerCarInput::BindSteeringDriver(eSteeringType driverType) {
  mActiveSteeringType = driverType;
  if (driverType == eSteeringType::Tap) BindSteeringDriver(SceneObjectExtensions::GetOrAddComponent<TapSteeringDriver>(object));
  else BindSteeringDriver(SceneObjectExtensions::GetOrAddComponent<DragSteeringDriver>(object));
}

void PlayerCarInput::BindSteeringDriver(Ref<KovraEngine::SteeringDriver> driver) {
  mSteeringDriver = driver;
  mSteeringDriver->Initialize();
  mSteeringDriver->Input()->SetBoostControlType(m_BoostControl);
}

// ---- each frame

bool PlayerCarInput::HasControl() {
  Ref<DriftCar> car = Car();
  if (!car || car->DidCrash || car->DidFallThroughLevel || (car->Navigator() && car->Navigator()->HasControl())) return false;
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return !race || !race->CurrentScriptedSequenceHasAIControl();
}

void PlayerCarInput::ProcessInput() {
  ISteeringInput& input = *mSteeringDriver->Input();
  input.Process();

  const bool hasControl = InputEnabled && HasControl();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool isDriving = hasControl && race && race->IsCarEngineEnabled();  // false before the start
  if (!isDriving) {
    // Only the release of a finger counts. Otherwise, the next touch would continue from the old position.
    if (!input.HasInput()) mSteeringDriver->UpdateSteering();
    if (!hasControl) ClearSteering();
    return;
  }

  mSteeringDriver->UpdateSteering();
  mCurrentSteerBase = mSteeringDriver->Steering();
  UsePedals(input);
}

// Gestures brake for a fixed time, keys for as long as they are held.
void PlayerCarInput::UsePedals(const ISteeringInput& input) {
  DriftHandling& handling = *Car()->Handling();
  if (input.IsBoosting()) {
    if (input.IsBrakeHeld()) handling.CancelBrakes();  // otherwise, the first press on boost would only end the braking
    return OnBoostInput();
  }
  if (input.IsBrakeReleased()) return handling.CancelBrakes();
  // After a boost or a respawn, the key may still be held although the car doesn't brake any more.
  const bool isHeldWithoutEffect = input.IsBrakeHeld() && !handling.IsBraking() && !handling.IsBoosting();
  if (input.IsBraking() || isHeldWithoutEffect) OnBrakeInput();
}

}  // namespace KovraEngine
