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
struct Driver {
  const char* car;
  CarClass carClass;
  int tier;
  float ahead = 0, aside = 0;           // m along the road, and m to the right of the driving line
  float speed = 50, sideways = 0;       // m/s
  float slip = 0;                       // degrees by which the car points to the right of its direction of movement
  float lift = 0, pitch = 0, roll = 0;  // metres, degrees
  float steer = 0;                      // degrees
  bool brakes = false, boosts = false;
};

// An effect on a car: at its "wheels" (rear), "allWheels", "exhausts", "bonnet", "left", "right" or "windows"; at its "place" on
// the ground when the effect starts; or in the "air" around the camera.
struct Act {
  int car;
  const char* effect;
  const char* spot;
  float from = 0;  // s
};

struct RaceScene {
  const char* name;
  Area area;
  const char* shapes;  // track pieces: a is straight, b and c are bends, …
  float at;            // m along the course; the cars' positions are relative to it
  std::vector<Driver> cars;
  std::vector<Act> acts;
  float moment;         // s; time of the picture
  Vector3 eye, target;  // relative to the first car's position on the road
  float fieldOfView = 55;
  // rush: strength of the speed blur, 0 to 1; wet: wetness of the road, -1 for that of the location
  float rush = 0, wet = -1;
  bool skids = false;
};

const std::vector<RaceScene>& Scenes() {
  static const std::vector<RaceScene> scenes{
      {.name = "takedown",
          .area = Area::RaisedFreeway,
          .shapes = "aaaaaaa",
          .at = 300,
          .cars = {{.car = "challenger1970",
                       .carClass = CarClass::Muscle,
                       .tier = 3,
                       .aside = -6,
                       .speed = 45,
                       .sideways = -1,
                       .slip = -7},
              {.car = "rx7",
                  .carClass = CarClass::Street,
                  .tier = 3,
                  .ahead = 3.2f,
                  .aside = -8.2f,
                  .speed = 44,
                  .sideways = -1,
                  .slip = 12,
                  .lift = 0.15f,
                  .pitch = 3,
                  .roll = 10,
                  .brakes = true}},
          .acts = {{1, "damageSmoke", "bonnet", 0.3f}, {1, "scrapeSparks", "left", 0.9f}, {1, "crashSparks", "left", 1.38f},
              {1, "glass", "windows", 1.34f}},
          .moment = 1.5f,
          .eye = {-2.5f, 1.2f, 9.6f},
          .target = {-1.3f, 1.0f, 1},
          .fieldOfView = 46},

      {.name = "drift",
          .area = Area::River,
          .shapes = "acbaaaaa",
          .at = 425,
          .cars = {{.car = "challenger1970",
                       .carClass = CarClass::Muscle,
                       .tier = 3,
                       .aside = 2,
                       .speed = 38,
                       .slip = -34,
                       .roll = -2,
                       .steer = 24},
              {.car = "skylineR34",
                  .carClass = CarClass::Street,
                  .tier = 2,
                  .ahead = 9,
                  .aside = -4.6f,
                  .speed = 38,
                  .slip = -30,
                  .steer = 22}},
          .acts = {{1, "tyreSmoke", "wheels"}, {0, "tyreSmoke", "wheels"}},
          .moment = 2.2f,
          .eye = {1.6f, 1.8f, -7.4f},
          .target = {-1.2f, 1.0f, 4},
          .fieldOfView = 52,
          .skids = true},

      {.name = "boost",
          .area = Area::RaisedFreeway,
          .shapes = "aaeaaaaa",
          .at = 390,
          .cars = {{.car = "yambo", .carClass = CarClass::Hyper, .tier = 5, .aside = 1.5f, .speed = 85, .boosts = true},
              {.car = "m4", .carClass = CarClass::Sport, .tier = 3, .ahead = 24, .aside = -3.5f, .speed = 70}},
          .acts = {{0, "boost", "exhausts"}},
          .moment = 1.5f,
          .eye = {0, 1.9f, -6.6f},
          .target = {0, 1.2f, 6},
          .fieldOfView = 68,
          .rush = 1},

      {.name = "explosion",
          .area = Area::River,
          .shapes = "acbaaaaa",
          .at = 776,
          .cars = {{.car = "gt40", .carClass = CarClass::Muscle, .tier = 4, .aside = 2.5f, .speed = 50},
              {.car = "suv",
                  .carClass = CarClass::None,
                  .tier = 0,
                  .ahead = 17,
                  .aside = -2.4f,
                  .speed = -16,
                  .slip = 50,
                  .lift = 3.6f,
                  .pitch = 24,
                  .roll = -38}},
          .acts = {{1, "explosion", "place", 0.7f}, {1, "explosionFlash", "place", 0.7f}, {1, "damageSmoke", "bonnet", 0.7f}},
          .moment = 1.15f,
          .eye = {1.5f, 1.7f, -6.8f},
          .target = {-2.3f, 3.0f, 10},
          .fieldOfView = 48},

      {.name = "rain",
          .area = Area::Downtown,
          .shapes = "aaaaaaa",
          .at = 350,
          .cars = {{.car = "supra", .carClass = CarClass::Street, .tier = 3, .aside = 1.9f, .speed = 55},
              {.car = "corvette", .carClass = CarClass::Sport, .tier = 3, .ahead = 11, .aside = 5, .speed = 55, .brakes = true},
              {.car = "mini", .carClass = CarClass::Street, .tier = 2, .ahead = 27, .aside = -5.2f, .speed = -20, .slip = 180}},
          .acts = {{0, "spray", "allWheels"}, {1, "spray", "allWheels"}, {0, "rain", "air"}},
          .moment = 1.6f,
          .eye = {0.4f, 1.8f, -6.6f},
          .target = {-0.5f, 1.2f, 6},
          .fieldOfView = 58,
          .wet = 0.42f},

      {.name = "snow",
          .area = Area::Mountain,
          .shapes = "acbaaaa",
          .at = 300,
          .cars = {{.car = "wrx", .carClass = CarClass::Street, .tier = 2, .aside = 1, .speed = 40, .slip = 22, .steer = -14},
              {.car = "escort",
                  .carClass = CarClass::Sport,
                  .tier = 1,
                  .ahead = 14,
                  .aside = -3,
                  .speed = 42,
                  .slip = 12,
                  .brakes = true}},
          .acts = {{0, "snowSpray", "wheels"}, {1, "snowSpray", "wheels"}, {0, "snow", "air"}},
          .moment = 1.6f,
          .eye = {-2, 1.9f, -7.5f},
          .target = {0.3f, 0.9f, 4},
          .fieldOfView = 55},
  };
  return scenes;
}

