// Race scenes, to judge lighting, surfaces, effects and weather: ./play --demo drawing:rain
// DrawingScenes.cpp defines them. They consist of the drawn parts alone, without physics and race rules. Sizes, colours and
// strengths of lights and effects are chosen by eye, so that the pictures look like a race.
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "app/demos/DrawingCourse.h"
#include "app/demos/DrawingScenes.h"
#include "content/cars/CarMeshes.h"
#include "content/effects/Effects.h"
#include "content/tracks/Scheme.h"
#include "content/tracks/Signs.h"
#include "content/tracks/Skyline.h"
#include "engine/core/Core.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Lines.h"
#include "engine/render/Projector.h"
#include "engine/render/Shapes.h"

using namespace engine;
using namespace content;

namespace {

// Sets a light's colour. linear: the colour in linear space, while Light::color is gamma-encoded
void SetLight(Light& light, Vector3 linear) {
  constexpr float gamma = 2.2f;
  const Vector3 encoded = glm::pow(linear, Vector3(1 / gamma));
  light.color = {encoded.r, encoded.g, encoded.b};
}

// ---- the scene

constexpr Vector3 groundOffset(0, 0.4f, 0);  // m; position of effects on the ground, relative to the car's position on the road

// Moves the cars past the camera, and plays the effects at their times.
class Director : public Component {
 public:
  void SetUp(const RaceScene& newScene);
  void EachFrame() override;

 private:
  struct Actor {
    const MovingCar& movement;
    Car model;
    Ref<SceneObject> anchor;  // moves along the road
    Ref<SceneObject> car;     // child of the anchor, with the car's own height and rotation
    Owned<Mesh> body;
  };
  struct PlayingEffect {
    const TimedEffect* timedEffect;
    Ref<ParticleSystem> effect;
    Ref<Light> light;
    bool hasStarted;
  };

  bool IsDark() const { return scheme.litWindows > 0.8f; }  // at night, nearly all windows are lit
  void AddCar(const MovingCar& movement);
  void AddShadow(const Actor& actor);
  void AddSkidMarks(const Actor& actor);
  void AddLamps(const Actor& actor);  // their glow, the boost's trails and, in the dark, their light on the road
  void AddFlare(const Actor& actor, Vector3 position, bool isRear, Vector3 color, float size);
  void AddBoostTrail(const Actor& actor, Vector3 position);
  void AddLampLight(const Actor& actor, bool isRear);
  void AddEffects(const TimedEffect& timedEffect);
  void AddEffect(const TimedEffect& timedEffect, Vector3 position, Vector3 direction);
  void Pose(const Actor& actor);
  void UpdateLight(PlayingEffect& playing);

