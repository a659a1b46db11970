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

// Applies a colour scheme and its sunlight to the scene.
class ScreenshotComposer : public Component {
 public:
  // Tells TrackShowcaseTester that the scene is ready for a picture. hasLightChanged: reflections and glow have yet to adapt to it
  static Static<Event<Ref<ScreenshotComposer>, /*hasLightChanged*/ bool>> onScreenshotRefresh;
  COLORGRADE_ENVIRONMENT colorGrade = COLORGRADE_ENVIRONMENT::cgScheme_LA;
  bool autoRebuild = true;  // the check box "Apply automatically": a selected colour scheme needs no press on "Apply"
  Ref<Light> sceneLight;    // the sun
  void Apply() {
    ColorGradeManager::Instance()->ApplyScheme(colorGrade, {.forceUpdate = true});
    const Ref<ColorGradeScheme> scheme = ColorGradeManager::Instance()->LastAppliedScheme();
    if (scheme && scheme->lightDirection) sceneLight->object->Transform()->SetForward(scheme->lightDirection->Forward());
    ColorGradeManager::Instance()->ApplyCameraSettings(Camera::Main());
  }
  void AtFirstFrame() override { Apply(); }
  void RequestPicture() {
    Apply();
    onScreenshotRefresh(this, /*hasLightChanged=*/true);
  }
};
Static<Event<Ref<ScreenshotComposer>, bool>> ScreenshotComposer::onScreenshotRefresh;

// Plays the presentation in a loop, with any car. Takes a picture whenever the composer has prepared the scene for one.
class TrackShowcaseTester : public DeveloperPanel {
 public:
  Ref<ScreenshotComposer> composer;
  std::string encodedVehicle = "Car=skylineR34";  // a VehicleDescriptor as text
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
    if (framesUntilPicture > 0) return;  // otherwise the picture would show this window
    BeginToolWindow("Showcase");
    if (NameField("Place", location, LocationNames())) Play();
    DrawCarFields();
    ImGui::SameLine();
    if (ImGui::Button("Restart")) Play();
    const bool changed = EnumField("Colour Grade", composer->colorGrade);
    ImGui::Checkbox("Apply automatically", &composer->autoRebuild);
    ImGui::SameLine();
    const bool isClicked = ImGui::Button("Apply");
    if (isClicked || (changed && composer->autoRebuild)) composer->Apply();
    bool isPaused = Timers::GameTimeScale() == 0;
    if (ImGui::Checkbox("Pause", &isPaused)) Timers::SetGameTimeScale(isPaused ? 0 : 1);
    ImGui::SameLine();
    if (ImGui::Button("Save picture")) composer->RequestPicture();
    ImGui::End();
  }

 private:
  static std::vector<std::string> LocationNames() {
    std::vector<std::string> names;
    for (const EnumName& biome : EnumNames<BIOME>::All()) {
      const bool isPlace = biome.value > 0 && biome.value < int(BIOME::X);  // X ("any place") and further values aren't places
      if (isPlace) names.emplace_back(biome.name);
    }
    return names;
  }
  void DrawCarFields() {
    TextField("Car", encodedVehicle);
    if (ImGui::Button("Build")) {
      SetCar(encodedVehicle);
      Play();
    }
    ImGui::SameLine();
    if (ImGui::Button("Random car")) {
      const auto options = KovraEngine::Vehicles::RandomVehicleOptions::ExcludeDecals();
      SetCar(VehicleDescriptor::Random(RandomCarSelectOptions(), options).Serialize());
      Play();
    }
  }

  void OnCompleted() { restart = true; }  // restarts in the next frame, since the intro can't be destroyed in its own callback
  void OnRefresh(Ref<ScreenshotComposer>, bool hasLightChanged) {
    constexpr int framesToAdapt = 3;  // until reflections and glow match the new light
    framesUntilPicture = hasLightChanged ? framesToAdapt : 1;
  }
  void EachFrame() override {
    if (framesUntilPicture > 0 && --framesUntilPicture == 0) SavePicture();
    if (!restart) return;
    restart = false;
    Play();
  }
  static void SavePicture() {  // saves the last frame
    const std::string path = Files::DataFolder() + "/showcase.png";
    Display::SaveScreenshot(path);
    LogInfo("The picture is saved as " + path);
  }
  Ref<Vehicle> vehicle;
  Ref<TrackShowcaseRaceIntro> intro;
  bool restart = false;
  int framesUntilPicture = 0;  // 0: none is requested
};

}  // namespace

static const Demo showcase(
    "showcase", "the view of the track before a race; showcase:Siberia_Snow chooses the place", [](const std::string& choice) {
      Ref<SceneObject> object = SceneObject::Create("tester");
      Ref<ScreenshotComposer> composer = object->Add<ScreenshotComposer>();
      composer->sceneLight = SceneObject::Create("Sun")->Add<Light>();
      Ref<TrackShowcaseTester> tester = object->Add<TrackShowcaseTester>();
      tester->composer = composer;
      if (!choice.empty()) tester->location = choice;
      return PictureAfter{2};
    });
