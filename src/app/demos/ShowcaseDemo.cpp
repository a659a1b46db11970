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
  // Raised when the scene is ready for a picture. needsDelay: reflections and glow have yet to adapt to new light
  static Static<Event<Ref<ScreenshotComposer>, /*needsDelay*/ bool>> onScreenshotRefresh;

  Ref<Light> sceneLight;  // the sun; set before the first frame
  COLORGRADE_ENVIRONMENT colorGrade = COLORGRADE_ENVIRONMENT::cgScheme_LA;
  bool autoRebuild = true;  // a scheme that is selected in the window is applied at once, without a press on "Apply"

  void AtFirstFrame() override { Apply(); }
  void Apply() {
    ColorGradeManager::Instance()->ApplyScheme(colorGrade, {.forceUpdate = true});
    const Ref<ColorGradeScheme> scheme = ColorGradeManager::Instance()->LastAppliedScheme();
    if (scheme && scheme->lightDirection) sceneLight->object->Transform()->SetForward(scheme->lightDirection->Forward());
    ColorGradeManager::Instance()->ApplyCameraSettings(Camera::Main());
  }
  void RequestPicture() {
    Apply();
    onScreenshotRefresh(this, /*needsDelay=*/true);
  }
};
Static<Event<Ref<ScreenshotComposer>, bool>> ScreenshotComposer::onScreenshotRefresh;

// Plays the presentation in a loop, and saves the pictures that the composer requests. Its window chooses the place, the car and
// the colours.
class TrackShowcaseTester : public DeveloperPanel {
 public:
  // Set before the first frame
  Ref<ScreenshotComposer> composer;
  std::string location = "LA_River";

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
  void EachFrame() override {
    UpdatePicture();
    if (isCompleted) Play();
  }
  void Draw() override {
    if (framesUntilPicture > 0) return;  // otherwise the picture would show this window
    BeginToolWindow("Showcase");
    if (NameField("Place", location, LocationNames())) Play();
    DrawCarFields();
    ImGui::SameLine();
    if (ImGui::Button("Restart")) Play();
    DrawColorFields();
    DrawPictureFields();
    ImGui::End();
  }

 private:
  // ---- the presentation

  void SetCar(const std::string& descriptor) {
    if (descriptor.empty()) return;
    const Ref<Vehicle> newVehicle = VehicleBuilder::Build(descriptor, {.Purpose = DPurpose::ePurpose::player});
    if (!newVehicle) return LogError("Unknown car: " + descriptor);
    if (vehicle) vehicle->object->Destroy();
    vehicle = newVehicle;
    vehicle->object->SetActive(false);  // hides the car until Play puts it on the stage
    encodedVehicle = descriptor;
  }

  void Play() {
    isCompleted = false;
    EndIntro();
    intro = Resources::Load<SceneObject>("TrackShowcase/TrackShowcase_" + location)->Copy()->Get<TrackShowcaseRaceIntro>();
    if (vehicle) {
      vehicle->object->SetActive(true);
      intro->SetVehicle(vehicle);
    }
    intro->Completed.Add<&TrackShowcaseTester::OnCompleted>(this);
    intro->Play();
    composer->Apply();
  }
  void EndIntro() {
    if (!intro) return;
    intro->Completed.RemoveAll();
    intro->SetVehicle(nullptr);  // otherwise the car would be destroyed with its stage
    intro->object->Destroy();
  }
  void OnCompleted() { isCompleted = true; }  // the next frame restarts the intro, which can't be destroyed in its own callback

  // ---- pictures

  void OnRefresh(Ref<ScreenshotComposer>, bool needsDelay) {
    constexpr int framesToAdapt = 3;  // until reflections and glow match the new light
    framesUntilPicture = needsDelay ? framesToAdapt : 1;
  }
  void UpdatePicture() {
    if (framesUntilPicture == 0) return;
    --framesUntilPicture;
    if (framesUntilPicture == 0) SavePicture();
  }
  static void SavePicture() {  // saves the last frame
    const std::string path = Files::DataFolder() + "/showcase.png";
    Display::SaveScreenshot(path);
    LogInfo("The picture is saved as " + path);
  }

  // ---- the window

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
  void DrawColorFields() {
    const bool isChanged = EnumField("Colour Grade", composer->colorGrade);
    ImGui::Checkbox("Apply automatically", &composer->autoRebuild);
    ImGui::SameLine();
    const bool isApplyPressed = ImGui::Button("Apply");
    if (isApplyPressed || (isChanged && composer->autoRebuild)) composer->Apply();
  }
  void DrawPictureFields() {
    bool isPaused = Timers::GameTimeScale() == 0;
    if (ImGui::Checkbox("Pause", &isPaused)) Timers::SetGameTimeScale(isPaused ? 0 : 1);
    ImGui::SameLine();
    if (ImGui::Button("Save picture")) composer->RequestPicture();
  }

  std::string encodedVehicle = "Car=skylineR34";  // a VehicleDescriptor as text
  Ref<Vehicle> vehicle;
  Ref<TrackShowcaseRaceIntro> intro;
  bool isCompleted = false;    // the intro is over, and has to be restarted
  int framesUntilPicture = 0;  // 0: none is requested
};

PictureAfter Begin(const std::string& choice) {
  const Ref<SceneObject> object = SceneObject::Create("tester");
  const Ref<ScreenshotComposer> composer = object->Add<ScreenshotComposer>();
  composer->sceneLight = SceneObject::Create("Sun")->Add<Light>();
  const Ref<TrackShowcaseTester> tester = object->Add<TrackShowcaseTester>();
  tester->composer = composer;
  if (!choice.empty()) tester->location = choice;
  return PictureAfter{2};
}

const Demo demo("showcase", "the view of the track before a race; showcase:Siberia_Snow chooses the place", &Begin);

}  // namespace