// linear: the light in linear space, while Light::colour is gamma-encoded
void SetLight(Light& light, Vector3 linear) {
  const Vector3 c = glm::pow(linear, Vector3(1 / 2.2f));
  light.colour = {c.r, c.g, c.b};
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
          line.push_back(node);
        }
      end += piece.exit;
    }
  }

  // Returns position and direction at a distance along z, on a smooth curve between the nodes.
  TrackNode Along(float z) const {
    size_t i = 1;
    while (i + 1 < line.size() && line[i].position.z < z) ++i;
    const TrackNode &last = line[i - 1], &next = line[i];
    const float gap = next.position.z - last.position.z;
    const float share = (z - last.position.z) / gap;
    const Vector3 leaving = last.forward / last.forward.z * gap, arriving = next.forward / next.forward.z * gap;
    const auto at = [&](float share) { return Hermite(last.position, leaving, next.position, arriving, share); };
    TrackNode node = last;
    node.position = at(share);
    node.forward = Normalized(at(share + .01f) - at(share - .01f));
    return node;
  }

  // Returns the light that the street lamps throw on a car at this position.
  Vector3 LampsAt(Vector3 place) const {
    size_t i = 0;
    while (i + 1 < pieces.size() && place.z > origins[i + 1].z) ++i;
    return LampLight(pieces[i].lamps, place + Vector3Up - origins[i], Vector3Up) * 0.7f;
  }

 private:
  std::vector<Piece> pieces;
  std::vector<Vector3> origins;
  std::vector<TrackNode> line;
};

// ---- the scene

// Moves the cars past the camera, and plays the effects at their times.
class Director : public Component {
 public:
  void Direct(const RaceScene& what);
  void EachFrame() override;

