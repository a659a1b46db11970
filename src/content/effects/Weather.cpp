// Rain and snow around a camera: the resource "CameraWeatherFx".
#include "content/effects/Effects.h"
#include "engine/core/Random.h"
#include "engine/core/Static.h"
#include "engine/storage/ResourceMaker.h"
#include "game/boot/QualityEnabled.h"
#include "game/race/effects/CameraWeatherFx.h"
#include "game/race/effects/RainController.h"
#include "game/race/effects/SnowController.h"

namespace content {

// Adds particles that are off until the weather needs them.
static Ref<ParticleSystem> AddWeatherParticles(const char* name, SceneObject& parent, ParticleSettings settings) {
  const Ref<ParticleSystem> system = SceneObject::Create(name, &parent)->Add<ParticleSystem>();
  system->settings = std::move(settings);
  system->settings.playsOnEnable = true;
  system->object->SetActive(false);
  return system;
}

// ---- drops and flakes on the lens

namespace {
struct LensParticles {
  float rate;  // new particles per second
  MinMax size;
  float stretch;  // see ParticleSettings
};
}  // namespace

// Adds drops or flakes that run down the lens while the car stands, and outwards while it drives. Low quality leaves them out.
static Ref<ParticleSystem> AddLensParticles(const CameraWeatherFx& weather, const char* name, const LensParticles& particles) {
  const Ref<ParticleSystem> system = AddWeatherParticles(name, *weather.m_CameraDummy->object,
      {.look = ParticleLook::Drop,
          .rate = particles.rate,
          .loops = true,
          .life = {.2f, .45f},
          .size = particles.size,
          .speed = {.4f, 1.1f},
          .volume = {.5f, .5f, 0},
          .space = ParticleSpace::Local,
          .stretch = particles.stretch,
          .soft = 0,
          .alphas = {{0, 0}, {.2f, .5f}, {1, 0}},
          .tints = {{0, 0xE4ECF6}}});
  system->object->Add<Kovra::QualityEnabled>()->SetMinQuality(Kovra::QualityEnabled::Quality::Medium);
  return system;
}

// ---- rain

// Builds the streaks of falling rain, which fill a tube around its z axis. rain.vert moves them along the tube.
static Owned<Mesh> BuildStreaks() {
  constexpr uint32_t count = 700;
  constexpr float minRadius = 1, maxRadius = 9;                      // m
  constexpr Vector2 corners[] = {{-1, 0}, {-1, 1}, {1, 1}, {1, 0}};  // corners of a streak, which rain.vert moves apart
  constexpr uint32_t triangles[] = {0, 1, 2, 0, 2, 3, /*the back:*/ 0, 2, 1, 0, 3, 2};
  Owned<Mesh> streaks(new Mesh);
  RandomGenerator dice(/*seed=*/5);
  for (uint32_t i = 0; i < count; ++i) {
    const float angle = dice.Value() * 2 * Pi;
    const float radius = Lerp(minRadius, maxRadius, std::sqrt(dice.Value()));  // the square root spreads the streaks evenly
    const float start = dice.Value();                                          // along the tube, from 0 to 1
    const Vector3 position(std::cos(angle) * radius, std::sin(angle) * radius, start);
    for (const Vector2& corner : corners) streaks->vertices.push_back({.position = position, .uv = corner});
    for (const uint32_t corner : triangles) streaks->triangles.push_back(i * 4 + corner);
  }
  streaks->Changed();
  return streaks;
}

static void AddRain(CameraWeatherFx& weather) {
  static Static<Owned<Material>> water;
  static Static<Owned<Mesh>> streaks;
  if (!water) water = Material::Create("Rain");
  if (!streaks) streaks = BuildStreaks();
  const Ref<RainController> rain = SceneObject::Create("Rain", weather.object)->Add<RainController>();
  weather.m_RainController = rain;

  const Ref<SceneObject> tube = SceneObject::Create("Cone", rain->object);  // RainController calls the tube a cone
  const Ref<MeshRenderer> renderer = tube->Add<MeshRenderer>();
  renderer->mesh = streaks.get();
  renderer->castsShadow = false;
  renderer->SetSharedMaterial(water.get());
  tube->SetActive(false);
  rain->m_Cone = tube->Transform();
  rain->m_ConeMaxAngle = 84;  // degrees by which the tube tilts at full speed; at 90, rain would come out of the road ahead

  rain->m_ScreenParticles = {AddLensParticles(weather, "Drops", {.rate = 36, .size = {.004f, .01f}, .stretch = .07f})};
}

// ---- snow

static void AddSnow(CameraWeatherFx& weather) {
  const Ref<SnowController> snow = SceneObject::Create("Snow", weather.object)->Add<SnowController>();
  weather.m_SnowController = snow;
  snow->m_ScreenParticles = {AddLensParticles(weather, "Flakes", {.rate = 14, .size = {.008f, .019f}, .stretch = .015f})};
  snow->m_SnowParticles = AddWeatherParticles("Falling", *snow->object, EffectNamed("snow").front());  // its only layer

  // Gusts of powder snow ahead, drawn as soft light, which costs little.
  snow->m_MistParticles = AddWeatherParticles("Mist", *snow->object,
      {.look = ParticleLook::Glow,
          .rate = 2,
          .loops = true,
          .life = {.8f, 1.2f},
          .size = {5, 10},
          .speed = {1, 3},
          .spread = 90,
          .volume = {14, .6f, 4},
          .shine = .16f,
          .soft = 1.5f,
          .alphas = {{0, 0}, {.3f, 1}, {1, 0}},
          .tints = {{0, 0xDCE8F8}}});
  constexpr float aheadOfCamera = 34, belowCamera = 1;  // m
  snow->m_MistParticles->object->Transform()->SetLocalPosition({0, -belowCamera, aheadOfCamera});
}

static const ResourceMaker weather("CameraWeatherFx", [](const std::string& name) {
  Owned<SceneObject> root = SceneObject::CreateTemplate(name);
  const Ref<CameraWeatherFx> fx = root->Add<CameraWeatherFx>();
  fx->m_CameraDummy = SceneObject::Create("Camera", root.get())->Transform();
  AddRain(*fx);
  AddSnow(*fx);
  return root;
});

}  // namespace content
