// Race scenes, to judge lighting, surfaces, effects and weather.
#include "app/demos/Demo.h"
#include "content/cars/CarMaker.h"
#include "content/effects/Effects.h"
#include "content/tracks/Piece.h"
#include "content/tracks/Scheme.h"
#include "content/tracks/Signs.h"
#include "engine/core/Core.h"
#include "engine/core/Hermite.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Lines.h"
#include "engine/render/Projector.h"
#include "engine/render/Quality.h"
#include "engine/render/Shapes.h"

using namespace engine;
using namespace content;

namespace {

// Movement of a car. Positions are those at the time of the picture.
struct MovingCar {
  const char* car;
  CarClass carClass;
  int tier;
  float distanceAhead = 0;  // m along the road
  float lateralOffset = 0;  // m to the right of the driving line
  float speed = 50;         // m/s
  float lateralSpeed = 0;   // m/s
  float slipAngle = 0;      // degrees by which the car points to the right of its direction of movement
  float elevation = 0;      // m above the road
  float pitch = 0;          // degrees
  float roll = 0;           // degrees
  float steeringAngle = 0;  // degrees
  bool isBraking = false;
  bool isBoosting = false;
};

// An effect on a car: at its "wheels" (rear), "allWheels", "exhausts", "bonnet", "left", "right" or "windows"; at its "place" on
// the ground when the effect starts; or in the "air" around the camera.
struct TimedEffect {
  int carIndex;
  const char* effect;
  const char* attachment;
  float startTime = 0;  // s
};

struct RaceScene {
  const char* name;
  Area area;
  const char* shapes;  // track pieces: a is straight, b and c are bends, …
  float distance;      // m along the course; the cars' positions are relative to it
  std::vector<MovingCar> cars;
  std::vector<TimedEffect> timedEffects;
  float pictureTime;  // s
  // Relative to the first car's position on the road.
  Vector3 eye;
  Vector3 target;
  float fieldOfView = 55;
  float speedBlur = 0;  // 0 to 1
  float wetness = -1;   // of the road; -1 for that of the location
  bool skids = false;
};

const std::vector<RaceScene>& Scenes() {
  static const std::vector<RaceScene> scenes{
      {.name = "takedown",
          .area = Area::RaisedFreeway,
          .shapes = "aaaaaaa",
          .distance = 300,
          .cars = {{.car = "challenger1970",
                       .carClass = CarClass::Muscle,
                       .tier = 3,
                       .lateralOffset = -6,
                       .speed = 45,
                       .lateralSpeed = -1,
                       .slipAngle = -7},
              {.car = "rx7",
                  .carClass = CarClass::Street,
                  .tier = 3,
                  .distanceAhead = 3.2f,
                  .lateralOffset = -8.2f,
                  .speed = 44,
                  .lateralSpeed = -1,
                  .slipAngle = 12,
                  .elevation = 0.15f,
                  .pitch = 3,
                  .roll = 10,
                  .isBraking = true}},
          .timedEffects = {{1, "damageSmoke", "bonnet", 0.3f}, {1, "scrapeSparks", "left", 0.9f}, {1, "crashSparks", "left", 1.38f},
              {1, "glass", "windows", 1.34f}},
          .pictureTime = 1.5f,
          .eye = {-2.5f, 1.2f, 9.6f},
          .target = {-1.3f, 1.0f, 1},
          .fieldOfView = 46},

      {.name = "drift",
          .area = Area::River,
          .shapes = "acbaaaaa",
          .distance = 425,
          .cars = {{.car = "challenger1970",
                       .carClass = CarClass::Muscle,
                       .tier = 3,
                       .lateralOffset = 2,
                       .speed = 38,
                       .slipAngle = -34,
                       .roll = -2,
                       .steeringAngle = 24},
              {.car = "skylineR34",
                  .carClass = CarClass::Street,
                  .tier = 2,
                  .distanceAhead = 9,
                  .lateralOffset = -4.6f,
                  .speed = 38,
                  .slipAngle = -30,
                  .steeringAngle = 22}},
          .timedEffects = {{1, "tyreSmoke", "wheels"}, {0, "tyreSmoke", "wheels"}},
          .pictureTime = 2.2f,
          .eye = {1.6f, 1.8f, -7.4f},
          .target = {-1.2f, 1.0f, 4},
          .fieldOfView = 52,
          .skids = true},

      {.name = "boost",
          .area = Area::RaisedFreeway,
          .shapes = "aaeaaaaa",
          .distance = 390,
          .cars = {{.car = "yambo", .carClass = CarClass::Hyper, .tier = 5, .lateralOffset = 1.5f, .speed = 85, .isBoosting = true},
              {.car = "m4", .carClass = CarClass::Sport, .tier = 3, .distanceAhead = 24, .lateralOffset = -3.5f, .speed = 70}},
          .timedEffects = {{0, "boost", "exhausts"}},
          .pictureTime = 1.5f,
          .eye = {0, 1.9f, -6.6f},
          .target = {0, 1.2f, 6},
          .fieldOfView = 68,
          .speedBlur = 1},

      {.name = "explosion",
          .area = Area::River,
          .shapes = "acbaaaaa",
          .distance = 776,
          .cars = {{.car = "gt40", .carClass = CarClass::Muscle, .tier = 4, .lateralOffset = 2.5f, .speed = 50},
              {.car = "suv",
                  .carClass = CarClass::None,
                  .tier = 0,
                  .distanceAhead = 17,
                  .lateralOffset = -2.4f,
                  .speed = -16,
                  .slipAngle = 50,
                  .elevation = 3.6f,
                  .pitch = 24,
                  .roll = -38}},
          .timedEffects = {{1, "explosion", "place", 0.7f}, {1, "explosionFlash", "place", 0.7f},
              {1, "damageSmoke", "bonnet", 0.7f}},
          .pictureTime = 1.15f,
          .eye = {1.5f, 1.7f, -6.8f},
          .target = {-2.3f, 3.0f, 10},
          .fieldOfView = 48},

      {.name = "rain",
          .area = Area::Downtown,
          .shapes = "aaaaaaa",
          .distance = 350,
          .cars = {{.car = "supra", .carClass = CarClass::Street, .tier = 3, .lateralOffset = 1.9f, .speed = 55},
              {.car = "corvette",
                  .carClass = CarClass::Sport,
                  .tier = 3,
                  .distanceAhead = 11,
                  .lateralOffset = 5,
                  .speed = 55,
                  .isBraking = true},
              {.car = "mini",
                  .carClass = CarClass::Street,
                  .tier = 2,
                  .distanceAhead = 27,
                  .lateralOffset = -5.2f,
                  .speed = -20,
                  .slipAngle = 180}},
          .timedEffects = {{0, "spray", "allWheels"}, {1, "spray", "allWheels"}, {0, "rain", "air"}},
          .pictureTime = 1.6f,
          .eye = {0.4f, 1.8f, -6.6f},
          .target = {-0.5f, 1.2f, 6},
          .fieldOfView = 58,
          .wetness = 0.42f},

      {.name = "snow",
          .area = Area::Mountain,
          .shapes = "acbaaaa",
          .distance = 300,
          .cars = {{.car = "wrx",
                       .carClass = CarClass::Street,
                       .tier = 2,
                       .lateralOffset = 1,
                       .speed = 40,
                       .slipAngle = 22,
                       .steeringAngle = -14},
              {.car = "escort",
                  .carClass = CarClass::Sport,
                  .tier = 1,
                  .distanceAhead = 14,
                  .lateralOffset = -3,
                  .speed = 42,
                  .slipAngle = 12,
                  .isBraking = true}},
          .timedEffects = {{0, "snowSpray", "wheels"}, {1, "snowSpray", "wheels"}, {0, "snow", "air"}},
          .pictureTime = 1.6f,
          .eye = {-2, 1.9f, -7.5f},
          .target = {0.3f, 0.9f, 4},
          .fieldOfView = 55},
  };
  return scenes;
}

// linear: the light in linear space, while Light::colour is gamma-encoded
void SetLight(Light& light, Vector3 linear) {
  const Vector3 c = glm::pow(linear, Vector3(1 / 2.2f));
  light.color = {c.r, c.g, c.b};
}

// ---- the course

// A sequence of track pieces, with one driving line through them.
class Course {
 public:
  Course(Area area, const std::string& shapes) {
    Vector3 end(0);
    for (size_t i = 0; i < shapes.size(); ++i) {
      Piece& piece = pieces.emplace_back(MakePiece(area, Shape(shapes[i] - 'a'), 100 + uint32_t(i)));
      origins.push_back(end);
      auto object = SceneObject::Create("piece " + std::to_string(i));
      object->Transform()->SetPosition(end);
      for (Mesh* mesh : {piece.road.get(), piece.land.get(), piece.scenery.get()}) {
        Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
        renderer->mesh = mesh;
        renderer->castsShadow = mesh != piece.road.get();
      }
      for (TrackNode node : piece.drivingLine)
        if (!node.isOnBranch) {
          node.position += end;
          nodes.push_back(node);
        }
      end += piece.exit;
    }
  }

