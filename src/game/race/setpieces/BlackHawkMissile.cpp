#include "game/race/setpieces/BlackHawkMissile.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/PyrotechnicsManager.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(BlackHawkMissile);

void BlackHawkMissile::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(m_Trail);
  FIELD(m_CurveStrength);
  FIELD(m_CurveControlForwardDistance);
  FIELD(m_CurveControlPointOffset);
  FIELD(m_ExplosionEffects);
  FIELD(m_ShakeMultiplier);
  OPTIONAL(m_CameraShakeImpulse);
}

// The path bends towards a control point, which lies straight ahead of the launcher. m_CurveStrength is the control point's
// distance from the start, and its height between start and target, both as a share of the whole way.
void BlackHawkMissile::SetTrajectory(Vector3 origin, Vector3 destination, Vector3 forward) {
  ThrowIfLaunched();
  mStart = origin;
  mTarget = destination;
  const float controlDistance = engine::Distance(origin, destination) * m_CurveStrength * m_CurveControlForwardDistance;
  mControlPoint = origin + forward * controlDistance;
  mControlPoint.y = engine::Lerp(origin.y, destination.y, m_CurveStrength);
  mControlPoint += m_CurveControlPointOffset;
  mPreviousPosition = PositionAt(-.01f);  // a point just before the start, which determines the first direction of flight
  object->Transform()->SetPositionAndRotation(origin, engine::LookRotation(forward));
}

// Returns a point of the missile's path, which is a quadratic Bézier curve.
Vector3 BlackHawkMissile::PositionAt(float progress) const {
  if (m_CurveStrength == 0) return engine::Lerp(mStart, mTarget, progress);
  const float remaining = 1 - progress;
  return mStart * (remaining * remaining) + mControlPoint * (2 * remaining * progress) + mTarget * (progress * progress);
}

void BlackHawkMissile::AtCreation() {
  FormationAttackProjectile::AtCreation();
  if (m_Trail) {
    mTrailPosition = m_Trail->object->Transform()->LocalPosition();
    mTrailRotation = m_Trail->object->Transform()->LocalRotation();
  }
}

void BlackHawkMissile::Launch() {
  mLaunched = mFirstUpdate = true;
  if (!m_Trail) return;
  m_Trail->object->SetParent(object);  // the trail was detached at the last explosion
  m_Trail->object->Transform()->SetLocalPosition(mTrailPosition);
  m_Trail->object->Transform()->SetLocalRotation(mTrailRotation);
  m_Trail->Clear();
}

void BlackHawkMissile::EachFrame() {
  if (!mLaunched) return;
  if (mFirstUpdate) {  // the missile is shown at the launcher once before it flies
    mFirstUpdate = false;
    mLaunchTime = Timers::GameTime();
    if (m_Trail) m_Trail->Clear();
  }
  const float progress = GetFlightProgress();
  const Vector3 position = PositionAt(progress);
  object->Transform()->SetPosition(position);
  if (progress >= 1) return Explode(position);
  const Vector3 movement = position - mPreviousPosition;
  if (engine::SqrMagnitude(movement) <= .001f) return;  // too little for a direction
  object->Transform()->SetRotation(engine::LookRotation(movement));
  mPreviousPosition = position;
}

void BlackHawkMissile::Explode(Vector3 point) {
  if (SpawnExplosion && !m_ExplosionEffects.empty() && PyrotechnicsManager::IsInstantiated()) {
    const size_t index = size_t(RandomNorv::Range(0, int(m_ExplosionEffects.size())));
    const Ref<Explosion> explosion = PyrotechnicsManager::Instance()->CreateExplosion(
        m_ExplosionEffects[index], point, {.Damage = mDamage, .DamageRadius = mDamageRadius, .Shake = false, .Lifespan = 2});
    PlayExplosionEffects(explosion, point);
  }
  Exploded(this, point);
  if (m_Trail) m_Trail->object->SetParent(object->Parent());  // the trail stays in place and fades out
  Despawn();
}

// Returns true if the point is in the camera's picture or just beside it, whatever its height. GameEngine::IsWorldPointVisible is
// less strict: it accepts all points in front of the camera.
static bool IsInPicture(const engine::Camera& camera, Vector3 point) {
  constexpr float margin = .2f;  // share of the picture's width
  const Vector3 viewportPoint = camera.WorldToViewport(point);
  return viewportPoint.z > 0 && viewportPoint.x > -margin && viewportPoint.x < 1 + margin;
}

void BlackHawkMissile::PlayExplosionEffects(Ref<Explosion> explosion, Vector3 point) {
  if (explosion) Data_Audio::sounds().HelicopterMissileExplode()->Play(explosion->object);
  const Ref<CarCamera> camera = GameEngine::IsInstantiated() ? GameEngine::Instance()->Camera() : nullptr;
  if (!camera || !camera->Camera() || !IsInPicture(*camera->Camera(), point)) return;
  if (m_CameraShakeImpulse) m_CameraShakeImpulse->GenerateImpulse(point);
  else camera->WallKnock(m_ShakeMultiplier * shakeAmplitude);
}

void BlackHawkMissile::OnDespawned() {
  mFirstUpdate = false;
  mDamage = mDamageRadius = mDuration = 0;
  SpawnExplosion = true;
}

}  // namespace KovraEngine
