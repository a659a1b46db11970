// Race scenes, to judge lighting, surfaces, effects and weather: ./play --demo drawing:rain
// DrawingScenes.cpp defines them. They consist of the drawn parts alone, without physics and race rules. Sizes, colours and
// strengths of lights and effects are chosen by eye, so that the pictures look like a race.
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "app/demos/DrawingCar.h"
#include "app/demos/DrawingCourse.h"
#include "app/demos/DrawingEffects.h"
#include "app/demos/DrawingScenes.h"
#include "content/tracks/Scheme.h"
#include "content/tracks/Signs.h"
#include "content/tracks/Skyline.h"
#include "engine/core/Core.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"

using namespace engine;
using content::Area, content::Lamps, content::Scheme;

namespace {

// Creates a scene, and moves its cars past the camera.
class Director : public Component {
 public:
  void SetUp(const RaceScene& newScene);
  void EachFrame() override;

 private:
  void AddSkyline();
  void AddCamera();
  void AimCamera();

  const RaceScene* scene = nullptr;
  std::optional<DrawingCourse> course;
  std::vector<DrawingCar> cars;
  DrawingEffects effects;
  Ref<SceneObject> skyline;
  Owned<Mesh> farHills;
  Ref<Camera> camera;
  Owned<Material> sky;
  float time = 0;  // s since the start of the scene
};

void Director::SetUp(const RaceScene& newScene) {
  scene = &newScene;
  course.emplace(scene->area, scene->shapes);
  AddSkyline();
  AddCamera();

  Scheme scheme = SchemeOf(scene->area, UsualHour(scene->area));
  scheme.wet = scene->wetness.value_or(scheme.wet);
  SetScheme(scheme, *SceneObject::Create("sun")->Add<Light>(), *sky);
  ShaderGlobals().SetFloat("_Shops", scene->area == Area::Downtown);

  const bool isDark = scheme.litWindows > .8f;  // at night, nearly all windows are lit
  for (const MovingCar& movement : scene->cars) cars.emplace_back(movement, isDark ? Lamps::On : Lamps::Off);
  for (const TimedEffect& timedEffect : scene->timedEffects) effects.Add(timedEffect, cars[size_t(timedEffect.carIndex)]);
}

void Director::AddSkyline() {
  farHills = content::MakeSkyline(scene->area);
  skyline = SceneObject::Create("skyline");
  const Ref<MeshRenderer> hills = skyline->Add<MeshRenderer>();
  hills->mesh = farHills.get();
  hills->castsShadow = false;
}

void Director::AddCamera() {
  sky = Material::Create("Sky");
  camera = SceneObject::Create("camera")->Add<Camera>();
  camera->object->tag = "MainCamera";
  camera->object->Add<Skybox>()->material = sky.get();
  camera->fieldOfView = scene->fieldOfView;
  camera->farPlane = 4500;
  constexpr float maxSpeedBlur = 25;
  ShaderGlobals().SetFloat("_OLZblur", scene->speedBlur * maxSpeedBlur);  // blurs the edges of the picture at high speed
}

void Director::EachFrame() {
  for (DrawingCar& car : cars) car.Update(*course, *scene, time - scene->pictureTime);
  AimCamera();
  effects.Update(time);
  time += Clock::delta;
}

void Director::AimCamera() {
  const Ref<Transform> anchor = cars.front().Anchor()->Transform(), eye = camera->object->Transform();
  eye->SetPosition(anchor->TransformPoint(scene->eye));
  eye->LookAt(anchor->TransformPoint(scene->target));
  // The skyline stays around the camera, at the height of the road.
  const float roadHeight = course->PointAt(eye->Position().z).position.y;
  skyline->Transform()->SetPosition({eye->Position().x, roadHeight, eye->Position().z});
}

PictureAfter Begin(const std::string& choice) {
  UseHighestQuality();
  content::ShowSigns();
  const std::string name = choice.empty() ? "takedown" : choice;
  const auto scene = std::ranges::find(RaceScenes(), name, &RaceScene::name);
  if (scene == RaceScenes().end()) throw std::invalid_argument("unknown scene: " + name);
  SceneObject::Create("director")->Add<Director>()->SetUp(*scene);
  return {scene->pictureTime};
}

const Demo demo("drawing", "a scene from a race; drawing:takedown, :drift, :boost, :explosion, :rain, :snow", &Begin);

}  // namespace
