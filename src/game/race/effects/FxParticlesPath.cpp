#include "game/race/effects/FxParticlesPath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/PhysicsQueries.h"

using engine::ParticleSystem, engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(FxParticlesPath);
REGISTER(FxSmokeTyrePath);
REGISTER(FxSparkEmitter);

// ---- particles along a path

void FxParticlesPathEmission::Declare(engine::Declaration& d) {
  FIELD(randomSeed);
  FIELD(emissionRate);
  FIELD(maxParticles);
  FIELD(timeAlongPath);
  FIELD(groundMask);
  FIELD(groundRaycastHeightBuffer);
  FIELD(groundRaycastDistance);
  FIELD(groundRaycastOffset);
  FIELD(timeRange);
}

bool FxParticlesPathEmission::RaycastGround(Vector3& position) const {
  const float heightAbove = std::max(groundRaycastHeightBuffer, 0.f);
  const float depthBelow = groundRaycastDistance > 0 ? groundRaycastDistance : engine::Infinity;
  const engine::RaycastHit ground =
      engine::Physics::RaycastDown(position + engine::Vector3Up * heightAbove, heightAbove + depthBelow, groundMask);
  if (ground) position = ground.point + ground.normal * groundRaycastOffset;
  return bool(ground);
}

static Vector3 ToParticleSpace(const ParticleSystem& system, Vector3 position) {
  const engine::ParticleSpace space = system.settings.space;
  if (space == engine::ParticleSpace::Local) return system.object->Transform()->InverseTransformPoint(position);
  if (space == engine::ParticleSpace::Custom && system.customSpace) return system.customSpace->InverseTransformPoint(position);
  return position;
}

// Removes all particles of the system, and stops its own emission. Because of the seed, particles that are emitted later always
// look the same.
static void Restart(ParticleSystem& system, uint32_t seed, int maxParticles) {
  system.seedsItself = false;
  system.seed = seed;
  system.settings.maxParticles = std::max(maxParticles, 1);
  system.strength = 0;
  system.SimulateFromStart(/*seconds=*/0);
}

void FxParticlesPathEmission::Emit(
    ParticleSystem& system, const PathBase& path, float time, FloatRange range, Vector3 pathOffset) const {
  Restart(system, randomSeed, maxParticles);
  const float start = engine::Clamp(range.Min(), 0, range.Max());
  const float end = engine::Clamp(range.Max(), start, 1);
  if (end <= start) return system.Simulate(time);  // nothing is emitted
  const int particleCount = std::max(emissionRate, 2);
  for (int i = 0; i < particleCount; ++i) {
    // The oldest particles are at the end of the range.
    const float pathProgress = engine::Lerp(end, start, float(i) / float(particleCount - 1));
    const engine::Matrix4 pose = path.GetTransform(pathProgress, engine::Vector3One);
    Vector3 position(pose * engine::Vector4(pathOffset, 1));
    if (groundMask == 0 || RaycastGround(position)) system.EmitAt(ToParticleSpace(system, position));
    if (timeAlongPath > 0) system.Simulate(timeAlongPath / float(particleCount));  // the particles emitted so far grow older
  }
  system.Simulate(time);
}

void FxParticlesPath::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(path);
  FIELD(particles);
  FIELD(emission);
}
void FxParticlesPath::AtControlTime(float time) {
  if (!path || !particles) return;
  for (Ref<ParticleSystem>& system : particles->All<ParticleSystem>(engine::Scope::Descendants))
    emission.Emit(*system, *path, time, emission.timeRange);
}

// ---- tyres

void FxSmokeTyrePath::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(surfaceType);
  FIELD(smokePath);
  FIELD(smokeTyres);
  FIELD(emission);
}

void FxSmokeTyrePath::ChooseSmoke() {
  smokeParticles.clear();
  for (const Ref<FxSmokeTyre>& tyre : smokeTyres) {
    if (!tyre) continue;
    for (const FxSmokeTyre::SurfaceEffect& effect : tyre->m_SurfaceEffects)
      if (effect.ParticleSystem) effect.ParticleSystem->object->SetActive(false);
    const FxSmokeTyre::SurfaceEffect* chosen = tyre->GetSurfaceEffectByType(surfaceType);
    if (!chosen || !chosen->ParticleSystem) continue;
    chosen->ParticleSystem->object->SetActive(true);
    smokeParticles.push_back(chosen->ParticleSystem);
  }
  currentSurfaceType = surfaceType;
}

// Emits smoke from the tyre's position to the end of emission.timeRange, with the same lateral offset as the tyre.
void FxSmokeTyrePath::AtControlTime(float time) {
  if (currentSurfaceType != surfaceType) ChooseSmoke();  // not called at first: both are None, a surface without smoke
  if (!smokePath) return;
  for (const Ref<FxSmokeTyreParticles>& smoke : smokeParticles) {
    if (!smoke) continue;
    const Vector3 tyrePosition = smoke->object->Parent()->Transform()->Position();
    const float tyreProgress = smokePath->GetNormalizedTime(tyrePosition);
    const engine::Matrix4 pathPose = smokePath->GetTransform(tyreProgress, engine::Vector3One);
    // Position of the tyre relative to the path, in the path's axes.
    const Vector3 pathOffset(glm::inverse(pathPose) * engine::Vector4(tyrePosition, 1));
    for (Ref<ParticleSystem>& system : smoke->object->All<ParticleSystem>(engine::Scope::Descendants))
      emission.Emit(*system, *smokePath, time, {tyreProgress, emission.timeRange.Max()}, pathOffset);
  }
}

// ---- sparks

void FxSparkEmitter::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(sparks);
  FIELD(amount);
  FIELD(isWallKnock);
}
void FxSparkEmitter::AtControlTime(float time) {
  if (!sparks) return;
  sparks->object->Transform()->SetLocalPosition(engine::Vector3Zero);
  sparks->object->Transform()->SetLocalRotation({1, 0, 0, 0});
  sparks->alignToCorners = false;  // keeps the sparks at this object; the corner only determines their size
  sparks->IsWallKnock = isWallKnock;
  sparks->SetAmount(FxSpark::eDirection::corner0, amount, time);
  sparks->AtControlTime(time);
}

}  // namespace KovraEngine