  // Returns position and direction at a distance along z, on a smooth curve between the nodes.
  TrackNode NodeAt(float z) const {
    size_t i = 1;
    while (i + 1 < nodes.size() && nodes[i].position.z < z) ++i;
    const TrackNode &previous = nodes[i - 1], &next = nodes[i];
    const float length = next.position.z - previous.position.z;
    const float t = (z - previous.position.z) / length;
    const Vector3 startTangent = previous.forward / previous.forward.z * length,
                  endTangent = next.forward / next.forward.z * length;
    const auto positionAt = [&](float t) { return Hermite(previous.position, startTangent, next.position, endTangent, t); };
    TrackNode node = previous;
    node.position = positionAt(t);
    node.forward = Normalized(positionAt(t + .01f) - positionAt(t - .01f));
    return node;
  }

  // Returns the light that the street lamps throw on a car at this position.
  Vector3 LampsAt(Vector3 position) const {
    size_t i = 0;
    while (i + 1 < pieces.size() && position.z > origins[i + 1].z) ++i;
    return LampLight(pieces[i].lamps, position + Vector3Up - origins[i], Vector3Up) * 0.7f;
  }

 private:
  std::vector<Piece> pieces;
  std::vector<Vector3> origins;
  std::vector<TrackNode> nodes;
};

// ---- the scene

// Moves the cars past the camera, and plays the effects at their times.
class Director : public Component {
 public:
  void SetUp(const RaceScene& newScene);
  void EachFrame() override;

