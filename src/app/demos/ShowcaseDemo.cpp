// The look at the track before a race, again and again, and pictures of it: ./play --demo showcase:Siberia_Snow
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

// How a picture is to look, for whoever takes it.
class ScreenshotComposer : public Component {
 public:
  static Static<Event<Ref<ScreenshotComposer>, bool>> onScreenshotRefresh;  // the second: in a moment, when the picture stands
  COLORGRADE_ENVIRONMENT colorGrade = COLORGRADE_ENVIRONMENT::cgScheme_LA;
  bool autoRebuild = true;  // whatever is changed shows at once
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

// Plays a showcase over and over with any car.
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
  void OnCompleted() { restart = true; }  // not from within its own end
  void EachFrame() override {
    if (std::exchange(restart, false)) Play();
  }
  void OnRefresh(Ref<ScreenshotComposer> of, bool delay) {
    of->Apply();
    hidden = delay ? 3 : 1;
  }
  void TakePicture() {  // without this window in it
    if (--hidden > 0) return;
    const std::string path = Files::DataFolder() + "/showcase.png";
    Display::SavePicture(path);
    LogInfo("The picture is in " + path);
  }
  Ref<Vehicle> vehicle;
  Ref<TrackShowcaseRaceIntro> intro;
  bool restart = false;
  int hidden = 0;  // frames without the window, until the picture is taken
};

}  // namespace

static const Demo showcase("showcase", "the look at the track before a race, again and again; showcase:Siberia_Snow elsewhere",
    [](const std::string& choice) {
      Timers::Instance();
      Ref<SceneObject> object = SceneObject::Create("tester");
      Ref<ScreenshotComposer> composer = object->Add<ScreenshotComposer>();
      composer->sceneLight = SceneObject::Create("Sun")->Add<Light>();
      Ref<TrackShowcaseTester> tester = object->Add<TrackShowcaseTester>();
      tester->composer = composer;
      if (!choice.empty()) tester->place = choice;
      return 2.f;
    });
