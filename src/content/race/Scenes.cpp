// Scenes around a race: a view of the track before it; after it, the player's car in victory or defeat. Each scene is on a stretch
// of road in the race's area.
#include "content/PathParts.h"
#include "content/effects/Effects.h"
#include "content/tracks/PieceModel.h"
#include "content/tracks/Scheme.h"
#include "content/tracks/Surroundings.h"
#include "core/Layers.h"
#include "engine/core/Declaration.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/cameras/SceneCameras.h"
#include "game/race/cinematics/RaceFinishAnimation.h"
#include "game/race/cinematics/VehicleAnimationSwapper.h"
#include "game/race/effects/CameraWeatherFx.h"
#include "game/race/effects/ColorGradeCamera.h"
#include "game/race/effects/carLossStartSmoke.h"
#include "game/race/session/intros/TrackShowcaseRaceIntro.h"

using KovraEngine::RaceFinishAnimation, KovraEngine::TrackShowcaseRaceIntro, KovraEngine::VehicleAnimationSwapper;

namespace content {
namespace {

// A road with its surroundings, which is created when it is first shown: two pieces that meet at the object's origin, where every
// road is straight and level.
class Backdrop : public Component {
 public:
  BIOME biome = BIOME::LA_River;
  // In a race, Surroundings provides sun and sky, and only has to know the area. After the race, the backdrop has its own sun and
  // sky.
  bool isInRace = true;

  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(biome);
    FIELD(isInRace);
  }

  void AtCreation() override {
    const Area area = AreaOf(biome);
    Ref<SceneObject> piece = Resources::Load<SceneObject>("Development/Trackpieces/" + PrerollOf(area));
    const Vector3 length = piece->Child("exit")->Transform()->LocalPosition();
    for (const Vector3& position : {-length, Vector3Zero}) piece->Copy(object)->Transform()->SetLocalPosition(position);
    Ref<MeshRenderer> skyline = SceneObject::Create("Skyline", object)->Add<MeshRenderer>();
    skyline->mesh = Resources::Load<Mesh>("Track/Skyline/" + std::to_string(int(area)));
    skyline->castsShadow = false;
    skyline->object->layer = Layers::DistantParallax;
    if (isInRace) return;
    sun = SceneObject::Create("Sun", object)->Add<Light>()->object->Transform();
    ColorGradeManager::ActiveSchemeChanged.Add<&Backdrop::OnSchemeChanged>(this);
  }

  void AtEnable() override {
    LiveInstances<Backdrop>().push_back(this);
    if (isInRace) Surroundings::sceneArea = AreaOf(biome);
  }

  void AtDisable() override {
    std::erase(LiveInstances<Backdrop>(), this);
    if (isInRace) Surroundings::sceneArea.reset();
  }

  void AfterFrame() override { ShowSky(); }

  // Does nothing in a race, where Surroundings draws the sky.
  void ShowSky() {
    if (!scheme) return;
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return;
    Ref<Skybox> sky = camera->object->Get<Skybox>();
    if (!sky) sky = camera->object->Add<Skybox>();
    sky->material = scheme->skyBoxMaterial;
  }

 private:
  void OnSchemeChanged(Ref<ColorGradeScheme>) {
    if (!object->IsActive()) return;  // this is the scheme of the race, before the backdrop is shown
    scheme = CurrentScheme(AreaOf(biome));
    scheme->ApplySettings();
    sun->SetForward(scheme->lightDirection->Forward());
    const bool hasRained = ColorGradeManager::CurrentEnvironment() == COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast;
    if (!hasRained) return;
    for (auto& renderer : object->All<MeshRenderer>(Scope::Descendants)) {
      const bool isSkyline = !renderer->SharedMaterial();  // the only part without a material of its own; it has no puddles
      if (!isSkyline) renderer->OwnMaterial()->SetTexture("_PatchTex", scheme->puddleTexture);
    }
  }

  Ref<Transform> sun;
  Ref<ColorGradeScheme> scheme;
};
REGISTER(Backdrop);

// For the camera after a race: shows the sky from the first frame on, and lets rain and snow continue, but not below ground.
struct FinishCamera : Component {
  void AtEnable() override {
    for (Backdrop* road : LiveInstances<Backdrop>()) road->ShowSky();
  }

