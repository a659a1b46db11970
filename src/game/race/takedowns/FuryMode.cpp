/*
 * Ties the fury meter and timer in mState to the car. Each frame ends fury mode if the car can't
 * drive; otherwise it starts the mode when the conditions are met, then advances mState. The
 * handlers of Started and Stopped switch the visual effect, hit box, sound and boost, whatever
 * caused the change.
 */
#include "game/race/takedowns/FuryMode.h"
#include "engine/core/Clock.h"
#include "engine/core/Register.h"
#include "engine/storage/Resources.h"
#include "game/audio/CarAudio.h"
#include "game/race/effects/FxJetstream.h"
#include "game/race/effects/HitBox.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref;

namespace KovraEngine::Gameplay::EndlessTakedown {

REGISTER(FuryMode);

void FuryMode::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_MaxDuration);
  FIELD(m_BoostFill);
  FIELD(m_DamageCooldown);
  FIELD(m_HitBoxScale);

  // ---- not used by the game yet
  FIELD(m_BoostAutoTrigger);
  FIELD(m_InfiniteBoost);
  FIELD(m_ClearBoostOnStop);
  FIELD(m_Invincible);
}

void FuryMode::AtCreation() {
  GameEvents::EngineStateChanged.Add<&FuryMode::OnGameEngineStateChanged>(this);
  mDriftCar = object->Get<DriftCar>();
  if (mDriftCar && mDriftCar->vehicle) OnCarSetupComplete(mDriftCar);
  else if (mDriftCar) mDriftCar->SetupComplete.Add<&FuryMode::OnCarSetupComplete>(this);  // the vehicle is assembled later

  mState.SetMaxDuration(m_MaxDuration);
  mState.AutoStartOnMaxPool = false;  // a full meter doesn't start fury mode by itself, since the car has to be on the ground
  mState.Started.Add<&FuryMode::OnFuryModeStarted>(this);
  mState.Stopped.Add<&FuryMode::OnFuryModeStopped>(this);
}

void FuryMode::AtDestruction() {
  GameEvents::EngineStateChanged.Remove<&FuryMode::OnGameEngineStateChanged>(this);
  if (mDriftCar) mDriftCar->SetupComplete.Remove<&FuryMode::OnCarSetupComplete>(this);
}

void FuryMode::OnCarSetupComplete(Ref<DriftCar> car) {
  // A second call would add another hit box and lose the reference to the first.
  car->SetupComplete.Remove<&FuryMode::OnCarSetupComplete>(this);
  mFuryCollider = Effects::AddHitBox(*car, "FuryCollider", m_HitBoxScale);
}

void FuryMode::SetupFx() {
  // Called at the first frame and at each start of fury mode, so a template that failed to load is
  // tried again, while an existing effect is kept.
  if (mFuryFx || !mDriftCar) return;
  const Ref<FxFuryModeJetstream> effectTemplate = engine::Resources::Load<FxFuryModeJetstream>("fx_jetstreamFuryMode");
  if (!effectTemplate) return;
  mFuryFx = effectTemplate->object->Copy(object)->Get<FxFuryModeJetstream>();
  mFuryFx->Bind(mDriftCar);
}

void FuryMode::EachFrame() {
  const bool canDrive = mDriftCar && !mDriftCar->DidCrash && !mDriftCar->DidFallThroughLevel;
  // Stop() has no effect outside fury mode, so a partly filled meter isn't emptied here; without
  // Step, it doesn't drain either.
  if (!canDrive) return mState.Stop();

  const bool isMeterFull = mState.Pool() >= mState.PoolMax();
  // Has to come before Step, which drains the meter outside fury mode: a meter that has just been
  // filled would already be below its maximum.
  if (!mState.Active() && isMeterFull && mDriftCar->Handling()->IsTouchingGround()) mState.Start();
  // The first second doesn't count, so a full meter with a maximum duration of 10 s ends fury mode
  // about 11 s after its start.
  mState.Step(engine::Clock::delta);
}

void FuryMode::OnGameEngineStateChanged(const EngineStateEvent& event) {
  // Ends fury mode when the race stops, except for a pause.
  if (event.newState != ENGINESTATE::running && event.newState != ENGINESTATE::paused) mState.Stop();
}

void FuryMode::OnFuryModeStarted() {
  SetupFx();
  if (mFuryFx) {
    mFuryFx->object->SetActive(true);
    mFuryFx->Play();
  }
  if (mFuryCollider) mFuryCollider->object->SetActive(true);
  if (!mDriftCar) return;

  if (mDriftCar->Audio()) mDriftCar->Audio()->StartFuryMode();
  if (m_DamageCooldown > 0) mDriftCar->StartDamageCooldown(m_DamageCooldown);
  DriftHandling& handling = *mDriftCar->Handling();
  // The sum is limited to a full meter: at .3, the default fill of 1 gives 1.3, cut to 1, while a
  // fill of .5 would give .8.
  if (m_BoostFill > 0) handling.RefillBoost(engine::Clamp01(handling.BoostP() + m_BoostFill));
  // Comes after the refill, so that m_BoostAutoTrigger finds the added boost in the meter.
  StartOptionalEffects(handling);
}

void FuryMode::OnFuryModeStopped() {
  if (mFuryFx) mFuryFx->Stop();
  if (mFuryCollider) mFuryCollider->object->SetActive(false);
  if (!mDriftCar) return;

  StopOptionalEffects(*mDriftCar->Handling());
  if (mDriftCar->Audio()) mDriftCar->Audio()->StopFuryMode();
}

// ---- not used by the game yet

void FuryMode::StartOptionalEffects(DriftHandling& handling) {
  if (m_InfiniteBoost) handling.InfiniteBoost = true;
  else if (m_BoostAutoTrigger) handling.TriggerBoost();
  if (m_Invincible) mDriftCar->SetInvincible(true);
}

// Invincibility ends only if it was started here: at the end of a race, the car is invincible for another reason.
void FuryMode::StopOptionalEffects(DriftHandling& handling) {
  if (m_InfiniteBoost) handling.InfiniteBoost = false;
  if (m_Invincible) mDriftCar->SetInvincible(false);
  if (m_ClearBoostOnStop) handling.EndBoost({.resetMeter = true});
}

}  // namespace KovraEngine::Gameplay::EndlessTakedown
