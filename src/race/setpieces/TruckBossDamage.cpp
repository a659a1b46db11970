/*
 * Keeps a body on the pose of the watched truck and plays the effects whose health share the truck
 * has fallen below. When the truck is taken down, EachFrame starts Burst, which throws the debris
 * and then sets off explosions one after another. mBurst ties these together: once set, it keeps
 * the trim off, makes the health count as 0 and stays set until the next call of Watch.
 */
#include "race/setpieces/TruckBossDamage.h"
#include "data/sheets/audio/sounds.h"
#include "engine/core/Declaration.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "engine/core/Routine.h"
#include "engine/physics/RigidBody.h"
#include "race/cameras/CarCamera.h"
#include "race/cinematics/ScriptedSequence.h"
#include "race/effects/FxDoor.h"
#include "race/setpieces/PyrotechnicsManager.h"
#include "race/takedowns/TakedownOpponentData.h"
#include "vehicle/assembly/Vehicle.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Ref, engine::SceneObject, engine::Vector3;

REGISTER(TruckBossDamage);

static constexpr float betweenBursts = .16f, debrisLife = 7;  // s

void TruckBossDamage::Stage::Declare(engine::Declaration& d) {
  FIELD(Health);
  FIELD(Effect);
}
void TruckBossDamage::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Body);
  OPTIONAL(m_Trim);
  FIELD(m_Stages);
  OPTIONAL(m_Explosion);
  FIELD(m_Bursts);
  OPTIONAL(m_Debris);
  OPTIONAL(m_LastBlow);
}

void TruckBossDamage::Watch(Ref<KovraEngine::DriftCar> truck) {
  mTruck = truck;
  // Has to come before the return below: otherwise a truck watched without a last blow would keep
  // the flag of the one before and never burst.
  mBurst = false;
  if (!m_LastBlow) return;
  m_LastBlow->customLookTarget = truck->vehicle->TransformBody;
  if (const Ref<KovraEngine::TakedownOpponentData> worth = truck->object->Get<KovraEngine::TakedownOpponentData>())
    worth->TakedownSequenceOverride = m_LastBlow;
}

void TruckBossDamage::EachFrame() {
  const bool isThere = mTruck && mTruck->object->IsActive();
  if (isThere) {
    const engine::Transform& body = *mTruck->vehicle->TransformBody;
    m_Body->SetPositionAndRotation(body.Position(), body.Rotation());
    // The flag is set in the same step as it is tested, so the routine starts once although
    // DidGetTakenDown may stay true for many frames.
    if (mTruck->DidGetTakenDown && !std::exchange(mBurst, true)) StartRoutine(Burst());
  }
  // The old state is read before SetActive changes it, so that with a trim the doors are cleared
  // in the frame in which it comes on.
  const bool wasTrimmed = m_Trim && m_Trim->IsSwitchedOn(), isTrimmed = isThere && !mBurst;
  if (m_Trim) m_Trim->SetActive(isTrimmed);
  if (isTrimmed && !wasTrimmed)  // the face is bolted over the back doors
    for (const Ref<FxDoor>& door : mTruck->vehicle->object->All<FxDoor>(engine::Reach::Below, true)) door->Clear();
  // A share of the starting health: 30 of 120 gives .25, which lights a stage set at .5 but not
  // one at .2. Infinity lights none while the truck is away, 0 lights every stage above 0, and the
  // lower bound of 1 prevents a division by zero.
  const float health = !isThere ? engine::Infinity : mBurst ? 0 : mTruck->Health() / std::max(mTruck->HealthStarting(), 1.f);
  for (const Stage& stage : m_Stages) {
    const bool burns = health < stage.Health;
    // Effects that are already in the right state are left alone, so one that is playing isn't
    // started again each frame.
    if (burns == stage.Effect->IsPlaying()) continue;
    if (burns) stage.Effect->Play();
    else stage.Effect->Stop();
  }
}

engine::Routine TruckBossDamage::Burst() {
  ScatterDebris();
  Data_Audio::sounds().TrackExplosionSlowMotion()->Play(object);  // as it is seen
  for (const Vector3& place : m_Bursts) {
    // Worked out anew for each burst, because the body may have moved on with the truck during the
    // wait.
    const Vector3 point = m_Body->TransformPoint(place);
    if (PyrotechnicsManager::IsInstantiated())
      PyrotechnicsManager::Instance()->CreateExplosion(m_Explosion, point, {0, 0, false, false, 2});
    Data_Audio::sounds().HelicopterMissileExplode()->Play(object);
    CarCamera::Explosion(.6f);
    co_await engine::Seconds(betweenBursts);
  }
}

void TruckBossDamage::ScatterDebris() {
  if (!m_Debris) return;
  const Ref<SceneObject> debris = m_Debris->Copy(object);
  debris->Transform()->SetPositionAndRotation(m_Body->Position(), m_Body->Rotation());
  const Vector3 pace = mTruck->Handling()->velocity(), middle = m_Body->Position();
  for (const Ref<engine::RigidBody>& piece : debris->All<engine::RigidBody>(engine::Reach::Below)) {
    const Vector3 out = engine::Normalized(piece->object->Transform()->Position() - middle);
    // Pieces keep roughly the truck's own pace, so they fly along with it: at 40 m/s they get 30
    // to 42 of it, plus a push away from the middle and one upwards.
    piece->SetVelocity(pace * engine::Random::Range(.75f, 1.05f) + out * engine::Random::Range(4.f, 10.f) +
        Vector3(0, engine::Random::Range(7.f, 15.f), 0));
    piece->SetAngularVelocity(engine::Random::OnUnitSphere() * 7.f);
  }
  // The debris is passed as a parameter, not captured: a coroutine keeps its parameters while it
  // waits, but captures would be gone with the lambda at the end of this statement.
  engine::Routine end = [](Ref<SceneObject> debris) -> engine::Routine {
    co_await engine::Seconds(debrisLife);
    if (debris) debris->Destroy();
  }(debris);
  StartRoutine(std::move(end));
}
