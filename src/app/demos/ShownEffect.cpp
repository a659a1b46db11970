/*
 * Builds effects for a demo, each under a root object of its own, and describes them in a
 * ShownEffect. ShowEffect picks the way by name: the explosion and ordinary particles come with a
 * play function and a pause component, whereas the other effects come with a control instead,
 * their TimeControlled component. The names double as keys, so a string from ShownEffectNames has
 * to be passed back unchanged.
 */
#include "app/demos/ShownEffect.h"
#include "content/effects/Effects.h"
#include "engine/core/Core.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/Explosion.h"
#include "game/race/effects/FxParticlesPath.h"
#include "game/race/effects/pauseParticles.h"
#include "game/race/track/TriggerActions.h"

using namespace engine;

// The names of the two effects that can only be shown along a path.
static constexpr const char* tyreSmokeName = "tyre smoke along a path";
static constexpr const char* sparksName = "sparks along a path";

std::vector<std::string> ShownEffectNames() {
  std::vector<std::string> names = content::EffectNames();
  names.insert(names.end(), {explosionName, tyreSmokeName, sparksName});
  return names;
}

// ---- effects that play by themselves

static Ref<particlePause> AddPause(SceneObject& root, Ref<ParticleSystem> particles) {
  const Ref<particlePause> pause = root.Add<particlePause>();
  pause->particles = particles;
  return pause;
}

static ShownEffect ShowExplosion() {
  const Ref<Explosion> explosion = Resources::Load<Explosion>("Race/Explosion")->object->Copy()->Get<Explosion>();
  // The function keeps its own Ref, because the local one is gone by the time a caller plays the
  // effect.
  return {.root = explosion->object,
      .play = [explosion] { explosion->Play(); },
      .pause = AddPause(*explosion->object, explosion->m_ParticleSystemRoot)};
}

// Shows particles that a trigger starts, as on tracks.
static ShownEffect ShowParticles(const std::string& name) {
  const Ref<SceneObject> root = SceneObject::Create(name);
  const Ref<ParticleSystem> particles = content::MakeEffect(name, root);
  const Ref<TriggerParticles> trigger = root->Add<TriggerParticles>();
  trigger->m_ParticleEvents = {{.ParticleSystem = particles}};
  trigger->m_ClearAllOnReset = true;
  // Resets the trigger before firing it, so that a repeated play takes the same two steps as the
  // first.
  const auto play = [trigger] {
    trigger->Reset();
    trigger->Trigger();
  };
  return {.root = root, .play = play, .pause = AddPause(*root, particles)};
}

// ---- effects along a path. x is to the right of the picture, z away from the camera.

static Ref<KovraEngine::PointPath> AddPath(SceneObject& root) {
  const Ref<KovraEngine::PointPath> path = root.Add<KovraEngine::PointPath>();
  // Runs from left to right and bows away from the camera: z rises from 0 to 2 and falls back to
  // 0.
  path->points.Set({{-5, .2f, 0}, {-2, .2f, 2}, {2, .2f, 2}, {5, .2f, 0}});
  path->points.SetSmoothing(1);
  return path;
}

// The returned pointer owns nothing: the component belongs to root, so it can be used only while
// root exists.
static TimeControlled* AddSparks(SceneObject& root) {
  const Ref<KovraEngine::FxSparkEmitter> emitter = root.Add<KovraEngine::FxSparkEmitter>();
  emitter->sparks = Resources::Load<FxSpark>("fx_sparks")->object->Copy(&root)->Get<FxSpark>();
  return emitter.Get();
}

static TimeControlled* AddTyreSmoke(SceneObject& root) {
  const Ref<KovraEngine::FxSmokeTyrePath> smoke = root.Add<KovraEngine::FxSmokeTyrePath>();
  // The path's first point has z = 0, midway between the tyres, which are 1.6 m apart.
  for (const float side : {-.8f, .8f}) {  // m; the two tyres stand at the beginning of the path
    const Ref<FxSmokeTyre> tyre = Resources::Load<FxSmokeTyre>("fx_smokeTyre")->object->Copy(&root)->Get<FxSmokeTyre>();
    tyre->object->Transform()->SetPosition({-5, .2f, side});
    smoke->smokeTyres.push_back(tyre);
  }
  smoke->surfaceType = Kovra::RoadSurfaceType::Asphalt;
  smoke->smokePath = AddPath(root);
  smoke->emission.timeAlongPath = 1;
  return smoke.Get();
}

static TimeControlled* AddParticlesAlongPath(SceneObject& root, const std::string& name) {
  const Ref<KovraEngine::FxParticlesPath> particles = root.Add<KovraEngine::FxParticlesPath>();
  particles->path = AddPath(root);
  particles->particles = content::MakeEffect(name, &root)->object;
  particles->emission.timeAlongPath = 1;
  return particles.Get();
}

// The explosion is checked first, so path makes no difference to it. Sparks and tyre smoke pass
// over ShowParticles even with IfNeeded; an ordinary effect follows a path only if path has
// another value.
ShownEffect ShowEffect(const std::string& name, EffectPath path) {
  if (name == explosionName) return ShowExplosion();
  const bool needsPath = name == sparksName || name == tyreSmokeName;
  if (!needsPath && path == EffectPath::IfNeeded) return ShowParticles(name);

  const Ref<SceneObject> root = SceneObject::Create(name);
  if (name == sparksName) return {.root = root, .control = AddSparks(*root)};
  if (name == tyreSmokeName) return {.root = root, .control = AddTyreSmoke(*root)};
  return {.root = root, .control = AddParticlesAlongPath(*root, name)};
}
