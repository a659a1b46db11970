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
    ColorGradeManager::Instance()->ApplyScheme(colorGrade, true);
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
  std::string encodedVehicle = "Car=skylineR34", place = "LA_River";

  void SetCar(const std::string& look) {
    if (look.empty()) return;
    const Ref<Vehicle> built = VehicleBuilder::Build(look, {.Purpose = DPurpose::ePurpose::player});
    if (!built) return LogError("There is no car " + look);
    if (vehicle) vehicle->object->Destroy();
    vehicle = built;
    encodedVehicle = look;
    vehicle->object->SetActive(false);
  }
  void Play() {
    if (intro) {
      intro->Completed.RemoveAll();
      intro->SetVehicle(nullptr);
      intro->object->Destroy();
    }
    intro = Resources::Load<SceneObject>("TrackShowcase/TrackShowcase_" + place)->Copy()->Get<TrackShowcaseRaceIntro>();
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
    if (hidden > 0) return TakePicture();
    BeginTool("Showcase");
    std::vector<std::string> places;
    for (const EnumName& biome : EnumNames<BIOME>::All())
      if (biome.value > 0 && biome.value < int(BIOME::X)) places.emplace_back(biome.name);
    if (NameField("Place", place, places)) Play();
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
    ImGui::Checkbox("At once", &composer->autoRebuild);
    ImGui::SameLine();
    const bool isAsked = ImGui::Button("Apply");
    if (isAsked || (changed && composer->autoRebuild)) composer->Apply();
    bool stands = Timers::GameTimeScale() == 0;
    if (ImGui::Checkbox("Hold", &stands)) Timers::SetGameTimeScale(stands ? 0 : 1);
    ImGui::SameLine();
    if (ImGui::Button("Save picture")) ScreenshotComposer::onScreenshotRefresh(composer, true);
    ImGui::End();
  }

 private:
  void OnCompleted() { restart = true; }  // restarts in the next frame, since the intro can't be destroyed in its own callback
  void EachFrame() override {
    if (std::exchange(restart, false)) Play();
  }
  void OnRefresh(Ref<ScreenshotComposer> of, bool delay) {
    of->Apply();
    hidden = delay ? 3 : 1;
  }
  void TakePicture() {  // first counts down the frames in which this window is hidden
    if (--hidden > 0) return;
    const std::string path = Files::DataFolder() + "/showcase.png";
    Display::SaveScreenshot(path);
    LogInfo("The picture is in " + path);
  }
  Ref<Vehicle> vehicle;
  Ref<TrackShowcaseRaceIntro> intro;
  bool restart = false;
  int hidden = 0;  // frames left without the window until the picture is taken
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
      if (!choice.empty()) tester->place = choice;
      return 2.f;
    });
