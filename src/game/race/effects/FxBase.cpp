/*
 * Works out how much of a car effect is left, and keeps a plane under a particle system for its
 * particles to bounce on. SetAmount only records an amount, a start time and a fade time; SetTime
 * computes the remainder from them and hands it to UpdateAmount, which subclasses override.
 * Nothing is accumulated from frame to frame, so the result depends only on the last recorded
 * values and the time passed in.
 */
#include "game/race/effects/FxBase.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Camera.h"
#include "game/race/session/GameEngine.h"

using engine::Ref, engine::Vector3;

engine::Static<Ref<engine::Camera>> FxBase::cachedCamera;

void FxBase::SetAmount(float amount, float timeFadeOut) { SetAmountAndTime(amount, Timers::GameTime(), timeFadeOut); }
void FxBase::SetAmountAndTime(float amount, float time, float timeFadeOut) {
  setAmount_lastAmount = engine::Clamp01(amount);
  setAmount_lastTime = time;
  setAmount_lastFadeTime = timeFadeOut;
}
void FxBase::SetTime(float time) {
  const float age = time - setAmount_lastTime;
  const float fadeTime = setAmount_lastFadeTime;
  const bool hasFaded = fadeTime <= 0 || age > fadeTime;  // with a fade time of 0, the effect ends at once
  // The fade is linear: an amount of 0.8 with a fade time of 2 s is down to (1 - 0.25) * 0.8 = 0.6
  // after 0.5 s.
  UpdateAmount(hasFaded ? 0 : (1 - age / fadeTime) * setAmount_lastAmount);
}

bool FxBase::CacheCamera() {
  if (!cachedCamera) cachedCamera = engine::Camera::Main();
  return bool(cachedCamera);
}

void FxBase::EachFrame() {
  if (CacheCamera()) SetTime(Timers::GameTime());  // without a camera, nothing can be seen
}

// ---- the collision plane. Each particle system has at most one.

static void RemoveCollisionPlane(engine::ParticleSystem& system) {
  if (!system.planes.empty()) system.planes.front()->object->Destroy();
  system.planes.clear();
}

static void PlaceCollisionPlane(engine::ParticleSystem& system) {
  // An existing plane is moved instead of adding a second one, so repeated crashes don't pile up
  // objects.
  if (system.planes.empty()) {
    Ref<GameEngine> race = GameEngine::InstanceOrDefault();
    system.planes.push_back(engine::SceneObject::Create("_collisionPlane", race ? race->object : nullptr)->Transform());
  }
  constexpr float maxDepth = 8;  // m
  const engine::RaycastHit ground = engine::Physics::RaycastDown(system.object->Transform()->Position(), maxDepth,
      LayerMasks::EngineGround | LayerMasks::EngineJump, engine::Triggers::Ignore);
  // Without ground within reach, the plane lies level at height 0.
  const Vector3 position = ground ? ground.point : engine::Vector3Zero;
  const Vector3 normal = ground ? ground.normal : engine::Vector3Up;
  system.planes.front()->SetPositionAndRotation(position, engine::FromToRotation(engine::Vector3Up, normal));
}

void FxBase::SetCollisionPlane(Ref<engine::ParticleSystem> system, CollisionPlane change) {
  if (!system) return;
  // Dead references have to go first: PlaceCollisionPlane creates a plane only if the list is
  // empty, and both helpers use its first entry unchecked.
  std::erase_if(system->planes, [](auto& plane) { return !plane; });  // the plane is destroyed together with its race
  if (change == CollisionPlane::Add) PlaceCollisionPlane(*system);
  else RemoveCollisionPlane(*system);
}