 private:
  struct Actor {
    // way: moves along the road; car: its child, with the car's own height and rotation
    Ref<SceneObject> car, way;
    Owned<Mesh> body;
    std::vector<Ref<SceneObject>> ground;
  };
  struct Playing {
    const Act* act;
    Ref<ParticleSystem> effect;
    Ref<Light> light;
    bool begun;
  };

  void AddCar(const Driver& driver);
  void AddLamps(const Driver& driver, const Car& car, Actor& actor);
  void AddSpots(const Act& act);
  void AddFlare(Actor& actor, Vector3 place, bool back, Vector3 colour, float size);
  void Pose(const Driver& driver, Actor& actor);
  void Shine(Playing& playing);

  const RaceScene* scene = nullptr;
  std::unique_ptr<Course> course;
  std::vector<Actor> actors;
  std::vector<Car> cars;
  std::vector<Playing> effects;
  Ref<Camera> camera;
  Ref<SceneObject> skyline;
  Owned<Mesh> farHills;
  Owned<Material> sky, rubber, glow, flare;
  Scheme scheme;
  float time = 0;
};

void Director::Direct(const RaceScene& what) {
  scene = &what;
  course = std::make_unique<Course>(scene->area, scene->shapes);
  scheme = SchemeOf(scene->area, UsualHour(scene->area));
  if (scene->wet >= 0) scheme.wet = scene->wet;
  sky = Material::Create("Sky");
  flare = Material::Create("Flare");
  rubber = Material::Create("Line");
  glow = rubber->Copy();
  rubber->EnableKeyword("RUBBER");
  glow->EnableKeyword("SHINES");

  skyline = SceneObject::Create("skyline");
  farHills = MakeSkyline(scene->area, 1);
  Ref<MeshRenderer> hills = skyline->Add<MeshRenderer>();
  hills->mesh = farHills.get();
  hills->castsShadow = false;

  camera = SceneObject::Create("camera")->Add<Camera>();
  camera->object->tag = "MainCamera";
  camera->fieldOfView = scene->fieldOfView;
  camera->farPlane = 4500;
  camera->object->Add<Skybox>()->material = sky.get();
  SetScheme(scheme, *SceneObject::Create("sun")->Add<Light>(), *sky);
  ShaderGlobals().SetFloat("_OLZblur", scene->rush * 25);
  ShaderGlobals().SetFloat("_Shops", scene->area == Area::Downtown);

  for (const Driver& driver : scene->cars) AddCar(driver);
  for (const Act& act : scene->acts) AddSpots(act);
}

void Director::AddCar(const Driver& driver) {
  const Car& car = cars.emplace_back(MakeCar(driver.car, driver.carClass, driver.tier));
  Actor& actor = actors.emplace_back();
  actor.way = SceneObject::Create("way of " + std::string(driver.car));
  actor.car = SceneObject::Create(driver.car, actor.way);
  actor.body = MakeWholeCar(car, driver.steer, scheme.litWindows > 0.8f || driver.brakes);
  actor.car->Add<MeshRenderer>()->mesh = actor.body.get();
  AddLamps(driver, car, actor);
  Ref<Projector> shadow = SceneObject::Create("Shadow", actor.way)->Add<Projector>();
  shadow->object->Transform()->SetLocalPosition({0, driver.lift + 0.6f, car.middle});
  shadow->object->Transform()->SetLocalEulerAngles({90, driver.slip, 0});
  shadow->orthographicSize = car.length / 2 * 1.15f;
  shadow->aspectRatio = car.width / car.length * 1.1f;
  shadow->farClipPlane = 2;
  if (!scene->skids || actors.size() > 1) return;
  for (size_t i = 0; i < 4; ++i) {
    auto wheel = SceneObject::Create("skid mark", actor.car);
    wheel->Transform()->SetLocalPosition({car.wheels[i].centre.x, 0.015f, car.wheels[i].centre.z});
    Ref<TrailRenderer> mark = wheel->Add<TrailRenderer>();
    mark->SetSharedMaterial(rubber.get());
    mark->startWidth = mark->endWidth = i < 2 ? 0.18f : 0.26f;
    mark->startColour = mark->endColour = Colour::Hex(0x222020, i < 2 ? 0.45f : 0.8f);
    mark->life = 12;
    mark->step = 0.3f;
    mark->across = Euler(0, -driver.slip, 0) * Vector3Right;
  }
}

