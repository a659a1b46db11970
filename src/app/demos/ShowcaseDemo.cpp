// The presentation of a track before a race, in a loop, and pictures of it: ./play --demo showcase:Siberia_Snow
#include "app/demos/Demo.h"
#include "core/Timers.h"
#include "engine/core/Core.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Light.h"
#include "engine/storage/Files.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/session/intros/TrackShowcaseRaceIntro.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "tools/Fields.h"

using namespace engine;
using KovraEngine::TrackShowcaseRaceIntro, KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder,
    KovraEngine::Vehicles::VehicleDescriptor;

namespace {

// Applies a colour scheme and its sunlight to the scene, for pictures of it.
class ScreenshotComposer : public Component {
 public:
  // second parameter: wait a moment until the picture is complete
  static Static<Event<Ref<ScreenshotComposer>, bool>> onScreenshotRefresh;
  COLORGRADE_ENVIRONMENT colorGrade = COLORGRADE_ENVIRONMENT::cgScheme_LA;
  bool autoRebuild = true;  // applies changes immediately
  Ref<Light> sceneLight;    // the sun
  void Apply() {
    ColorGradeManager::Instance()->ApplyScheme(colorGrade, {.forceUpdate = true});
    const Ref<ColorGradeScheme> scheme = ColorGradeManager::Instance()->LastAppliedScheme();
    if (scheme && scheme->lightDirection) sceneLight->object->Transform()->SetForward(scheme->lightDirection->Forward());
    ColorGradeManager::Instance()->ApplyCameraSettings(Camera::Main());
  }
  void AtFirstFrame() override { Apply(); }
};
Static<Event<Ref<ScreenshotComposer>, bool>> ScreenshotComposer::onScreenshotRefresh;

// Plays the presentation in a loop, with any car.
class TrackShowcaseTester : public DeveloperPanel {
 public:
  Ref<ScreenshotComposer> composer;
  std::string encodedVehicle = "Car=skylineR34";
  std::string location = "LA_River";

  void SetCar(const std::string& descriptor) {
    if (descriptor.empty()) return;
    const Ref<Vehicle> newVehicle = VehicleBuilder::Build(descriptor, {.Purpose = DPurpose::ePurpose::player});
    if (!newVehicle) return LogError("Unknown car: " + descriptor);
    if (vehicle) vehicle->object->Destroy();
    vehicle = newVehicle;
    encodedVehicle = descriptor;
    vehicle->object->SetActive(false);
  }
  void Play() {
    if (intro) {
      intro->Completed.RemoveAll();
      intro->SetVehicle(nullptr);
      intro->object->Destroy();
    }
    intro = Resources::Load<SceneObject>("TrackShowcase/TrackShowcase_" + location)->Copy()->Get<TrackShowcaseRaceIntro>();
    if (vehicle) {
      vehicle->object->SetActive(true);
      intro->SetVehicle(vehicle);
    }
    intro->Completed.Add<&TrackShowcaseTester::OnCompleted>(this);
    intro->Play();
    composer->Apply();
  }
  void AtEnable() override {
    DeveloperPanel::AtEnable();
    ScreenshotComposer::onScreenshotRefresh.Add<&TrackShowcaseTester::OnRefresh>(this);
  }
  void AtDisable() override {
    ScreenshotComposer::onScreenshotRefresh.Remove<&TrackShowcaseTester::OnRefresh>(this);
    DeveloperPanel::AtDisable();
  }
  void AtFirstFrame() override {
    SetCar(encodedVehicle);
    Play();
  }

  void Draw() override {
    if (hiddenFrames > 0) return TakePicture();
    BeginToolWindow("Showcase");
    std::vector<std::string> locations;
    for (const EnumName& biome : EnumNames<BIOME>::All())
      if (biome.value > 0 && biome.value < int(BIOME::X)) locations.emplace_back(biome.name);
    if (NameField("Place", location, locations)) Play();
    TextField("Car", encodedVehicle);
    if (ImGui::Button("Build")) {
      SetCar(std::string(encodedVehicle));
      Play();
    }
    ImGui::SameLine();
    if (ImGui::Button("Random car")) {
      SetCar(VehicleDescriptor::Random(RandomCarSelectOptions(), KovraEngine::Vehicles::RandomVehicleOptions::ExcludeDecals())
                 .Serialize());
      Play();
    }
    ImGui::SameLine();
    if (ImGui::Button("Restart")) Play();
    bool changed = EnumField("Colour Grade", composer->colorGrade);
    ImGui::Checkbox("Apply automatically", &composer->autoRebuild);
    ImGui::SameLine();
    const bool isClicked = ImGui::Button("Apply");
    if (isClicked || (changed && composer->autoRebuild)) composer->Apply();
    bool isPaused = Timers::GameTimeScale() == 0;
    if (ImGui::Checkbox("Pause", &isPaused)) Timers::SetGameTimeScale(isPaused ? 0 : 1);
    ImGui::SameLine();
    if (ImGui::Button("Save picture")) ScreenshotComposer::onScreenshotRefresh(composer, /*delay=*/true);
    ImGui::End();
  }

 private:
  void OnCompleted() { restart = true; }  // restarts in the next frame, since the intro can't be destroyed in its own callback
  void EachFrame() override {
    if (!restart) return;
    restart = false;
    Play();
  }
  void OnRefresh(Ref<ScreenshotComposer> sender, bool delay) {
    sender->Apply();
    hiddenFrames = delay ? 3 : 1;
  }
  void TakePicture() {  // first counts down the frames in which this window is hidden
    --hiddenFrames;
    if (hiddenFrames > 0) return;
    const std::string path = Files::DataFolder() + "/showcase.png";
    Display::SaveScreenshot(path);
    LogInfo("The picture is saved as " + path);
  }
  Ref<Vehicle> vehicle;
  Ref<TrackShowcaseRaceIntro> intro;
  bool restart = false;
  int hiddenFrames = 0;  // frames left without this window until the picture is taken
};

}  // namespace

static const Demo showcase(
    "showcase", "the view of the track before a race; showcase:Siberia_Snow chooses the place", [](const std::string& choice) {
      Timers::Instance();
      Ref<SceneObject> object = SceneObject::Create("tester");
      Ref<ScreenshotComposer> composer = object->Add<ScreenshotComposer>();
      composer->sceneLight = SceneObject::Create("Sun")->Add<Light>();
      Ref<TrackShowcaseTester> tester = object->Add<TrackShowcaseTester>();
      tester->composer = composer;
      if (!choice.empty()) tester->location = choice;
      return 2.f;
    });