  const RaceScene* scene = nullptr;
  std::unique_ptr<DrawingCourse> course;
  std::vector<Actor> actors;
  std::vector<PlayingEffect> effects;
  Ref<Camera> camera;
  Ref<SceneObject> skyline;
  Owned<Mesh> farHills;
  Owned<Material> sky;
  Owned<Material> rubber;
  Owned<Material> glow;
  Owned<Material> flare;
  Scheme scheme;
  float time = 0;
};

void Director::SetUp(const RaceScene& newScene) {
  scene = &newScene;
  course = std::make_unique<DrawingCourse>(scene->area, scene->shapes);
  scheme = SchemeOf(scene->area, UsualHour(scene->area));
  scheme.wet = scene->wetness.value_or(scheme.wet);
  sky = Material::Create("Sky");
  flare = Material::Create("Flare");
  rubber = Material::Create("Line");
  glow = rubber->Copy();
  rubber->EnableKeyword("RUBBER");
  glow->EnableKeyword("SHINES");

  skyline = SceneObject::Create("skyline");
  farHills = MakeSkyline(scene->area);
  Ref<MeshRenderer> hills = skyline->Add<MeshRenderer>();
  hills->mesh = farHills.get();
  hills->castsShadow = false;

  camera = SceneObject::Create("camera")->Add<Camera>();
  camera->object->tag = "MainCamera";
  camera->fieldOfView = scene->fieldOfView;
  camera->farPlane = 4500;
  camera->object->Add<Skybox>()->material = sky.get();
  SetScheme(scheme, *SceneObject::Create("sun")->Add<Light>(), *sky);
  constexpr float maxSpeedBlur = 25;
  ShaderGlobals().SetFloat("_OLZblur", scene->speedBlur * maxSpeedBlur);  // blurs the edges of the picture at high speed
  ShaderGlobals().SetFloat("_Shops", scene->area == Area::Downtown);

  for (const MovingCar& movement : scene->cars) AddCar(movement);
  for (const TimedEffect& timedEffect : scene->timedEffects) AddEffects(timedEffect);
}

void Director::AddCar(const MovingCar& movement) {
  const Ref<SceneObject> anchor = SceneObject::Create("way of " + std::string(movement.car));
  actors.push_back({.movement = movement,
      .model = MakeCar(movement.car, movement.carClass, movement.tier),
      .anchor = anchor,
      .car = SceneObject::Create(movement.car, anchor),
      .body = nullptr});
  Actor& actor = actors.back();
  // The lamps are lit in the dark, and while the car brakes.
  const bool isLit = IsDark() || movement.isBraking;
  actor.body = MakeWholeCar(actor.model, movement.steeringAngle, isLit ? Lamps::On : Lamps::Off);
  actor.car->Add<MeshRenderer>()->mesh = actor.body.get();
  AddLamps(actor);
  AddShadow(actor);
  const bool isFirstCar = actors.size() == 1;
  if (scene->hasSkidMarks && isFirstCar) AddSkidMarks(actor);
}

void Director::AddShadow(const Actor& actor) {
  const Car& car = actor.model;
  Ref<Projector> shadow = SceneObject::Create("Shadow", actor.anchor)->Add<Projector>();
  shadow->object->Transform()->SetLocalPosition({0, actor.movement.elevation + 0.6f, car.centerZ});
  shadow->object->Transform()->SetLocalEulerAngles({90, actor.movement.slipAngle, 0});
  shadow->orthographicSize = car.length / 2 * 1.15f;
  shadow->aspectRatio = car.width / car.length * 1.1f;
  shadow->farClipPlane = 2;
}

void Director::AddSkidMarks(const Actor& actor) {
  for (size_t i = 0; i < 4; ++i) {
    const Vector3 wheelCenter = actor.model.wheels[i].center;
    const bool isRear = i >= Car::RearLeft;  // the rear tyres leave wider and darker marks
    auto wheel = SceneObject::Create("skid mark", actor.car);
    wheel->Transform()->SetLocalPosition({wheelCenter.x, 0.015f, wheelCenter.z});
    Ref<TrailRenderer> mark = wheel->Add<TrailRenderer>();
    mark->SetSharedMaterial(rubber.get());
    mark->startWidth = mark->endWidth = isRear ? 0.26f : 0.18f;
    mark->startColor = mark->endColor = Color::Hex(0x222020, isRear ? 0.8f : 0.45f);
    mark->life = 12;
    mark->step = 0.3f;
    mark->across = Euler(0, -actor.movement.slipAngle, 0) * Vector3Right;
  }
}

// ---- lamps

void Director::AddLamps(const Actor& actor) {
  const bool isBraking = actor.movement.isBraking, isBoosting = actor.movement.isBoosting;
  const Vector3 headlampColor = Vector3(1.0f, 0.9f, 0.7f) * 3.f;
  const Vector3 rearLampColor = Vector3(1.6f, 0.06f, 0.04f) * (isBraking ? 2.f : 1.f);
  for (const Marker& marker : actor.model.markers) {
    const bool isHeadlamp = marker.name.starts_with("lampFront"), isRearLamp = marker.name.starts_with("lampRear");
    if (isHeadlamp && IsDark()) AddFlare(actor, marker.position, /*isRear=*/false, headlampColor, /*size=*/2.2f);
    if (isRearLamp && (IsDark() || isBraking))
      AddFlare(actor, marker.position, /*isRear=*/true, rearLampColor, isBraking ? 2.2f : 1.5f);
    if (isRearLamp && isBoosting) AddBoostTrail(actor, marker.position);
  }
  if (!IsDark()) return;
  for (const bool isRear : {false, true}) AddLampLight(actor, isRear);
}

void Director::AddFlare(const Actor& actor, Vector3 position, bool isRear, Vector3 color, float size) {
  auto lamp = SceneObject::Create("flare", actor.car);
  lamp->Transform()->SetLocalPosition(position + Vector3(0, 0, isRear ? -0.1f : 0.1f));
  lamp->Transform()->SetLocalEulerAngles({0, isRear ? 180.f : 0.f, 0});
  lamp->Transform()->SetLocalScale(Vector3(size));
  Ref<MeshRenderer> renderer = lamp->Add<MeshRenderer>();
  renderer->mesh = SquareMesh();
  renderer->SetSharedMaterial(flare.get());
  PropertyBlock block;
  block.SetVector("_Color", Vector4(color, 1));
  renderer->SetPropertyBlock(block);
}

// During a boost, the rear lamps draw red lines into the air.
void Director::AddBoostTrail(const Actor& actor, Vector3 position) {
  auto trail = SceneObject::Create("trail", actor.car)->Add<TrailRenderer>();
  trail->object->Transform()->SetLocalPosition(position);
  trail->SetSharedMaterial(glow.get());
  trail->startWidth = trail->endWidth = 0.09f;
  trail->startColor = trail->endColor = Color::Hex(0xFF3E36, 0.55f);
  trail->shine = 1.6f;
  trail->life = 0.05f;
  trail->across = Vector3Up;
}

// Adds the light that the headlamps or the rear lamps throw on the road.
void Director::AddLampLight(const Actor& actor, bool isRear) {
  Ref<Light> light = SceneObject::Create("lamps", actor.car)->Add<Light>();
  light->kind = isRear ? Light::Kind::Lamp : Light::Kind::Beam;
  light->range = isRear ? 10 : 40;
  Vector3 color = Vector3(2.2f, 1.9f, 1.4f) * 2.2f;
  if (isRear) color = Vector3(1.8f, 0.08f, 0.06f) * (actor.movement.isBraking ? 2.f : 1.f);
  SetLight(*light, color);
  const float carEnd = actor.model.length / 2;
  light->object->Transform()->SetLocalPosition({0, 0.7f, isRear ? -carEnd - 0.3f : carEnd});
  light->object->Transform()->SetForward(light->object->Transform()->TransformDirection({0, -0.06f, 1}));
}

// ---- effects

void Director::AddEffects(const TimedEffect& timedEffect) {
  using Place = TimedEffect::Place;
  const Car& car = actors[size_t(timedEffect.carIndex)].model;
  const auto add = [&](Vector3 position, Vector3 direction) { AddEffect(timedEffect, position, direction); };
  // Positions in m relative to the car, and the directions in which the particles fly.
  switch (timedEffect.place) {
    case Place::RearWheels:
    case Place::AllWheels:
      for (size_t i = timedEffect.place == Place::RearWheels ? Car::RearLeft : 0; i < 4; ++i)
        add({car.wheels[i].center.x, 0.08f, car.wheels[i].center.z - 0.25f}, {0, 0.27f, -1});
      return;
    case Place::Exhausts:
      for (const Marker& marker : car.markers)
        if (marker.name.starts_with("exhaust")) add(marker.position, {0, 0, -1});
      return;
    case Place::Bonnet: return add({0, car.height * 0.68f, car.length / 2 * 0.62f}, Vector3Up);
    case Place::LeftSide: return add({-car.width / 2, 0.5f, 0.2f}, {0.35f, 0.25f, -1});
    case Place::Windows: return add({0, car.height * 0.8f, 0.1f}, Vector3Up);
    case Place::Ground: return add(groundOffset, Vector3Up);
    case Place::Air: return add(Vector3Zero, -Vector3Up);
  }
}

void Director::AddEffect(const TimedEffect& timedEffect, Vector3 position, Vector3 direction) {
  const Actor& actor = actors[size_t(timedEffect.carIndex)];
  const bool isOnCar = timedEffect.place != TimedEffect::Place::Ground && timedEffect.place != TimedEffect::Place::Air;
  const Ref<ParticleSystem> effect = MakeEffect(timedEffect.effect, isOnCar ? actor.car : nullptr);
  const bool isVertical = std::abs(direction.y) > 0.95f;
  effect->object->Transform()->SetLocalPosition(position);
  effect->object->Transform()->SetLocalRotation(LookRotation(direction, isVertical ? Vector3Forward : Vector3Up));
  for (auto& layer : effect->object->All<ParticleSystem>(Scope::Descendants)) {
    layer->planes = {actor.anchor->Transform()};  // particles bounce off the road
    layer->seedsItself = false;
    layer->seed = uint32_t(effects.size() * 10 + 1);  // different for each effect, but the same in each run
  }
  const Ref<Light> light = SceneObject::Create("light", effect->object)->Add<Light>();
  light->kind = Light::Kind::Lamp;
  light->intensity = 0;
  effects.push_back({.timedEffect = &timedEffect, .effect = effect, .light = light, .hasStarted = false});
}

void Director::Pose(const Actor& actor) {
  const MovingCar& movement = actor.movement;
  // The scene defines the positions at the time of the picture; until then, this time is negative.
  const float timeSincePicture = time - scene->pictureTime;
  const TrackNode node = course->NodeAt(scene->distance + movement.distanceAhead + movement.speed * timeSincePicture);
  const Quaternion rotation = LookRotation(node.forward);
  actor.anchor->Transform()->SetPositionAndRotation(
      node.position + rotation * Vector3(movement.lateralOffset + movement.lateralSpeed * timeSincePicture, 0.02f, 0), rotation);
  actor.car->Transform()->SetLocalPosition({0, movement.elevation, 0});
  actor.car->Transform()->SetLocalRotation(
      Euler(0, movement.slipAngle, 0) * Euler(movement.pitch, 0, 0) * Euler(0, 0, movement.roll));
  PropertyBlock block;
  block.SetVector("_NearLight", Vector4(course->LampsAt(node.position), 0));
  actor.car->Get<MeshRenderer>()->SetPropertyBlock(block);
}

// The light of a flame or sparks on their surroundings.
struct EffectLight {
  std::string_view effect;
  float height = 0;  // m above the effect
  float range;       // m
  Vector3 color;
  float intensity;
  std::optional<float> fadeTime;  // s; otherwise the light stays
  float flashTime = 0;            // s for which the light has its full intensity at first; then it falls to intensityAfterFlash
};
constexpr float intensityAfterFlash = .375f;  // fraction of the full intensity
const EffectLight effectLights[] = {
    {.effect = "explosion",
        .height = 2.5f,
        .range = 45,
        .color = {1.0f, 0.4f, 0.1f},
        .intensity = 16,
        .fadeTime = 1.2f,
        .flashTime = 0.12f},
    {.effect = "boost", .range = 5.5f, .color = {0.25f, 0.6f, 1.5f}, .intensity = 1.8f},
    {.effect = "scrapeSparks", .range = 6, .color = {1.0f, 0.5f, 0.16f}, .intensity = 2.5f},
    {.effect = "crashSparks", .range = 12, .color = {1.0f, 0.6f, 0.25f}, .intensity = 6, .fadeTime = 0.3f},
};

void Director::UpdateLight(PlayingEffect& playing) {
  const auto found = std::ranges::find(effectLights, std::string_view(playing.timedEffect->effect), &EffectLight::effect);
  if (found == std::end(effectLights)) return;
  const float age = time - playing.timedEffect->startTime;
  float intensity = found->intensity;
  if (found->fadeTime) intensity *= std::max(0.f, 1 - age / *found->fadeTime);
  if (found->flashTime > 0 && age > found->flashTime) intensity *= intensityAfterFlash;
  playing.light->range = found->range;
  playing.light->intensity = intensity;
  SetLight(*playing.light, found->color);
  playing.light->object->Transform()->SetPosition(playing.effect->object->Transform()->Position() + Vector3(0, found->height, 0));
}

// ---- the picture

void Director::EachFrame() {
  for (const Actor& actor : actors) Pose(actor);
  const Ref<Transform> anchor = actors[0].anchor->Transform(), eye = camera->object->Transform();
  eye->SetPosition(anchor->TransformPoint(scene->eye));
  eye->LookAt(anchor->TransformPoint(scene->target));
  skyline->Transform()->SetPosition({eye->Position().x, course->NodeAt(eye->Position().z).position.y, eye->Position().z});
  for (PlayingEffect& playing : effects) {
    if (time < playing.timedEffect->startTime) continue;
    if (!playing.hasStarted) {
      const Actor& actor = actors[size_t(playing.timedEffect->carIndex)];
      if (playing.timedEffect->place == TimedEffect::Place::Ground)
        playing.effect->object->Transform()->SetPosition(actor.anchor->Transform()->TransformPoint(groundOffset));
      playing.hasStarted = true;
      playing.effect->Play();
    }
    UpdateLight(playing);
  }
  time += Clock::delta;
}

PictureAfter Begin(const std::string& choice) {
  UseHighestQuality();
  ShowSigns();
  const std::string name = choice.empty() ? "takedown" : choice;
  const auto scene = std::ranges::find(RaceScenes(), name, &RaceScene::name);
  if (scene == RaceScenes().end()) throw std::invalid_argument("unknown scene: " + name);
  SceneObject::Create("director")->Add<Director>()->SetUp(*scene);
  return {scene->pictureTime};
}

const Demo drawing("drawing", "a scene from a race; drawing:takedown, :drift, :boost, :explosion, :rain, :snow", &Begin);

}  // namespace
