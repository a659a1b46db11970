// Templates of the effects that belong to cars: smoke, sparks, flames and glowing air. Markers in a car's model tell where the game
// attaches a copy of each.
#include "game/race/effects/CarEffects.h"
#include "content/effects/Effects.h"
#include "engine/core/Static.h"
#include "engine/render/Light.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"

namespace content {

using Kovra::RoadSurfaceType;

// Adds an effect to a template. It isn't playing yet. direction: in which its particles fly
static Ref<ParticleSystem> AddEffect(std::string_view name, SceneObject& parent, Vector3 direction = Vector3Forward) {
  const Ref<ParticleSystem> effect = MakeEffect(name, &parent);
  const bool isNearlyVertical = std::abs(direction.y) > .95f;
  effect->object->Transform()->SetLocalRotation(LookRotation(direction, isNearlyVertical ? Vector3Forward : Vector3Up));
  return effect;
}

static std::vector<Ref<ParticleSystem>> LayersOf(const Ref<ParticleSystem>& effect) {
  return effect->object->All<ParticleSystem>(Scope::Descendants, Inactive::Include);
}

// ---- smoke of tyres, and what they throw up

// Adds the particles for one surface. speeds: see FxSmokeTyre::SurfaceEffect
static void AddSurfaceEffect(FxSmokeTyre& tyre, RoadSurfaceType surface, std::string_view name, FloatRange speeds) {
  constexpr float rateFactor = .55f;  // the effects were designed for two wheels, but all four have one
  constexpr Vector3 backAndUp(0, .27f, -1);
  constexpr Vector3 behindContactPatch(0, .08f, -.25f);
  const Ref<ParticleSystem> effect = AddEffect(name, *tyre.object, backAndUp);
  effect->object->Transform()->SetLocalPosition(behindContactPatch);
  for (const Ref<ParticleSystem>& layer : LayersOf(effect)) {
    layer->settings.rate *= rateFactor;
    layer->settings.perMeter *= rateFactor;
  }
  tyre.m_SurfaceEffects.push_back({surface, effect->object->Add<FxSmokeTyreParticles>(), speeds});
}

static const ResourceMaker tyreSmoke("fx_smokeTyre", [](const std::string& name) {
  Owned<SceneObject> object = SceneObject::CreateTemplate(name);
  const Ref<FxSmokeTyre> tyre = object->Add<FxSmokeTyre>();
  constexpr FloatRange onlySliding{0, 0};           // an empty range: the effect needs a slide
  constexpr FloatRange almostOnlySliding{15, 600};  // so wide that the effect stays weak in a car that drives straight on
  AddSurfaceEffect(*tyre, RoadSurfaceType::Asphalt, "tyreSmoke", onlySliding);
  AddSurfaceEffect(*tyre, RoadSurfaceType::Dirt, "dust", almostOnlySliding);
  AddSurfaceEffect(*tyre, RoadSurfaceType::Water, "spray", {3, 36});
  AddSurfaceEffect(*tyre, RoadSurfaceType::Ice, "snowSpray", almostOnlySliding);
  return object;
});

// ---- sparks

static const ResourceMaker scrapeSparks("fx_sparks", [](const std::string& name) {
  Owned<SceneObject> object = SceneObject::CreateTemplate(name);
  const Ref<FxSpark> sparks = object->Add<FxSpark>();
  sparks->particleScratchLines = AddEffect("scrapeLines", *object);
  sparks->particleScratchTip = AddEffect("scrapeTip", *object);
  sparks->particleScratchBurst = AddEffect("knockSparks", *object);
  return object;
});

static const ResourceMaker landingSparks("fx_landingSparks", [](const std::string& name) {
  Owned<SceneObject> object = SceneObject::CreateTemplate(name);
  const Ref<FxLandingSpark> sparks = object->Add<FxLandingSpark>();
  sparks->_sparks = AddEffect("landingSparks", *object, {0, .15f, -1});
  sparks->_sideSparks = AddEffect("landingSideSparks", *object, {0, .1f, -1});
  return object;
});

// ---- damage

static const ResourceMaker crashSparks("fx_crashingSparks", [](const std::string& name) {
  constexpr Vector3 backAndUp(0, .6f, -1);
  Owned<SceneObject> object = SceneObject::CreateTemplate(name);
  object->Add<FxCrashingSpark>()->_sparks = AddEffect("crashSparks", *object, backAndUp);
  const Ref<ParticleSystem> fire = AddEffect("crashFire", *object, backAndUp);
  for (const Ref<ParticleSystem>& layer : LayersOf(fire)) layer->settings.playsOnEnable = true;
  fire->object->SetActive(false);  // the fire stays off until FxBurst enables it
  object->Add<FxBurst>()->burst = fire->object;
  return object;
});

static const ResourceMaker damageSmoke("fx_damageSmoke", [](const std::string& name) {
  Owned<SceneObject> object = SceneObject::CreateTemplate(name);
  const Ref<ParticleSystem> smoke = AddEffect("damageSmoke", *object, Vector3Up);
  smoke->object->SetActive(false);
  object->Add<FxDamageSmoke>()->particles = smoke;
  return object;
});

static const ResourceMaker brokenGlass("fx_glassParticles", [](const std::string& name) {
  Owned<SceneObject> object = SceneObject::CreateTemplate(name);
  const Ref<FxGlassParticles> glass = object->Add<FxGlassParticles>();
  glass->particleSystemGlass = AddEffect("windowGlass", *object);
  glass->particleSystemCarParts = AddEffect("carParts", *object);
  glass->particleSystemCarParts->object->Add<FxCarParticles>();
  return object;
});

// ---- flames of a boost

static Ref<FXNitro> AddFlame(SceneObject& exhaust, float size) {
  const Ref<ParticleSystem> flame = AddEffect("boost", exhaust);
  flame->object->Transform()->SetLocalScale(Vector3(size));
  const Ref<Light> glow = SceneObject::Create("glow", flame->object)->Add<Light>();
  glow->kind = Light::Kind::Lamp;
  glow->range = 5.5f;
  glow->intensity = 1.4f * size;
  glow->color = {.53f, .79f, 1.2f};
  return flame->object->Add<FXNitro>();
}

static const ResourceMaker exhaustFlames("fx_exhaust_nitro", [](const std::string& name) {
  Owned<SceneObject> object = SceneObject::CreateTemplate(name);
  const Ref<FxExhaust> exhaust = object->Add<FxExhaust>();
  exhaust->m_NitroLowPower = AddFlame(*object, .95f);
  exhaust->m_NitroMidPower = AddFlame(*object, 1.2f);
  exhaust->m_NitroHighPower = AddFlame(*object, 1.45f);
  return object;
});

// ---- glowing air around a fast car

namespace {
struct AirLook {
  Vector4 color;
  Vector4 strands;  // colour of the bright streaks in the air
  const char* particles;
};
}  // namespace

template <class Effect> static Owned<SceneObject> MakeAirStream(const std::string& name, const AirLook& look) {
  static Static<Owned<Material>> air;  // one for each type of effect
  if (!air) {
    air = Material::Create("Jetstream");
    air->SetVector("_Color", look.color);
    air->SetVector("_Strands", look.strands);
  }
  Owned<SceneObject> object = SceneObject::CreateTemplate(name);
  const Ref<ParticleSystem> particles = AddEffect(look.particles, *object, -Vector3Forward);
  const Ref<Effect> effect = object->Add<Effect>();
  effect->m_MaterialMaps = {{"outline", air.get()}};
  effect->m_ParticleSystem = particles;
  // The outline of the air, for cars whose models have none
  effect->m_FallbackMeshTemplate = Resources::Load<FxJetstreamMeta>("Vehicle/FX/jetstreamMeta");
  return object;
}

static const ResourceMaker furyStream("fx_jetstreamFuryMode", [](const std::string& name) {
  return MakeAirStream<FxFuryModeJetstream>(
      name, {.color = {.5f, .16f, .03f, 1}, .strands = {.36f, .24f, .1f, 1}, .particles = "furyEmbers"});
});
static const ResourceMaker speedStream("fx_speedJetstream", [](const std::string& name) {
  return MakeAirStream<FxSpeedJetstream>(
      name, {.color = {.02f, .11f, .3f, 1}, .strands = {.08f, .14f, .2f, 1}, .particles = "speedDrops"});
});

}  // namespace content
