// Rain and snow: the resource "CameraWeatherFx".
#include "content/effects/Effects.h"
#include "core/Layers.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/storage/ResourceMaker.h"
#include "game/boot/QualityEnabled.h"
#include "game/race/effects/CameraWeatherFx.h"
#include "game/race/effects/RainController.h"
#include "game/race/effects/SnowController.h"

namespace content {

// Returns the mesh of the falling rain: streaks in a tube around the camera's line of sight. (The game calls this tube a cone.) The
// four corners of a streak have the same position; rain.vert moves them apart.
static Ref<Mesh> StreakMesh() {
  static Static<Owned<Mesh>> streaks;
  if (streaks) return streaks.get();
  streaks.reset(new Mesh);
  constexpr int count = 700;
  constexpr float nearest = 1, furthest = 9;  // m from the line of sight
  RandomGenerator dice(5);
  for (uint32_t i = 0; i < count; ++i) {
    const float angle = dice.Value() * 2 * Pi, radius = Lerp(nearest, furthest, std::sqrt(dice.Value()));
    const float start = dice.Value();  // along the tube, from 0 to 1; rain.vert reads it from the position's z
    for (const Vector2& corner : {Vector2(-1, 0), Vector2(-1, 1), Vector2(1, 1), Vector2(1, 0)})
      streaks->vertices.push_back({.position = {std::cos(angle) * radius, std::sin(angle) * radius, start}, .uv = corner});
    // two triangles for each side, since streaks are visible from both
    for (uint32_t corner : {0, 1, 2, 0, 2, 3, 0, 2, 1, 0, 3, 2}) streaks->triangles.push_back(i * 4 + corner);
  }
  streaks->Changed();
  return streaks.get();
}

static Ref<ParticleSystem> AddWeatherParticles(const char* name, SceneObject& parent, ParticleSettings settings) {
  const Ref<ParticleSystem> system = SceneObject::Create(name, &parent)->Add<ParticleSystem>();
  system->settings = std::move(settings);
  system->settings.playsOnEnable = true;
  system->object->SetActive(false);
  return system;
}

namespace {
struct LensParticles {
  float rate;  // number of new particles per second
  MinMax size;
  float stretch;
};
}  // namespace

// Adds drops or flakes on the lens. They run down while the car stands, and outwards while it drives. Weak machines leave them out.
static Ref<ParticleSystem> AddLensParticles(const CameraWeatherFx& weather, const char* name, const LensParticles& particles) {
  const auto& [rate, size, stretch] = particles;
  const Ref<ParticleSystem> system = AddWeatherParticles(name, *weather.m_CameraDummy->object,
      {.look = ParticleLook::Drop,
          .rate = rate,
          .loops = true,
          .life = {.2f, .45f},
          .size = size,
          .speed = {.4f, 1.1f},
          .volume = {.5f, .5f, 0},
          .space = ParticleSpace::Local,
          .stretch = stretch,
          .soft = 0,
          .alphas = {{0, 0}, {.2f, .5f}, {1, 0}},
          .tints = {{0, 0xE4ECF6}}});
  system->object->Add<Kovra::QualityEnabled>()->SetMinQuality(Kovra::QualityEnabled::Quality::Medium);
  return system;
}

static void AddRain(CameraWeatherFx& weather) {
  static Static<Owned<Material>> water;
  if (!water) water = Material::Create("Rain");
  const Ref<RainController> rain = SceneObject::Create("Rain", weather.object)->Add<RainController>();
  weather.m_RainController = rain;
  const Ref<SceneObject> cone = SceneObject::Create("Cone", rain->object);
  const Ref<MeshRenderer> renderer = cone->Add<MeshRenderer>();
  renderer->mesh = StreakMesh();
  renderer->castsShadow = false;
  renderer->SetSharedMaterial(water.get());
  cone->SetActive(false);
  rain->m_Cone = cone->Transform();
  rain->m_ScreenParticles = {AddLensParticles(weather, "Drops", {.rate = 36, .size = {.004f, .01f}, .stretch = .07f})};
  rain->m_ConeMaxAngle = 84;  // degrees by which the tube tilts at full speed; at 90, rain would come out of the road ahead
}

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
  snow->m_MistParticles->object->Transform()->SetLocalPosition({0, -1, 34});
}

// Keeps a plane on the road ahead of the camera, on which the raindrops splash.
class Splashes : public Component {
 public:
  void AtCreation() override {
    road = SceneObject::Create("road")->Transform();
    object->Get<ParticleSystem>()->planes = {road};
  }
  void AtDestruction() override {
    if (road) road->object->Destroy();
  }
  void AfterFrame() override {
    constexpr float distance = 8, maxDepth = 30;  // m
    const Vector3 origin = object->Transform()->Position() + object->Transform()->Forward() * distance + Vector3Up;
    if (const RaycastHit ground = Physics::RaycastDown(origin, maxDepth, LayerMasks::EngineGround))
      road->SetPositionAndRotation(ground.point, FromToRotation(Vector3Up, ground.normal));
  }

 private:
  Ref<Transform> road;
};
REGISTER(Splashes);

Ref<ParticleSystem> AddSplashes(SceneObject& camera) {
  const Ref<ParticleSystem> splashes = AddWeatherParticles("RainFx", camera, EffectNamed("splashes").front());  // its only layer
  splashes->object->Add<Splashes>();
  return splashes;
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