 private:
  struct Actor {
    Ref<SceneObject> car;     // child of the anchor, with the car's own height and rotation
    Ref<SceneObject> anchor;  // moves along the road
    Owned<Mesh> body;
  };
  struct PlayingEffect {
    const TimedEffect* timedEffect;
    Ref<ParticleSystem> effect;
    Ref<Light> light;
    bool hasStarted;
  };

  void AddCar(const MovingCar& movingCar);
  void AddLamps(const MovingCar& movingCar, const Car& car, Actor& actor);
  void AddEffects(const TimedEffect& timedEffect);
  void AddFlare(Actor& actor, Vector3 position, bool isRear, Vector3 color, float size);
  void Pose(const MovingCar& movingCar, Actor& actor);
  void UpdateLight(PlayingEffect& playing);

  const RaceScene* scene = nullptr;
  std::unique_ptr<Course> course;
  std::vector<Actor> actors;
  std::vector<Car> cars;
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
  course = std::make_unique<Course>(scene->area, scene->shapes);
  scheme = SchemeOf(scene->area, UsualHour(scene->area));
  if (scene->wetness >= 0) scheme.wet = scene->wetness;
  sky = Material::Create("Sky");
  flare = Material::Create("Flare");
  rubber = Material::Create("Line");
  glow = rubber->Copy();
  rubber->EnableKeyword("RUBBER");
  glow->EnableKeyword("SHINES");

