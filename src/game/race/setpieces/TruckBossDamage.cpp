#include "game/race/setpieces/TruckBossDamage.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Routine.h"
#include "engine/render/Renderer.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/FxDoor.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/PyrotechnicsManager.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3, KovraEngine::DriftCar;

REGISTER(TruckBossDamage);

void TruckBossDamage::Stage::Declare(engine::Declaration& d) {
  FIELD(Health);
  FIELD(Effect);
}

void TruckBossDamage::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Body);
  FIELD(m_Trim);
  FIELD(m_Stages);

  FIELD(m_LastBlow);
  FIELD(m_Explosion);
  FIELD(m_Bursts);
  FIELD(m_Debris);
}

void TruckBossDamage::SetTruck(Ref<DriftCar> truck) {
  mTruck = truck;
  mHasBlownUp = false;
  if (!mCameraTarget) mCameraTarget = engine::SceneObject::Create("look at", object)->Transform();
  m_LastBlow->customLookTarget = mCameraTarget;
  if (const Ref<KovraEngine::TakedownOpponentData> targetData = truck->object->Get<KovraEngine::TakedownOpponentData>())
    targetData->TakedownSequenceOverride = m_LastBlow;
}

void TruckBossDamage::EachFrame() {
  const bool isActive = mTruck && mTruck->object->IsActive();
  if (isActive) FollowTruck();
  ShowTrim(isActive && !mHasBlownUp);
  ShowFires(isActive ? Health() : engine::Infinity);
}

void TruckBossDamage::FollowTruck() {
  ListenToCamera();
  UpdateScene();
  const engine::Transform& body = *mTruck->vehicle->TransformBody;
  m_Body->SetPositionAndRotation(body.Position(), body.Rotation());
  if (mTruck->DidGetTakenDown && !mHasBlownUp) {
    mHasBlownUp = true;
    StartRoutine(BlowUp());
  }
}

// ---- the trim

void TruckBossDamage::ShowTrim(bool isVisible) {
  const bool appears = isVisible && !m_Trim->IsSwitchedOn();
  m_Trim->SetActive(isVisible);
  if (!appears) return;
  // Closes the back doors, which the trim covers.
  for (const Ref<FxDoor>& door : mTruck->vehicle->object->All<FxDoor>(engine::Scope::Descendants, engine::Inactive::Include))
    door->Clear();
}

// Subscribes as soon as the race's camera exists, since the race creates it after the truck.
void TruckBossDamage::ListenToCamera() {
  const Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  if (!camera || camera == mCamera) return;
  mCamera = camera;
  camera->OnCameraLateUpdate.Add<&TruckBossDamage::OnCameraLateUpdate>(this);
}

// Hides the trim together with the truck's body, which NearObjectHider hides while it would fill the whole picture.
void TruckBossDamage::OnCameraLateUpdate() {
  if (!mTruck || !mTruck->vehicle) return;
  const Ref<engine::MeshRenderer> truckBody = mTruck->vehicle->object->Get<engine::MeshRenderer>(engine::Scope::Descendants);
  if (truckBody) m_Trim->Get<engine::MeshRenderer>()->isShadowOnly = truckBody->isShadowOnly;
}

// ---- the fires

float TruckBossDamage::Health() const { return mHasBlownUp ? 0 : mTruck->Health() / std::max(mTruck->HealthStarting(), 1.f); }

void TruckBossDamage::ShowFires(float atHealth) {
  for (const Stage& stage : m_Stages) {
    const bool isBurning = atHealth < stage.Health;
    if (isBurning == stage.Effect->IsPlaying()) continue;
    if (isBurning) stage.Effect->Play();
    else stage.Effect->Stop();
  }
}

// ---- the last blow

// Any hit can be the last, so the scene is prepared in each frame. Once it has begun, only the place at which it looks moves.
void TruckBossDamage::UpdateScene() {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return;
  const Vector3 toTruck = mTruck->vehicle->TransformBody->Position() - PositionOf(*player);
  const float distanceAhead = engine::Dot(toTruck, player->object->Transform()->Forward());  // m from the player to the truck
  const bool hasBegun = mTruck->DidGetTakenDown;
  if (!hasBegun) PlaceCamera(distanceAhead);

  // The camera looks at the wreck until the player reaches it. Then it looks along the road instead of back.
  constexpr float reachedDistance = 5;  // m
  const bool hasReachedWreck = hasBegun && distanceAhead <= reachedDistance;
  if (!hasReachedWreck) mTargetFromPlayer = toTruck;
  mCameraTarget->SetPosition(PositionOf(*player) + mTargetFromPlayer);
}

// Places the camera so that the player is between the camera and the truck. distanceAhead: below 0 if the truck is behind the
// player
void TruckBossDamage::PlaceCamera(float distanceAhead) {
  const bool isTruckBehind = distanceAhead < 0;
  float& cameraZ = m_LastBlow->cameraDeviationPositionA.z;  // m ahead of the player
  cameraZ = isTruckBehind ? std::abs(cameraZ) : -std::abs(cameraZ);
  m_LastBlow->lookAtPlayer = isTruckBehind;
}

engine::Routine TruckBossDamage::BlowUp() {
  constexpr float shakeMagnitude = .6f;
  constexpr float burstInterval = .16f;  // s
  m_Debris->Scatter(object, *m_Body, mTruck->Handling()->velocity());
  Data_Audio::sounds().TrackExplosionSlowMotion()->Play(m_Body->object);  // the scene is in slow motion
  for (const Vector3& offset : m_Bursts) {
    const Vector3 position = m_Body->TransformPoint(offset);
    if (PyrotechnicsManager::IsInstantiated())
      PyrotechnicsManager::Instance()->CreateExplosion(
          m_Explosion, position, {.Damage = 0, .DamageRadius = 0, .Shockwave = false, .Shake = false, .Lifespan = 2});
    Data_Audio::sounds().HelicopterMissileExplode()->Play(m_Body->object);
    CarCamera::Explosion(shakeMagnitude);
    co_await engine::Seconds(burstInterval);
  }
}