void Director::AddFlare(Actor& actor, Vector3 place, bool back, Vector3 colour, float size) {
  auto lamp = SceneObject::Create("flare", actor.car);
  lamp->Transform()->SetLocalPosition(place + Vector3(0, 0, back ? -0.1f : 0.1f));
  lamp->Transform()->SetLocalEulerAngles({0, back ? 180.f : 0.f, 0});
  lamp->Transform()->SetLocalScale(Vector3(size));
  Ref<MeshRenderer> renderer = lamp->Add<MeshRenderer>();
  renderer->mesh = SquareMesh();
  renderer->SetSharedMaterial(flare.get());
  PropertyBlock block;
  block.SetVector("_Color", Vector4(colour, 1));
  renderer->SetPropertyBlock(block);
}

void Director::AddLamps(const Driver& driver, const Car& car, Actor& actor) {
  const bool dark = scheme.litWindows > 0.8f;
  for (const Marker& marker : car.markers) {
    const bool rear = marker.name.starts_with("lampRear");
    if (marker.name.starts_with("lampFront") && dark)
      AddFlare(actor, marker.position, false, Vector3(1.0f, 0.9f, 0.7f) * 3.f, 2.2f);
    if (rear && (dark || driver.brakes))
      AddFlare(
          actor, marker.position, true, Vector3(1.6f, 0.06f, 0.04f) * (driver.brakes ? 2.f : 1.f), driver.brakes ? 2.2f : 1.5f);
    if (!rear || !driver.boosts) continue;
    auto trail = SceneObject::Create("trail", actor.car)->Add<TrailRenderer>();
    trail->object->Transform()->SetLocalPosition(marker.position);
    trail->SetSharedMaterial(glow.get());
    trail->startWidth = trail->endWidth = 0.09f;
    trail->startColour = trail->endColour = Colour::Hex(0xFF3E36, 0.55f);
    trail->shine = 1.6f;
    trail->life = 0.05f;
    trail->across = Vector3Up;
  }
  if (!dark) return;
  for (bool back : {false, true}) {
    Ref<Light> light = SceneObject::Create("lamps", actor.car)->Add<Light>();
    light->kind = back ? Light::Kind::Lamp : Light::Kind::Beam;
    light->range = back ? 10 : 40;
    SetLight(*light, back ? Vector3(1.8f, 0.08f, 0.06f) * (driver.brakes ? 2.f : 1.f) : Vector3(2.2f, 1.9f, 1.4f) * 2.2f);
    light->object->Transform()->SetLocalPosition({0, 0.7f, back ? -car.length / 2 - 0.3f : car.length / 2});
    light->object->Transform()->SetForward(light->object->Transform()->TransformDirection({0, -0.06f, 1}));
  }
}

void Director::AddSpots(const Act& act) {
  const Car& car = cars[size_t(act.car)];
  Actor& actor = actors[size_t(act.car)];
  const std::string spot = act.spot;
  const Vector3 back(0, 0.12f, -1);
  const float half = car.width / 2, end = car.length / 2;
  auto add = [&](Vector3 place, Vector3 way) {
    const bool onCar = spot != "place" && spot != "air";
    Ref<ParticleSystem> effect = MakeEffect(act.effect, onCar ? actor.car : nullptr);
    effect->object->Transform()->SetLocalPosition(place);
    effect->object->Transform()->SetLocalRotation(LookRotation(way, std::abs(way.y) > 0.95f ? Vector3Forward : Vector3Up));
    for (auto& layer : effect->object->All<ParticleSystem>(Reach::Below)) {
      layer->planes = {actor.way->Transform()};
      layer->seedsItself = false;
      layer->seed = uint32_t(effects.size() * 10 + 1);
    }
    Ref<Light> light = SceneObject::Create("light", effect->object)->Add<Light>();
    light->kind = Light::Kind::Lamp;
    light->intensity = 0;
    effects.push_back({&act, effect, light, false});
  };
  if (spot == "wheels" || spot == "allWheels")
    for (size_t i = spot == "wheels" ? 2 : 0; i < 4; ++i)
      add({car.wheels[i].centre.x, 0.08f, car.wheels[i].centre.z - 0.25f}, back + Vector3(0, 0.15f, 0));
  else if (spot == "exhausts") {
    for (const Marker& marker : car.markers)
      if (marker.name.starts_with("exhaust")) add(marker.position, {0, 0, -1});
  } else if (spot == "bonnet") add({0, car.height * 0.68f, end * 0.62f}, Vector3Up);
  else if (spot == "left" || spot == "right")
    add({spot == "left" ? -half : half, 0.5f, 0.2f}, {spot == "left" ? 0.35f : -0.35f, 0.25f, -1});
  else if (spot == "windows") add({0, car.height * 0.8f, 0.1f}, Vector3Up);
  else if (spot == "air") add(Vector3Zero, -Vector3Up);
  else add({0, 0.4f, 0}, Vector3Up);
}

