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
  const bool hasFaded = fadeTime <= 0 || age > fadeTime;
  UpdateAmount(hasFaded ? 0 : (1 - age / fadeTime) * setAmount_lastAmount);
}

bool FxBase::CacheCamera() {
  if (!cachedCamera) cachedCamera = engine::Camera::Main();
  return bool(cachedCamera);
}

void FxBase::EachFrame() {
  const bool isSeen = CacheCamera();
  if (isSeen) SetTime(Timers::GameTime());
}

void FxBase::SetCollisionPlane(Ref<engine::ParticleSystem> system, CollisionPlane change) {
  if (!system) return;
  auto& planes = system->planes;
  std::erase_if(planes, [](auto& plane) { return !plane; });

  if (change == CollisionPlane::Remove) {
    if (!planes.empty()) planes.front()->object->Destroy();
    planes.clear();
    return;
  }
  system->settings.collides = true;
  if (planes.empty()) {
    Ref<GameEngine> race = GameEngine::InstanceOrDefault();
    planes.push_back(engine::SceneObject::Create("_collisionPlane", race ? race->object : nullptr)->Transform());
  }

  constexpr float maxDepth = 8;  // m
  const engine::RaycastHit ground = engine::Physics::RaycastDown(system->object->Transform()->Position(), maxDepth,
      LayerMasks::EngineGround | LayerMasks::EngineJump, engine::Triggers::Ignore);
  // If there is no ground within reach, the plane lies at height 0.
  planes.front()->SetPosition(ground ? ground.point : engine::Vector3Zero);
  if (ground) planes.front()->SetRotation(engine::FromToRotation(engine::Vector3Up, ground.normal));
}
