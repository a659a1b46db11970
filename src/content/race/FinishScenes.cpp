// The scenes after a race: the player's car in victory or defeat, on a stretch of road in the race's area.
#include "content/effects/Effects.h"
#include "content/race/SceneParts.h"
#include "content/tracks/AreaInfo.h"
#include "content/tracks/Surroundings.h"
#include "engine/core/Declaration.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/cinematics/RaceFinishAnimation.h"
#include "game/race/cinematics/VehicleAnimationSwapper.h"
#include "game/race/effects/CameraWeatherFx.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/effects/carLossStartSmoke.h"

using KovraEngine::RaceFinishAnimation, KovraEngine::VehicleAnimationSwapper;

namespace content {
namespace {

// ---- the road

// A backdrop with its own sun and sky.
class FinishBackdrop : public Backdrop {
 public:
  void AtCreation() override {
    Backdrop::AtCreation();
    sun = SceneObject::Create("Sun", object)->Add<Light>()->object->Transform();
    ColorGradeManager::ActiveSchemeChanged.Add<&FinishBackdrop::OnSchemeChanged>(this);
  }
  void AtEnable() override { LiveInstances<FinishBackdrop>().push_back(this); }
  void AtDisable() override { std::erase(LiveInstances<FinishBackdrop>(), this); }
  void AfterFrame() override { ShowSky(); }

  void ShowSky() {
    const Ref<Camera> camera = Camera::Main();
    if (!camera || !scheme) return;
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
    if (hasRained) ShowPuddles();
  }

  void ShowPuddles() {
    for (auto& renderer : object->All<MeshRenderer>(Scope::Descendants)) {
      const bool isSkyline = !renderer->SharedMaterial();  // the only part without a material of its own; it has no puddles
      if (!isSkyline) renderer->OwnMaterial()->SetTexture("_PatchTex", scheme->puddleTexture);
    }
  }

  Ref<Transform> sun;
  Ref<ColorGradeScheme> scheme;  // null until the backdrop is shown
};
REGISTER(FinishBackdrop);

// Shows the sky from the first frame on, and lets rain and snow continue, but not below ground.
struct FinishCamera : Component {
  void AtEnable() override {
    for (FinishBackdrop* road : LiveInstances<FinishBackdrop>()) road->ShowSky();
  }

  void AtFirstFrame() override {
    const bool isOutside = std::ranges::all_of(
        LiveInstances<FinishBackdrop>(), [](const FinishBackdrop* road) { return HasSky(AreaOf(road->biome)); });
    if (isOutside) CameraWeatherFx::Bind(object->Transform());
  }
};
REGISTER(FinishCamera);

Owned<SceneObject> MakeFinishBackdrop(const std::string& path) {
  const std::optional<BIOME> biome = BiomeIn(path);
  if (!biome) return nullptr;
  Owned<SceneObject> root = SceneObject::CreateTemplate(BaseName(path));
  root->Add<FinishBackdrop>()->biome = *biome;
  return root;
}

const ResourceMaker finishBackdrops("RaceFinish/RaceFinishBackdrop_*", &MakeFinishBackdrop);

// ---- the player's car

// Adds a light on the winner's car from beside the camera, so that the car doesn't stand in its own shade.
void AddSpotlight(SceneObject& root) {
  const Ref<Light> light = SceneObject::Create("Spotlight", &root)->Add<Light>();
  light->kind = Light::Kind::Lamp;
  light->object->Transform()->SetLocalPosition({2, 3.2f, 6});
  light->range = 13;
  light->intensity = 1.6f;
  light->color = Color::Hex(0xFFF0DC);
}

Owned<SceneObject> MakeVictory(const std::string& path) {
  Owned<SceneObject> root = SceneObject::CreateTemplate(BaseName(path));
  const Ref<VehicleAnimationSwapper> swapper = AddCarAndCamera(*root, "raceWon");
  swapper->soundCues = {{"UI Handbrake Turn", .6f}};
  root->Child("Camera")->Add<FinishCamera>();
  AddNearShadows(*root);
  AddSpotlight(*root);
  const Ref<RaceFinishAnimation> finish = root->Add<RaceFinishAnimation>();
  finish->m_VehicleSwapper = swapper;
  finish->m_SurfaceParticleFx = {{.Continuous = true}};  // the tyres smoke until the car stands, on all surfaces
  return root;
}

// Adds smoke of worn front tyres, which moves with the loser's car.
void AddSpentTyres(SceneObject& root, VehicleAnimationSwapper& swapper) {
  const Ref<SceneObject> wheels = SceneObject::Create("Front wheels", swapper.carTransform->object);
  swapper.reparentObjectsToCar.push_back(wheels->Transform());
  const auto addSmoke = [&](float x) {
    const Ref<ParticleSystem> smoke = MakeEffect("spentTyre", wheels);
    smoke->object->Transform()->SetLocalPosition({x, .45f, 1.3f});
    smoke->object->Transform()->SetLocalRotation(LookRotation({x * .3f, 1, .2f}, Vector3Forward));
    return smoke;
  };
  const Ref<carLossStartSmoke> loss = root.Add<carLossStartSmoke>();
  loss->wheelSmokeLeft = addSmoke(-.85f);
  loss->wheelSmokeRight = addSmoke(.85f);
}

Owned<SceneObject> MakeDefeat(const std::string& path) {
  Owned<SceneObject> root = SceneObject::CreateTemplate(BaseName(path));
  const Ref<VehicleAnimationSwapper> swapper = AddCarAndCamera(*root, "raceLost");
  root->Child("Camera")->Add<FinishCamera>();
  AddNearShadows(*root);
  // The smoke must be added before RaceFinishAnimation: both components have a function StartSmoke, and the animation only calls
  // the function of the component that was added first.
  AddSpentTyres(*root, *swapper);
  root->Add<RaceFinishAnimation>()->m_VehicleSwapper = swapper;
  return root;
}

const ResourceMaker victory("RaceFinish/RaceFinishAnimation_RaceWin", &MakeVictory);
const ResourceMaker defeat("RaceFinish/RaceFinishAnimation_RaceLost", &MakeDefeat);

}  // namespace
}  // namespace content
