// Templates of cars' effects. Markers in the cars' models tell where each one is attached.
#include "game/race/effects/CarEffects.h"
#include "content/effects/Effects.h"
#include "engine/core/Static.h"
#include "engine/render/Light.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"

namespace content {

using Kovra::RoadSurfaceType;

// Adds an effect below a template, turned to the direction in which its particles fly. It isn't playing yet.
static Ref<ParticleSystem> AddEffect(std::string_view name, SceneObject& parent, Vector3 direction = Vector3Forward) {
  Ref<ParticleSystem> effect = MakeEffect(name, &parent);
  const bool isNearlyVertical = std::abs(direction.y) > .95f;
  effect->object->Transform()->SetLocalRotation(LookRotation(direction, isNearlyVertical ? Vector3Forward : Vector3Up));
  return effect;
}

// Makes the smoke of one tyre, with a particle effect for each surface.
static Owned<SceneObject> MakeTyreSmoke(const std::string& name) {
  Owned<SceneObject> tyre = SceneObject::CreateTemplate(name);
  Ref<FxSmokeTyre> smoke = tyre->Add<FxSmokeTyre>();
  constexpr float rateFactor = .55f;  // the effects were designed for two wheels, but all four have one

  struct TyreEffect {
    RoadSurfaceType surface;
    const char* name;
    FloatRange speeds;  // m/s; over this range, the effect grows to its full strength even without sliding
  };
  const FloatRange onlySliding{0, 0};           // an empty range: the effect needs a slide
  const FloatRange almostOnlySliding{15, 600};  // so wide that the effect stays weak in a car that drives straight on
  const TyreEffect effects[] = {
      {RoadSurfaceType::Asphalt, "tyreSmoke", onlySliding},
      {RoadSurfaceType::Dirt, "dust", almostOnlySliding},
      {RoadSurfaceType::Water, "spray", {3, 36}},
      {RoadSurfaceType::Ice, "snowSpray", almostOnlySliding},
  };

  for (const TyreEffect& effect : effects) {
    const Vector3 backAndUp(0, .27f, -1), behindContactPatch(0, .08f, -.25f);
    Ref<SceneObject> particles = AddEffect(effect.name, *tyre, backAndUp)->object;
    particles->Transform()->SetLocalPosition(behindContactPatch);
    for (auto& layer : particles->All<ParticleSystem>(Scope::Descendants, Inactive::Include)) {
      layer->settings.rate *= rateFactor;
      layer->settings.perMeter *= rateFactor;
    }
    smoke->m_SurfaceEffects.push_back({effect.surface, particles->Add<FxSmokeTyreParticles>(), effect.speeds});
  }
  return tyre;
}

static Owned<SceneObject> MakeScrapeSparks(const std::string& name) {
  Owned<SceneObject> root = SceneObject::CreateTemplate(name);
  Ref<FxSpark> sparks = root->Add<FxSpark>();
  sparks->particleScratchLines = AddEffect("scrapeLines", *root);
  sparks->particleScratchTip = AddEffect("scrapeTip", *root);
  sparks->particleScratchBurst = AddEffect("knockSparks", *root);
  return root;
}

static Owned<SceneObject> MakeCrashSparks(const std::string& name) {
  Owned<SceneObject> root = SceneObject::CreateTemplate(name);
  root->Add<FxCrashingSpark>()->_sparks = AddEffect("crashSparks", *root, {0, .6f, -1});
  const Ref<ParticleSystem> fire = AddEffect("crashFire", *root, {0, .6f, -1});
  for (const Ref<ParticleSystem>& layer : fire->object->All<ParticleSystem>(Scope::Descendants, Inactive::Include))
    layer->settings.playsOnEnable = true;
  fire->object->SetActive(false);  // the fire stays off until FxBurst enables it
  root->Add<FxBurst>()->burst = fire->object;
  return root;
}

static Owned<SceneObject> MakeLandingSparks(const std::string& name) {
  Owned<SceneObject> root = SceneObject::CreateTemplate(name);
  Ref<FxLandingSpark> sparks = root->Add<FxLandingSpark>();
  sparks->_sparks = AddEffect("landingSparks", *root, {0, .15f, -1});
  sparks->_sideSparks = AddEffect("landingSideSparks", *root, {0, .1f, -1});
  return root;
}

static Owned<SceneObject> MakeDamageSmoke(const std::string& name) {
  Owned<SceneObject> root = SceneObject::CreateTemplate(name);
  const Ref<ParticleSystem> smoke = AddEffect("damageSmoke", *root, Vector3Up);
  smoke->object->SetActive(false);
  root->Add<FxDamageSmoke>()->particles = smoke;
  return root;
}

static Owned<SceneObject> MakeGlass(const std::string& name) {
  Owned<SceneObject> root = SceneObject::CreateTemplate(name);
  Ref<FxGlassParticles> glass = root->Add<FxGlassParticles>();
  glass->particleSystemGlass = AddEffect("windowGlass", *root);
  glass->particleSystemCarParts = AddEffect("carParts", *root);
  glass->particleSystemCarParts->object->Add<FxCarParticles>();
  return root;
}

// ---- flames

static Ref<FXNitro> AddFlame(SceneObject& exhaust, float size) {
  Ref<ParticleSystem> flame = AddEffect("boost", exhaust);
  flame->object->Transform()->SetLocalScale(Vector3(size));
  Ref<Light> glow = SceneObject::Create("glow", flame->object)->Add<Light>();
  glow->kind = Light::Kind::Lamp;
  glow->range = 5.5f;
  glow->intensity = 1.4f * size;
  glow->color = {.53f, .79f, 1.2f};
  return flame->object->Add<FXNitro>();
}

static Owned<SceneObject> MakeExhaust(const std::string& name) {
  Owned<SceneObject> pipe = SceneObject::CreateTemplate(name);
  Ref<FxExhaust> exhaust = pipe->Add<FxExhaust>();
  exhaust->m_NitroLowPower = AddFlame(*pipe, .95f);
  exhaust->m_NitroMidPower = AddFlame(*pipe, 1.2f);
  exhaust->m_NitroHighPower = AddFlame(*pipe, 1.45f);
  return pipe;
}

// ---- glowing air around a fast car

// Makes the glowing air around a fast car. color: of the air; strands: colour of its bright streaks; sparks: name of the particle
// effect in it
template <class Effect>
static Owned<SceneObject> MakeStream(const std::string& name, Vector4 color, Vector4 strands, const char* sparks) {
  static Static<Owned<Material>> air;  // one for each type of effect
  if (!air) {
    air = Material::Create("Jetstream");
    air->SetVector("_Color", color);
    air->SetVector("_Strands", strands);
  }
  Owned<SceneObject> stream = SceneObject::CreateTemplate(name);
  Ref<ParticleSystem> embers = AddEffect(sparks, *stream, -Vector3Forward);
  Ref<Effect> effect = stream->Add<Effect>();
  effect->m_MaterialMaps = {{"outline", air.get()}};
  effect->m_ParticleSystem = embers;
  // The outline of the air, for cars whose models have none
  effect->m_FallbackMeshTemplate = Resources::Load<FxJetstreamMeta>("Vehicle/FX/jetstreamMeta");
  return stream;
}

static const ResourceMaker furyStream("fx_jetstreamFuryMode", [](const std::string& name) {
  return MakeStream<FxFuryModeJetstream>(name, {.5f, .16f, .03f, 1}, {.36f, .24f, .1f, 1}, "furyEmbers");
});
static const ResourceMaker speedStream("fx_speedJetstream", [](const std::string& name) {
  return MakeStream<FxSpeedJetstream>(name, {.02f, .11f, .3f, 1}, {.08f, .14f, .2f, 1}, "speedDrops");
});
static const ResourceMaker tyreSmoke("fx_smokeTyre", &MakeTyreSmoke);
static const ResourceMaker scrape("fx_sparks", &MakeScrapeSparks);
static const ResourceMaker crash("fx_crashingSparks", &MakeCrashSparks);
static const ResourceMaker landing("fx_landingSparks", &MakeLandingSparks);
static const ResourceMaker damage("fx_damageSmoke", &MakeDamageSmoke);
static const ResourceMaker glass("fx_glassParticles", &MakeGlass);
static const ResourceMaker exhaust("fx_exhaust_nitro", &MakeExhaust);

}  // namespace content