  void AtFirstFrame() override {
    const bool isOutside =
        std::ranges::all_of(LiveInstances<Backdrop>(), [](const Backdrop* road) { return HasSky(AreaOf(road->biome)); });
    if (isOutside) CameraWeatherFx::Bind(object->Transform());
  }
};
REGISTER(FinishCamera);

// Returns the biome in a path such as "RaceFinish/RaceFinishBackdrop_LA_River".
std::optional<BIOME> BiomeIn(const std::string& path) {
  const std::optional<BIOME> biome = EnumNames<BIOME>::Find(SplitAt(BaseName(path), '_').second);
  const bool isPlace = biome != BIOME::NA && biome != BIOME::X;  // the names for "no biome" and "any biome"
  return isPlace ? biome : std::nullopt;
}

// Adds the objects that the animator moves: "Camera", its target "Look", "Aside", which moves the target from the picture's middle,
// and "Car".
void AddCarAndCamera(SceneObject& root, const char* animation) {
  Ref<SceneObject> cameraObject = SceneObject::Create("Camera", &root);
  cameraObject->tag = "MainCamera";
  Ref<Camera> camera = cameraObject->Add<Camera>();
  cameraObject->Add<ColorGradeCamera>();
  camera->fieldOfView = 46;
  camera->nearPlane = .2f;
  camera->farPlane = 1500;
  cameraObject->Add<KovraEngine::LeastWidth>();
  const Ref<KovraEngine::CameraLook> look = cameraObject->Add<KovraEngine::CameraLook>();
  look->lookTarget = SceneObject::Create("Look", &root)->Transform();
  look->aside = SceneObject::Create("Aside", &root)->Transform();
  const Ref<Transform> car = SceneObject::Create("Car", &root)->Transform();
  root.Add<Animator>()->SetController(animation);
  Ref<VehicleAnimationSwapper> rig = root.Add<VehicleAnimationSwapper>();
  rig->carTransform = car;
  rig->triggerAnimationOnAwake = false;
}

// Adds smoke of worn tyres, which moves with the loser's car.
void AddSpentTyres(SceneObject& root, VehicleAnimationSwapper& rig) {
  const Ref<SceneObject> wheels = SceneObject::Create("Front wheels", rig.carTransform->object);
  rig.reparentObjectsToCar.push_back(wheels->Transform());
  const Ref<carLossStartSmoke> loss = root.Add<carLossStartSmoke>();
  const auto add = [&](float side) {
    const Ref<ParticleSystem> smoke = MakeEffect("spentTyre", wheels);
    smoke->object->Transform()->SetLocalPosition({side, .45f, 1.3f});
    smoke->object->Transform()->SetLocalRotation(LookRotation({side * .3f, 1, .2f}, Vector3Forward));
    return smoke;
  };
  loss->wheelSmokeLeft = add(-.85f);
  loss->wheelSmokeRight = add(.85f);
}

// Adds a light on the winner's car from beside the camera, so that the car doesn't stand in its own shade.
void AddSpotlight(SceneObject& root) {
  const Ref<Light> light = SceneObject::Create("Spotlight", &root)->Add<Light>();
  light->kind = Light::Kind::Lamp;
  light->object->Transform()->SetLocalPosition({2, 3.2f, 6});
  light->range = 13;
  light->intensity = 1.6f;
  light->color = Color::Hex(0xFFF0DC);
}

Owned<SceneObject> MakeFinish(const std::string& path) {
  const bool isWon = path.ends_with("RaceWin");
  Owned<SceneObject> root = SceneObject::CreateTemplate(BaseName(path));
  AddCarAndCamera(*root, isWon ? "raceWon" : "raceLost");
  root->Child("Camera")->Add<FinishCamera>();
  AddNearShadows(*root);
  if (isWon) AddSpotlight(*root);
  // The loser's smoke is added before RaceFinishAnimation. Both components have a function StartSmoke, and the animation only calls
  // that of the first one.
  if (!isWon) AddSpentTyres(*root, *root->Get<VehicleAnimationSwapper>());
  Ref<RaceFinishAnimation> finish = root->Add<RaceFinishAnimation>();
  finish->m_VehicleSwapper = root->Get<VehicleAnimationSwapper>();
  if (isWon) finish->m_VehicleSwapper->soundCues = {{"UI Handbrake Turn", .6f}};
  // One entry for all surfaces. Continuous: the winner's tyres smoke until the car stands. (AddSpentTyres makes the loser's smoke.)
  auto& tyreSmoke = finish->m_SurfaceParticleFx.emplace_back();
  tyreSmoke.Continuous = isWon;
  return root;
}

Owned<SceneObject> MakeBackdrop(const std::string& path) {
  const std::optional<BIOME> biome = BiomeIn(path);
  if (!biome) return nullptr;
  Owned<SceneObject> root = SceneObject::CreateTemplate(BaseName(path));
  Ref<Backdrop> backdrop = root->Add<Backdrop>();
  backdrop->biome = *biome;
  backdrop->isInRace = false;
  return root;
}

Owned<SceneObject> MakeShowcase(const std::string& path) {
  const std::optional<BIOME> biome = BiomeIn(path);
  if (!biome) return nullptr;
  Owned<SceneObject> root = SceneObject::CreateTemplate(BaseName(path));
  AddCarAndCamera(*root, "trackShowcase");
  SceneObject::Create("Road", root.get())->Add<Backdrop>()->biome = *biome;
  Ref<TrackShowcaseRaceIntro> showcase = root->Add<TrackShowcaseRaceIntro>();
  showcase->m_VehicleSwapper = root->Get<VehicleAnimationSwapper>();
  showcase->m_CameraRig = root->Child("Camera")->Transform();
  return root;
}

const ResourceMaker finishes("RaceFinish/RaceFinishAnimation_*", &MakeFinish);
const ResourceMaker backdrops("RaceFinish/RaceFinishBackdrop_*", &MakeBackdrop);
const ResourceMaker showcases("TrackShowcase/TrackShowcase_*", &MakeShowcase);

}  // namespace
}  // namespace content
