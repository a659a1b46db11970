/*
 * Breaks rocks by swapping a solid object for a broken one, and lets some of them roll along a
 * spline first. A sequence starts its rocks one after another; each rolls until its path ends or
 * it hits a car, and both cases end in Trigger. The travelling flag links these parts: it drives
 * the warning and the trail, and decides whether a touch hurts a car. A rock breaks once, and must
 * be reset before it can break again.
 */
#include "game/race/setpieces/Avalanche.h"
#include "core/Timers.h"
#include "core/splines/SplineTraveller.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CameraImpulseAsset.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/FirstSeconds.h"
#include "game/vehicle/physics/CarCollider.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using Norv::Splines::SplineTraveller;

namespace KovraEngine {

REGISTER(Avalanche);
REGISTER(BreakableRock);
REGISTER(AvalancheRock);
REGISTER(AvalancheRockSequence);
REGISTER(RockImpact);

// ---- rocks

void BreakableRock::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  OPTIONAL(m_SolidRock);
  OPTIONAL(m_BrokenRock);
  OPTIONAL(m_BrokenRockAnimator);
  OPTIONAL(m_CameraShake);
}

void BreakableRock::Reset() {
  mTriggered = false;
  if (m_BrokenRockAnimator && m_BrokenRockAnimator->HasState("Idle")) {
    m_BrokenRockAnimator->Play("Idle");
    m_BrokenRockAnimator->SetBool("Triggered", false);
  }
  if (m_BrokenRock) m_BrokenRock->SetActive(false);
  if (m_SolidRock) m_SolidRock->SetActive(true);
}

void BreakableRock::Trigger() {
  if (mTriggered) return;
  mTriggered = true;
  if (m_SolidRock) m_SolidRock->SetActive(false);
  if (m_BrokenRock) ShowRubble();
  if (!m_BrokenRockAnimator) return;
  m_BrokenRockAnimator->SetEnabled(true);
  m_BrokenRockAnimator->SetBool("Triggered", true);
}

// The solid rock may have rolled away from its starting place, so the rubble takes over its pose
// before it appears.
void BreakableRock::ShowRubble() {
  engine::Transform& rubble = *m_BrokenRock->Transform();
  if (m_SolidRock) {
    const engine::Transform& rock = *m_SolidRock->Transform();
    rubble.SetPositionAndRotation(rock.Position(), rock.Rotation());
    rubble.SetLocalScale(rock.LocalScale());
  }
  m_BrokenRock->SetActive(true);
  Data_Audio::sounds().TrackWallSmash()->Play(m_BrokenRock);
  if (m_CameraShake && GameEngine::IsWorldPointVisible(rubble.Position())) m_CameraShake->GenerateImpulse(rubble.Position());
}

// ---- rolling rocks

void AvalancheRock::Declare(engine::Declaration& d) {
  BreakableRock::Declare(d);
  OPTIONAL(m_Warning);
  OPTIONAL(m_Trail);
}

void AvalancheRock::SetTravelling(bool to) {
  mTravelling = to;
  if (m_Warning) m_Warning->SetActive(to);
  if (!m_Trail) return;
  if (to) m_Trail->Play();
  else m_Trail->Stop();
}

// The path belongs to the solid rock. It is travelled once, not in a loop, since EachFrame takes a
// progress of 1 as the end.
void AvalancheRock::AtCreation() {
  mSpineTraveller = m_SolidRock ? m_SolidRock->Get<SplineTraveller>() : nullptr;
  if (mSpineTraveller) {
    mSpineTraveller->SetTravelMode(Norv::Splines::SplineTravelMode::Once);
    mSpineTraveller->SetResetOnEnable(true);
  }
  Reset();
}

void AvalancheRock::AtEnable() {
  ResetTravel();              // the rock may have been disabled while it was rolling
  BreakableRock::AtEnable();  // last, since it breaks the rock if m_TriggerOnEnable is set
}

void AvalancheRock::Reset() {
  BreakableRock::Reset();
  ResetTravel();
}

// Puts the rock back at the start of its path, but unlike Reset it doesn't make a broken rock
// whole.
void AvalancheRock::ResetTravel() {
  SetTravelling(false);
  if (mSpineTraveller) {
    mSpineTraveller->SetAutoUpdate(false);
    mSpineTraveller->SetTime(0);
  }
}

void AvalancheRock::TriggerTravel() {
  if (!mSpineTraveller) return Trigger();  // the rock has no path
  SetTravelling(true);
  mSpineTraveller->SetTime(0);
  mSpineTraveller->SetAutoUpdate(true);
}

void AvalancheRock::EachFrame() {
  if (!mTravelling) return;
  // Only the position is copied, so the trail doesn't turn with the rock. m_SolidRock can't be
  // null here: a rock travels only if a traveller was found on it.
  if (m_Trail) m_Trail->object->Transform()->SetPosition(m_SolidRock->Transform()->Position());
  if (mSpineTraveller->Progress() >= 1) Trigger();
}

// Clears the flag even if the rock is already broken, so that RockImpact ignores the rock from now
// on.
void AvalancheRock::Trigger() {
  SetTravelling(false);
  BreakableRock::Trigger();
}

void RockImpact::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Rock);
  FIELD(m_Damage);
}

void RockImpact::AtTriggerEnter(engine::Ref<engine::Collider> other) {
  const engine::Ref<DriftCar> car = CarCollider::CarOf(*other);
  if (!car || !m_Rock->IsTravelling()) return;
  // Breaking the rock first ends its travel, so a second collider of the same car does no further
  // damage. During the first seconds the rock still breaks, but the car is spared.
  m_Rock->Trigger();
  if (IsInFirstSeconds()) return;
  // With a damage of 30, a reduction of 0 costs the full 30, and a reduction of 0.5 costs 30 / 1.5
  // = 20.
  car->ApplyDamage(m_Damage / (car->Handling()->DamageReduction() + 1));
  car->ExplosionHit(1, engine::PositionOf(*this));
}

// ---- sequence of rocks

void AvalancheRockSequence::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  FIELD(m_Rocks);
  FIELD(m_InitialDelay);
  FIELD(m_Interval);
}

void AvalancheRockSequence::Reset() {
  mTriggered = false;
  mDelayTimer = mIntervalTimer = 0;
  mRockIndex = 0;
  for (const auto& rock : m_Rocks)
    if (rock) rock->Reset();
}

void AvalancheRockSequence::Trigger() {
  if (mTriggered) return;
  mTriggered = true;
  mDelayTimer = m_InitialDelay;
  mIntervalTimer = 0;
}

void AvalancheRockSequence::EachFrame() {
  if (!mTriggered || mRockIndex >= m_Rocks.size()) return;
  mDelayTimer -= Timers::GameDT();
  if (mDelayTimer > 0) return;
  // This timer starts at 0, so the first rock rolls in the very frame in which the initial delay
  // runs out. At most one rock starts per frame.
  mIntervalTimer -= Timers::GameDT();
  if (mIntervalTimer > 0) return;

  mIntervalTimer = m_Interval.Random();
  const engine::Ref<AvalancheRock> rock = m_Rocks[mRockIndex];
  // The index and the timer move on before the null check, so an empty entry leaves a pause of one
  // interval.
  ++mRockIndex;
  if (!rock) return;
  // Makes a rock whole that has been broken before; otherwise its Trigger would do nothing at the
  // end of the path.
  rock->Reset();
  rock->TriggerTravel();
}

}  // namespace KovraEngine