void Director::Pose(const Driver& driver, Actor& actor) {
  // Seconds since the moment of the picture; negative before it.
  const float past = time - scene->moment;
  const TrackNode node = course->Along(scene->at + driver.ahead + driver.speed * past);
  const Quaternion turn = LookRotation(node.forward);
  actor.way->Transform()->SetPositionAndRotation(
      node.position + turn * Vector3(driver.aside + driver.sideways * past, 0.02f, 0), turn);
  actor.car->Transform()->SetLocalPosition({0, driver.lift, 0});
  actor.car->Transform()->SetLocalRotation(Euler(0, driver.slip, 0) * Euler(driver.pitch, 0, 0) * Euler(0, 0, driver.roll));
  PropertyBlock block;
  block.SetVector("_NearLight", Vector4(course->LampsAt(node.position), 0));
  actor.car->Get<MeshRenderer>()->SetPropertyBlock(block);
}

// Flames and sparks illuminate their surroundings.
void Director::Shine(Playing& playing) {
  // first: initial intensity; last: duration in s
  struct Look {
    const char* effect;
    float height, reach;
    Vector3 colour;
    float first, last;
  };
  static const Look looks[] = {{"explosion", 2.5f, 45, {1.0f, 0.4f, 0.1f}, 16, 1.2f},
      {"boost", 0, 5.5f, {0.25f, 0.6f, 1.5f}, 1.8f, 1e9f}, {"scrapeSparks", 0, 6, {1.0f, 0.5f, 0.16f}, 2.5f, 1e9f},
      {"crashSparks", 0, 12, {1.0f, 0.6f, 0.25f}, 6, 0.3f}};
  const float age = time - playing.act->from;
  for (const Look& look : looks) {
    if (look.effect != std::string_view(playing.act->effect)) continue;
    float strength = look.last > 1e6f ? look.first : look.first * std::max(0.f, 1 - age / look.last);
    if (look.first == 16 && age > 0.12f) strength *= 0.375f;  // the explosion's flash has ended
    playing.light->range = look.reach;
    playing.light->intensity = strength;
    SetLight(*playing.light, look.colour);
    playing.light->object->Transform()->SetPosition(playing.effect->object->Transform()->Position() + Vector3(0, look.height, 0));
  }
}

void Director::EachFrame() {
  for (size_t i = 0; i < actors.size(); ++i) Pose(scene->cars[i], actors[i]);
  const Ref<Transform> way = actors[0].way->Transform(), eye = camera->object->Transform();
  eye->SetPosition(way->TransformPoint(scene->eye));
  eye->LookAt(way->TransformPoint(scene->target));
  skyline->Transform()->SetPosition({eye->Position().x, course->Along(eye->Position().z).position.y, eye->Position().z});
  for (Playing& playing : effects) {
    if (time < playing.act->from) continue;
    const bool isPlace = playing.act->spot == std::string_view("place");
    if (!playing.begun) {
      if (isPlace)
        playing.effect->object->Transform()->SetPosition(
            actors[size_t(playing.act->car)].way->Transform()->TransformPoint({0, 0.4f, 0}));
      playing.begun = true;
      playing.effect->Play();
    }
    Shine(playing);
  }
  time += Clock::delta;
}

float Begin(const std::string& choice) {
  Quality().level = 5;
  Quality().samples = 4;
  ShowSigns();
  const RaceScene* scene = &Scenes().front();
  for (const RaceScene& one : Scenes())
    if (one.name == choice) scene = &one;
  SceneObject::Create("director")->Add<Director>()->Direct(*scene);
  return scene->moment;
}

const Demo drawing("drawing", "a scene from a race; drawing:takedown, :drift, :boost, :explosion, :rain, :snow", &Begin);

}  // namespace