  skyline = SceneObject::Create("skyline");
  farHills = MakeSkyline(scene->area, /*seed=*/1);
  Ref<MeshRenderer> hills = skyline->Add<MeshRenderer>();
  hills->mesh = farHills.get();
  hills->castsShadow = false;

  camera = SceneObject::Create("camera")->Add<Camera>();
  camera->object->tag = "MainCamera";
  camera->fieldOfView = scene->fieldOfView;
  camera->farPlane = 4500;
  camera->object->Add<Skybox>()->material = sky.get();
  SetScheme(scheme, *SceneObject::Create("sun")->Add<Light>(), *sky);
  // 25 is the strongest blur.
  ShaderGlobals().SetFloat("_OLZblur", scene->speedBlur * 25);
  ShaderGlobals().SetFloat("_Shops", scene->area == Area::Downtown);

  for (const MovingCar& movingCar : scene->cars) AddCar(movingCar);
  for (const TimedEffect& timedEffect : scene->timedEffects) AddEffects(timedEffect);
}

void Director::AddCar(const MovingCar& movingCar) {
  const Car& car = cars.emplace_back(MakeCar(movingCar.car, movingCar.carClass, movingCar.tier));
  Actor& actor = actors.emplace_back();
  actor.anchor = SceneObject::Create("way of " + std::string(movingCar.car));
  actor.car = SceneObject::Create(movingCar.car, actor.anchor);
  // The lamps are lit in the dark, and while the car brakes.
  const bool isLit = scheme.litWindows > 0.8f || movingCar.isBraking;
  actor.body = MakeWholeCar(car, movingCar.steeringAngle, isLit ? Lamps::On : Lamps::Off);
  actor.car->Add<MeshRenderer>()->mesh = actor.body.get();
  AddLamps(movingCar, car, actor);
  Ref<Projector> shadow = SceneObject::Create("Shadow", actor.anchor)->Add<Projector>();
  shadow->object->Transform()->SetLocalPosition({0, movingCar.elevation + 0.6f, car.centreZ});
  shadow->object->Transform()->SetLocalEulerAngles({90, movingCar.slipAngle, 0});
  shadow->orthographicSize = car.length / 2 * 1.15f;
  shadow->aspectRatio = car.width / car.length * 1.1f;
  shadow->farClipPlane = 2;
  if (!scene->skids || actors.size() > 1) return;
  // The rear tyres, from index 2 on, leave the wider and darker marks.
  for (size_t i = 0; i < 4; ++i) {
    auto wheel = SceneObject::Create("skid mark", actor.car);
    wheel->Transform()->SetLocalPosition({car.wheels[i].centre.x, 0.015f, car.wheels[i].centre.z});
    Ref<TrailRenderer> mark = wheel->Add<TrailRenderer>();
    mark->SetSharedMaterial(rubber.get());
    mark->startWidth = mark->endWidth = i < 2 ? 0.18f : 0.26f;
    mark->startColor = mark->endColor = Color::Hex(0x222020, i < 2 ? 0.45f : 0.8f);
    mark->life = 12;
    mark->step = 0.3f;
    mark->across = Euler(0, -movingCar.slipAngle, 0) * Vector3Right;
  }
}

void Director::AddFlare(Actor& actor, Vector3 position, bool isRear, Vector3 color, float size) {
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

void Director::AddLamps(const MovingCar& movingCar, const Car& car, Actor& actor) {
  const bool isDark = scheme.litWindows > 0.8f;
  for (const Marker& marker : car.markers) {
    const bool isRearLamp = marker.name.starts_with("lampRear");
    if (marker.name.starts_with("lampFront") && isDark)
      AddFlare(actor, marker.position, /*isRear=*/false, Vector3(1.0f, 0.9f, 0.7f) * 3.f, 2.2f);
    if (isRearLamp && (isDark || movingCar.isBraking))
      AddFlare(actor, marker.position, /*isRear=*/true, Vector3(1.6f, 0.06f, 0.04f) * (movingCar.isBraking ? 2.f : 1.f),
          movingCar.isBraking ? 2.2f : 1.5f);
    if (!isRearLamp || !movingCar.isBoosting) continue;
    auto trail = SceneObject::Create("trail", actor.car)->Add<TrailRenderer>();
    trail->object->Transform()->SetLocalPosition(marker.position);
    trail->SetSharedMaterial(glow.get());
    trail->startWidth = trail->endWidth = 0.09f;
    trail->startColor = trail->endColor = Color::Hex(0xFF3E36, 0.55f);
    trail->shine = 1.6f;
    trail->life = 0.05f;
    trail->across = Vector3Up;
  }
  if (!isDark) return;
  for (bool isRear : {false, true}) {
    Ref<Light> light = SceneObject::Create("lamps", actor.car)->Add<Light>();
    light->kind = isRear ? Light::Kind::Lamp : Light::Kind::Beam;
    light->range = isRear ? 10 : 40;
    Vector3 color = Vector3(2.2f, 1.9f, 1.4f) * 2.2f;
    if (isRear) color = Vector3(1.8f, 0.08f, 0.06f) * (movingCar.isBraking ? 2.f : 1.f);
    SetLight(*light, color);
    light->object->Transform()->SetLocalPosition({0, 0.7f, isRear ? -car.length / 2 - 0.3f : car.length / 2});
    light->object->Transform()->SetForward(light->object->Transform()->TransformDirection({0, -0.06f, 1}));
  }
}

void Director::AddEffects(const TimedEffect& timedEffect) {
  const Car& car = cars[size_t(timedEffect.carIndex)];
  Actor& actor = actors[size_t(timedEffect.carIndex)];
  const std::string attachment = timedEffect.attachment;
  const Vector3 backwards(0, 0.12f, -1);
  const float halfWidth = car.width / 2, halfLength = car.length / 2;
  auto add = [&](Vector3 position, Vector3 direction) {
    const bool isOnCar = attachment != "place" && attachment != "air";
    Ref<ParticleSystem> effect = MakeEffect(timedEffect.effect, isOnCar ? actor.car : nullptr);
    effect->object->Transform()->SetLocalPosition(position);
    effect->object->Transform()->SetLocalRotation(
        LookRotation(direction, std::abs(direction.y) > 0.95f ? Vector3Forward : Vector3Up));
    for (auto& layer : effect->object->All<ParticleSystem>(Scope::Descendants)) {
      layer->planes = {actor.anchor->Transform()};
      layer->seedsItself = false;
      layer->seed = uint32_t(effects.size() * 10 + 1);
    }
    Ref<Light> light = SceneObject::Create("light", effect->object)->Add<Light>();
    light->kind = Light::Kind::Lamp;
    light->intensity = 0;
    effects.push_back({&timedEffect, effect, light, false});
  };
  if (attachment == "wheels" || attachment == "allWheels")
    for (size_t i = attachment == "wheels" ? 2 : 0; i < 4; ++i)
      add({car.wheels[i].centre.x, 0.08f, car.wheels[i].centre.z - 0.25f}, backwards + Vector3(0, 0.15f, 0));
  else if (attachment == "exhausts") {
    for (const Marker& marker : car.markers)
      if (marker.name.starts_with("exhaust")) add(marker.position, {0, 0, -1});
  } else if (attachment == "bonnet") add({0, car.height * 0.68f, halfLength * 0.62f}, Vector3Up);
  else if (attachment == "left" || attachment == "right")
    add({attachment == "left" ? -halfWidth : halfWidth, 0.5f, 0.2f}, {attachment == "left" ? 0.35f : -0.35f, 0.25f, -1});
  else if (attachment == "windows") add({0, car.height * 0.8f, 0.1f}, Vector3Up);
  else if (attachment == "air") add(Vector3Zero, -Vector3Up);
  else add({0, 0.4f, 0}, Vector3Up);
}

void Director::Pose(const MovingCar& movingCar, Actor& actor) {
  // Negative before the picture.
  const float timeSincePicture = time - scene->pictureTime;
  const TrackNode node = course->NodeAt(scene->distance + movingCar.distanceAhead + movingCar.speed * timeSincePicture);
  const Quaternion rotation = LookRotation(node.forward);
  actor.anchor->Transform()->SetPositionAndRotation(
      node.position + rotation * Vector3(movingCar.lateralOffset + movingCar.lateralSpeed * timeSincePicture, 0.02f, 0), rotation);
  actor.car->Transform()->SetLocalPosition({0, movingCar.elevation, 0});
  actor.car->Transform()->SetLocalRotation(
      Euler(0, movingCar.slipAngle, 0) * Euler(movingCar.pitch, 0, 0) * Euler(0, 0, movingCar.roll));
  PropertyBlock block;
  block.SetVector("_NearLight", Vector4(course->LampsAt(node.position), 0));
  actor.car->Get<MeshRenderer>()->SetPropertyBlock(block);
}

// Flames and sparks illuminate their surroundings.
void Director::UpdateLight(PlayingEffect& playing) {
  // height: m above the effect; range: m; duration: s until the light has faded, or 1e9 if it stays
  struct EffectLight {
    const char* effect;
    float height;
    float range;
    Vector3 color;
    float startIntensity;
    float duration;
  };
  static const EffectLight effectLights[] = {{"explosion", 2.5f, 45, {1.0f, 0.4f, 0.1f}, 16, 1.2f},
      {"boost", 0, 5.5f, {0.25f, 0.6f, 1.5f}, 1.8f, 1e9f}, {"scrapeSparks", 0, 6, {1.0f, 0.5f, 0.16f}, 2.5f, 1e9f},
      {"crashSparks", 0, 12, {1.0f, 0.6f, 0.25f}, 6, 0.3f}};
  const float age = time - playing.timedEffect->startTime;
  for (const EffectLight& effectLight : effectLights) {
    if (effectLight.effect != std::string_view(playing.timedEffect->effect)) continue;
    float strength = effectLight.duration > 1e6f ? effectLight.startIntensity
                                                 : effectLight.startIntensity * std::max(0.f, 1 - age / effectLight.duration);
    if (effectLight.startIntensity == 16 && age > 0.12f) strength *= 0.375f;  // the explosion's flash has ended
    playing.light->range = effectLight.range;
    playing.light->intensity = strength;
    SetLight(*playing.light, effectLight.color);
    playing.light->object->Transform()->SetPosition(
        playing.effect->object->Transform()->Position() + Vector3(0, effectLight.height, 0));
  }
}

void Director::EachFrame() {
  for (size_t i = 0; i < actors.size(); ++i) Pose(scene->cars[i], actors[i]);
  const Ref<Transform> anchor = actors[0].anchor->Transform(), eye = camera->object->Transform();
  eye->SetPosition(anchor->TransformPoint(scene->eye));
  eye->LookAt(anchor->TransformPoint(scene->target));
  skyline->Transform()->SetPosition({eye->Position().x, course->NodeAt(eye->Position().z).position.y, eye->Position().z});
  for (PlayingEffect& playing : effects) {
    if (time < playing.timedEffect->startTime) continue;
    const bool isOnGround = playing.timedEffect->attachment == std::string_view("place");
    if (!playing.hasStarted) {
      if (isOnGround)
        playing.effect->object->Transform()->SetPosition(
            actors[size_t(playing.timedEffect->carIndex)].anchor->Transform()->TransformPoint({0, 0.4f, 0}));
      playing.hasStarted = true;
      playing.effect->Play();
    }
    UpdateLight(playing);
  }
  time += Clock::delta;
}

float Begin(const std::string& choice) {
  // The highest quality, with smooth edges.
  Quality().level = 5;
  Quality().samples = 4;
  ShowSigns();
  const RaceScene* scene = &Scenes().front();
  for (const RaceScene& candidate : Scenes())
    if (candidate.name == choice) scene = &candidate;
  SceneObject::Create("director")->Add<Director>()->SetUp(*scene);
  return scene->pictureTime;
}

const Demo drawing("drawing", "a scene from a race; drawing:takedown, :drift, :boost, :explosion, :rain, :snow", &Begin);

}  // namespace
