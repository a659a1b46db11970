#include "game/race/cinematics/RaceFinishAnimation.h"
#include "core/Layers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/PhysicMaterial.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/cameras/CameraLook.h"
#include "game/race/cameras/NarrowScreenView.h"
#include "game/race/cinematics/VehicleAnimationSwapper.h"
#include "game/race/effects/FxSmokeTyre.h"
#include "game/vehicle/assembly/Vehicle.h"

using engine::Ref, Kovra::RoadSurfaceType;

namespace KovraEngine {

REGISTER(RaceFinishAnimation);

void RaceFinishAnimation::SurfaceEffect::Declare(engine::Declaration& d) {
  FIELD(SurfaceType);
  OPTIONAL(ParticleSystem);
  OPTIONAL(PhysicMaterial);
  FIELD(Continuous);
}

void RaceFinishAnimation::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_SurfaceParticleFx);
  FIELD(m_VehicleSwapper);
  FIELD(m_TestSurfaceType);
  CALL(StartSmoke);
  CALL(StopSmoke);
}

// Keeps the vehicle swapper from starting the animation at its AtCreation, which is too early: the car isn't there yet.
void RaceFinishAnimation::AtLoaded() {
  if (m_VehicleSwapper) m_VehicleSwapper->triggerAnimationOnAwake = false;
}
void RaceFinishAnimation::AtCreation() {
  for (SurfaceEffect& effect : m_SurfaceParticleFx)
    if (effect.ParticleSystem) effect.ParticleSystem->Stop();
}

// ---- surfaces. If m_SurfaceParticleFx contains a surface twice, the last entry counts.

const RaceFinishAnimation::SurfaceEffect* RaceFinishAnimation::EffectOf(RoadSurfaceType type) const {
  const SurfaceEffect* found = nullptr;
  for (const SurfaceEffect& effect : m_SurfaceParticleFx)
    if (effect.SurfaceType == type) found = &effect;
  return found;
}

RoadSurfaceType RaceFinishAnimation::GetSurfaceTypeByPhysicMaterial(Ref<engine::PhysicMaterial> mtl) const {
  RoadSurfaceType type = m_TestSurfaceType;
  for (const SurfaceEffect& effect : m_SurfaceParticleFx)
    if (mtl && effect.PhysicMaterial == mtl) type = effect.SurfaceType;
  return type;
}

// ---- start

engine::Routine RaceFinishAnimation::SetupAndPlay(Ref<Vehicles::Vehicle> vehicle) {
  m_VehicleSwapper->object->SetActive(true);
  vehicle->object->SetActive(true);
  while (vehicle && !vehicle->IsReady()) co_await engine::NextFrame();
  if (!vehicle) co_return;
  m_VehicleSwapper->SetBlackenOpactiy(0, Transition::Instant);
  m_VehicleSwapper->handleSound = true;
  m_VehicleSwapper->ReplaceWithVehicle(vehicle);
  vehicle->SetLightsEnabled(true);
  BindWheels(*vehicle);
  mTyresSmoke = true;
  m_VehicleSwapper->TriggerAnimation();
  AimCamera();
}

// Runs the components that set the field of view and the aim of the scene's camera. They would start only in the next frame, but
// this frame is already visible.
void RaceFinishAnimation::AimCamera() {
  if (const auto minViewWidth = object->Get<MinViewWidth>(engine::Scope::Descendants)) minViewWidth->EachFrame();
  if (const auto cameraLook = object->Get<CameraLook>(engine::Scope::Descendants)) cameraLook->EachFrame();
}

// The names of a car's wheels end with their position: "_RR" is the rear right wheel. Without such a name, the last wheel counts as
// the rear right one.
void RaceFinishAnimation::BindWheels(Vehicles::Vehicle& car) {
  mWheelData.assign(car.WheelTransforms.size(), {});
  mRearRight = mWheelData.empty() ? 0 : mWheelData.size() - 1;
  for (size_t i = 0; i < mWheelData.size(); ++i) {
    if (i < car.TyreFx.size() && car.TyreFx[i]) car.TyreFx[i]->SetWheelData(&mWheelData[i]);
    if (car.WheelTransforms[i]->object->name.ends_with("_RR")) mRearRight = i;
  }
}

// ---- each frame

void RaceFinishAnimation::EachFrame() {
  if (!m_VehicleSwapper->ActiveVehicle()) return;
  UpdateWheelContacts();
  SmokeTyres();
}

void RaceFinishAnimation::UpdateWheelContacts() {
  constexpr float startHeight = .1f;  // m above the wheel's centre
  const Vehicles::Vehicle& car = *m_VehicleSwapper->ActiveVehicle();
  const float range = car.Data.wheelRadius * 2;
  for (size_t i = 0; i < mWheelData.size(); ++i) {
    const engine::Vector3 from = car.WheelTransforms[i]->Position() + engine::Vector3Up * startHeight;
    const engine::RaycastHit hit = engine::Physics::RaycastDown(from, range, LayerMasks::EngineGround, engine::Triggers::Ignore);
    WheelData& wheel = mWheelData[i];
    wheel.HasContact = bool(hit);
    wheel.RaycastHit = hit;
    wheel.ContactPoint = hit ? hit.point : engine::Vector3Zero;
    wheel.SurfaceType = hit ? GetSurfaceTypeByPhysicMaterial(hit.collider->Material()) : RoadSurfaceType::None;
  }
}

void RaceFinishAnimation::SmokeTyres() {
  for (Ref<FxSmokeTyre> tyre : m_VehicleSwapper->ActiveVehicle()->TyreFx) {
    if (!tyre) continue;
    const SurfaceEffect* effect = EffectOf(tyre->CurrentSurfaceType());
    const bool smokes = mTyresSmoke && effect && effect->Continuous;
    tyre->SetAmount(smokes ? 1 : 0, FxSmokeTyre::fadeOutTime);
  }
}

// ---- smoke where the car stops

void RaceFinishAnimation::StartSmoke() {
  StopSmoke();
  const SurfaceEffect* effect = mWheelData.empty() ? nullptr : EffectOf(mWheelData[mRearRight].SurfaceType);
  if (!effect || !effect->ParticleSystem) return;
  mActiveFinalParticles = effect->ParticleSystem;
  mActiveFinalParticles->object->SetActive(true);
  mActiveFinalParticles->Play();
}

void RaceFinishAnimation::StopSmoke() {
  mTyresSmoke = false;
  if (mActiveFinalParticles) mActiveFinalParticles->Stop();
  mActiveFinalParticles = nullptr;
}

}  // namespace KovraEngine
