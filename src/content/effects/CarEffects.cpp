// Templates of cars' effects. Markers in the cars' models tell where each one is attached.
#include "game/race/effects/CarEffects.h"
#include "content/effects/Effects.h"
#include "engine/core/Static.h"
#include "engine/render/Light.h"
#include "engine/render/Lines.h"
#include "engine/render/Shapes.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/CarLamps.h"

namespace content {

using Kovra::RoadSurfaceType;

// Adds an effect below a template, turned to the direction in which its particles fly. It isn't playing yet.
static Ref<ParticleSystem> AddEffect(std::string_view name, SceneObject& parent, Vector3 direction = Vector3Forward) {
  Ref<ParticleSystem> effect = MakeEffect(name, &parent);
  effect->object->Transform()->SetLocalRotation(LookRotation(direction, std::abs(direction.y) > .95f ? Vector3Forward : Vector3Up));
  return effect;
}

// The effects are designed for two wheels. Since all four wheels have one here, each emits only about half as many particles.
static Owned<SceneObject> MakeTyreSmoke(const std::string& name) {
  Owned<SceneObject> tyre = SceneObject::CreateTemplate(name);
  Ref<FxSmokeTyre> smoke = tyre->Add<FxSmokeTyre>();
  constexpr float rateFactor = .55f;
  struct Surface {
    RoadSurfaceType type;
    const char* effect;
    float from, to;  // range of speeds, m/s, over which speed alone raises particles; both 0: only slides do
  };
  for (const Surface& surface : {Surface{RoadSurfaceType::Asphalt, "tyreSmoke", 0, 0}, {RoadSurfaceType::Dirt, "dust", 15, 600},
           {RoadSurfaceType::Water, "spray", 3, 36}, {RoadSurfaceType::Ice, "snowSpray", 15, 600}}) {
    Ref<SceneObject> particles = AddEffect(surface.effect, *tyre, {0, .27f, -1})->object;
    particles->Transform()->SetLocalPosition({0, .08f, -.25f});
    for (auto& layer : particles->All<ParticleSystem>(Scope::Descendants, Inactive::Include))
      for (float* rate : {&layer->settings.rate, &layer->settings.perMetre}) *rate *= rateFactor;
    smoke->m_SurfaceEffects.push_back({surface.type, particles->Add<FxSmokeTyreParticles>(), {surface.from, surface.to}});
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
  fire->object->SetActive(false);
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

// ---- air that streams round a car

// color: of the air; strands: light that the strands add; sparks: name of the effect that flies along
template <class Effect>
static Owned<SceneObject> MakeStream(const std::string& name, Vector4 color, Vector4 strands, const char* sparks) {
  static Static<Owned<Material>> air;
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

// ---- lamps

// Adds a glare, which shines against the lamp's z axis. Its colour is stored in its material, which copies of the template keep.
static Ref<MeshRenderer> AddGlare(SceneObject& lamp, float size, Vector3 light) {
  static Static<std::map<std::string, Owned<Material>>> flares;
  Owned<Material>& flare = flares[lamp.name];
  if (!flare) flare = Material::Create("Flare");
  flare->SetVector("_Color", Vector4(light, 1));
  Ref<SceneObject> glare = SceneObject::Create("glare", &lamp);
  glare->Transform()->SetLocalEulerAngles({0, 180, 0});
  glare->Transform()->SetLocalScale(Vector3(size));
  Ref<MeshRenderer> renderer = glare->Add<MeshRenderer>();
  renderer->mesh = SquareMesh();
  renderer->castsShadow = false;
  renderer->SetSharedMaterial(flare.get());
  return renderer;
}
static Owned<SceneObject> MakeLamp(const std::string& name, Color color, float size) {
  Owned<SceneObject> lamp = SceneObject::CreateTemplate(name);
  Ref<FXLightFlareLight> light = lamp->Add<FXLightFlareLight>();
  light->color = color;
  light->meshRenderer = AddGlare(*lamp, size, {color.r, color.g, color.b});
  return lamp;
}
static const ResourceMaker headLamp("Vehicle/FX/fx_lightFront", [](const std::string& name) {
  return MakeLamp(name, {3, 2.7f, 2.1f}, 1.2f);
});
static const ResourceMaker rearLamp("Vehicle/FX/fx_lightRear", [](const std::string& name) {
  Owned<SceneObject> lamp = MakeLamp(name, {1, .04f, .025f}, 1.4f);
  lamp->Get<FXLightFlareLight>()->meshRenderer->SharedMaterial()->SetFloat(
      "_Core", 0);  // each car's lamps have a shape of their own
  return lamp;
});

// The line of light behind the tail lamps of a car that boosts.
static const ResourceMaker lightLine("Vehicle/FX/fx_lightLine", [](const std::string& name) {
  Owned<SceneObject> lamp = SceneObject::CreateTemplate(name);
  const Ref<TrailRenderer> line = lamp->Add<TrailRenderer>();
  line->SetSharedMaterial(GlowingLine());
  line->startWidth = .15f;
  line->endWidth = .15f;
  line->startColor = Color::Hex(0xFF3E36, .7f);
  line->endColor = line->startColor;
  line->shine = 2;
  line->life = .07f;
  line->across = Vector3Up;
  return lamp;
});

static const ResourceMaker brakeLight("Race/BrakeLight", [](const std::string& name) {
  Owned<SceneObject> lamp = SceneObject::CreateTemplate(name);
  AddGlare(*lamp, 3, {3.2f, .12f, .08f});
  return lamp;
});

// A flashing lamp, which shines along its z axis.
static Owned<SceneObject> MakeFlashingLamp(const std::string& name, Vector3 light) {
  Owned<SceneObject> lamp = SceneObject::CreateTemplate(name);
  AddGlare(*lamp, 1.5f, light)->object->Transform()->SetLocalRotation({1, 0, 0, 0});  // not turned round, as on other lamps
  return lamp;
}
static const ResourceMaker sirenRed("Vehicle/FX/fx_sirenRed", [](const std::string& name) {
  return MakeFlashingLamp(name, {4, .12f, .1f});
});
static const ResourceMaker sirenBlue("Vehicle/FX/fx_sirenBlue", [](const std::string& name) {
  return MakeFlashingLamp(name, {.15f, .5f, 5});
});
static const ResourceMaker beacon("Vehicle/FX/fx_beacon", [](const std::string& name) {
  return MakeFlashingLamp(name, {4, 1.7f, .1f});
});

namespace {
struct RoadGlow {  // in m
  float width;
  float from, to;   // along the car; ahead of it is positive
  float maxHeight;  // of what it lights
};
}  // namespace

// Adds a glow on the road ahead of a car, or behind it.
static Ref<Projector> AddRoadGlow(SceneObject& lamps, const char* shader, const RoadGlow& size) {
  const auto& [width, from, to, maxHeight] = size;
  static Static<std::map<std::string, Owned<Material>>> glows;
  Owned<Material>& glow = glows[shader];
  if (!glow) glow = Material::Create(shader);
  constexpr float heightAbove = 1.2f, heightBelow = 1.2f;
  const Ref<Projector> projector = SceneObject::Create(shader, &lamps)->Add<Projector>();
  projector->object->Transform()->SetLocalPosition({0, heightAbove, (from + to) / 2});
  projector->object->Transform()->SetLocalEulerAngles({90, 0, 0});
  projector->orthographicSize = (to - from) / 2;
  projector->aspectRatio = width / (to - from);
  projector->nearClipPlane = heightAbove - maxHeight;
  projector->farClipPlane = heightAbove + heightBelow;
  projector->SetSharedMaterial(glow.get());
  projector->SetEnabled(false);
  return projector;
}
void AddCarLamps(SceneObject& car) {
  const Ref<CarLamps> lamps = SceneObject::Create("Lamps", &car)->Add<CarLamps>();
  lamps->beam = AddRoadGlow(*lamps->object, "Head Lamps", {.width = 9, .from = 2.2f, .to = 27, .maxHeight = .5f});
  lamps->mirror = AddRoadGlow(*lamps->object, "Wet Mirror", {.width = 2, .from = -5.8f, .to = -2.1f, .maxHeight = .1f});
}

// ---- on the road

// Dust that rises where something hits the road. The caller sets the particles' number, size and spread.
static const ResourceMaker dust("DustEmitter/*", [](const std::string& path) {
  const std::string name = BaseName(path);
  struct Kind {
    const char* name;
    uint32_t from;  // colour as it rises
    uint32_t to;    // colour as it fades
    float opacity;  // 0 to 1
  };
  static const Kind kinds[] = {{"AsphaltDustEffect", 0xA8A29A, 0xC8C4BE, .2f}, {"DirtDustEffect", 0xB88048, 0xDCB080, .3f},
      {"WaterDustEffect", 0xD0DCE4, 0xE8F0F4, .25f}, {"IceDustEffect", 0xF4F8FC, 0xFFFFFF, .4f}};
  const Kind* kind = std::ranges::find(kinds, name, [](const Kind& each) { return std::string(each.name); });
  if (kind == std::end(kinds)) throw std::invalid_argument("unknown dust effect: " + name);
  Owned<SceneObject> holder = SceneObject::CreateTemplate(name);
  holder->Transform()->SetLocalRotation(LookRotation(Vector3Up, Vector3Forward));
  holder->Add<ParticleSystem>()->settings = {.look = ParticleLook::Puff,
      .life = {.5f, 1.2f},
      .size = {.3f, .8f},
      .speed = {.5f, 3},
      .shape = ParticleShape::Circle,
      .spread = 80,
      .gravity = -.5f,
      .drag = 2.5f,
      .swirl = .4f,
      .spin = 60,
      .soft = .3f,
      .sizes = {{0, .4f}, {1, 2}},
      .alphas = {{0, 0}, {.08f, kind->opacity}, {1, 0}},
      .tints = {{0, kind->from}, {1, kind->to}}};
  return holder;
});

static const ResourceMaker skidLine("Race/SkidLine", [](const std::string& name) {
  static Static<Owned<Material>> rubber;
  if (!rubber) {
    rubber = Material::Create("Line");
    rubber->EnableKeyword("RUBBER");
  }
  Owned<SceneObject> line = SceneObject::CreateTemplate(name);
  Ref<LineRenderer> mark = line->Add<LineRenderer>();
  mark->SetSharedMaterial(rubber.get());
  mark->startColor = Color::Hex(0x222020, .8f);
  mark->endColor = mark->startColor;
  line->Add<SkidLine>()->lr = mark;
  return line;
});
static const ResourceMaker spray("Race/SurfaceSpray", [](const std::string& name) {
  Owned<SceneObject> holder = SceneObject::CreateTemplate(name);
  // The drops fly flat and quickly behind the car, which they would otherwise hide.
  holder->Transform()->SetLocalRotation(LookRotation(-Vector3Forward));
  Ref<ParticleSystem> drops = holder->Add<ParticleSystem>();
  drops->settings = EffectNamed("spray").front();
  drops->settings.rate = 0;
  drops->settings.size = {1.5f, 2.8f};
  drops->settings.life = {.5f, 1};
  drops->settings.inherit = .5f;
  drops->settings.sizes = {{0, .5f}, {1, 2}};
  drops->settings.alphas = {{0, 0}, {.1f, .6f}, {1, 0}};
  return holder;
});

}  // namespace content
