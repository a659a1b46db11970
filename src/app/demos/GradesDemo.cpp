// A car with the colour grading of several locations, side by side: ./play --demo grades
#include "app/demos/Demo.h"
#include "content/tracks/PieceTemplates.h"
#include "core/Timers.h"
#include "engine/core/Core.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/cars/decal.h"
#include "game/data/sheets/cars/paint.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tools/Fields.h"
#include "tools/Guides.h"
#include "tools/OrbitView.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;

namespace {

// A colour scheme sets global values, so the camera renders the car with one scheme after the other, one view per frame.
class ColorGradeTestManager : public DeveloperPanel {
 public:
  struct Environment {
    COLORGRADE_ENVIRONMENT scheme;
    Owned<RenderTexture> picture;
  };
  std::vector<Environment> environments;
  Ref<Camera> camera;
  Ref<Light> sun;
  std::string car = "skylineR34", paint = "paint_gloss_yellowbright", decal;
  OrbitView view;

  void SetCar() {
    const Row<DCar> row = Data_Cars::car().Item(car);
    if (!row) return LogError("There is no car " + car);
    if (vehicle) vehicle->object->Destroy();
    vehicle = VehicleBuilder::Build(
        *row->GetDefaultDescriptor(), {.Purpose = DPurpose::ePurpose::player, .Environment = DLevel::eEnvironment::LosAngeles});
    SetPaint();
  }
  void SetPaint() {
    vehicle->Visuals()
        ->SetPart(DPart::ePartType::Paint, Data_Cars::paint().Item(paint))
        .SetPart(DPart::ePartType::Decal, Data_Cars::decal().Item(decal));
    vehicle->Visuals()->ApplyVisuals();
  }
  void AtFirstFrame() override {
    SetCar();
    Look();
  }
  void EachFrame() override {
    if (view.Update()) Look();
  }
  void AfterFrame() override { Render(environments[next = (next + 1) % environments.size()]); }

  void Draw() override {
    const ImVec2 size = ImGui::GetIO().DisplaySize;
    const float share = 1 / float(environments.size());
    const bool upright = size.y >= size.x;
    for (size_t i = 0; i < environments.size(); ++i) {
      const ImVec2 from = upright ? ImVec2(0, size.y * share * float(i)) : ImVec2(size.x * share * float(i), 0);
      const ImVec2 to = upright ? ImVec2(size.x, from.y + size.y * share) : ImVec2(from.x + size.x * share, size.y);
      if (environments[i].picture)
        ImGui::GetBackgroundDrawList()->AddImage(
            static_cast<Texture*>(environments[i].picture.get()), from, to, ImVec2(0, 1), ImVec2(1, 0));
      ImGui::GetBackgroundDrawList()->AddText(ImVec2(from.x + 8, from.y + 8), Guides::white,
          std::string(EnumNames<COLORGRADE_ENVIRONMENT>::Of(environments[i].scheme)).c_str());
    }
    DrawFields();
  }

 private:
  void Look() { view.Place(*camera->object->Parent()->Transform(), *camera->object->Transform()); }

  void Render(Environment& place) {
    const int count = int(environments.size()), width = Screen::Width(), height = Screen::Height();
    const bool upright = height >= width;
    const int w = upright ? width : width / count, h = upright ? height / count : height;
    if (!place.picture || place.picture->Width() != w || place.picture->Height() != h)
      place.picture = RenderTexture::Create(w, h, 4);
    ColorGradeManager::Instance()->ApplyScheme(place.scheme, true);
    const Ref<ColorGradeScheme> scheme = ColorGradeManager::Instance()->LastAppliedScheme();
    if (!scheme) return;
    if (scheme->lightDirection) sun->object->Transform()->SetForward(scheme->lightDirection->Forward());
    ColorGradeManager::Instance()->ApplyCameraSettings(camera, scheme);
    camera->target = place.picture.get();
    camera->Render();
  }

  void DrawFields() {
    BeginTool("Colours");
    if (NameField("Car", car, IdsOf(Data_Cars::car()))) SetCar();
    bool changed = NameField("Paint", paint, IdsOf(Data_Cars::paint()));
    changed |= NameField("Decal", decal, IdsOf(Data_Cars::decal()));
    if (changed) SetPaint();
    TextField("Property", property, "_Gloss");
    changed = ImGui::DragFloat("Value", &value, .01f);
    if (ImGui::ColorEdit3("Colour", &colour.r))
      for (auto& part : Materials()) part->SetColour(property, colour);
    if (changed)
      for (auto& part : Materials()) part->SetFloat(property, value);
    ImGui::Checkbox("Where it is", &masks);
    ImGui::SameLine();
    ImGui::DragFloat("now", &mask, .01f);
    if (ImGui::Button("Set on all that is seen")) SetEverywhere();
    for (size_t i = 0; i < environments.size(); ++i) {
      ImGui::PushID(int(i));
      EnumField("View", environments[i].scheme);
      ImGui::PopID();
    }
    ImGui::End();
  }
  std::vector<Ref<Material>> Materials() const {  // materials of this car only
    std::vector<Ref<Material>> own;
    if (!property.empty())
      for (auto& renderer : vehicle->object->All<MeshRenderer>(Reach::Below))
        if (renderer->SharedMaterial()) own.push_back(renderer->OwnMaterial());
    return own;
  }

  void SetEverywhere() const {
    ColorGradeManager& colours = *ColorGradeManager::Instance();
    colours.enviroMaterials.clear();
    for (auto& renderer : SceneObject::AllInScenes<MeshRenderer>())
      if (renderer->SharedMaterial()) colours.enviroMaterials.push_back(renderer->SharedMaterial());
    colours.BatchFloatOnMaterial(property, value, masks ? std::optional(mask) : std::nullopt);
  }

  Ref<Vehicle> vehicle;
  std::string property;
  float value = 0, mask = 0;
  // if on, SetEverywhere only changes materials whose value is `mask` now
  bool masks = false;
  Colour colour;
  size_t next = 0;
};

}  // namespace

static const Demo grades(
    "grades", "one car in the colours of several places; grades:gtx chooses the car", [](const std::string& choice) {
      Timers::Instance();
      Ref<SceneObject> road = Resources::Load<SceneObject>("Development/Trackpieces/" + content::PrerollOf(content::Area::River));
      for (const Vector3& place : {-road->Child("exit")->Transform()->LocalPosition(), Vector3Zero})
        road->Copy()->Transform()->SetPosition(place);
      Ref<SceneObject> pivot = SceneObject::Create("pivot");
      pivot->Transform()->SetPosition({0, .6f, 0});
      Ref<ColorGradeTestManager> tester = SceneObject::Create("tester")->Add<ColorGradeTestManager>();
      tester->camera = SceneObject::Create("camera", pivot)->Add<Camera>();
      tester->camera->object->tag = "MainCamera";
      tester->camera->fieldOfView = 50;
      tester->camera->SetEnabled(false);
      tester->sun = SceneObject::Create("sun")->Add<Light>();
      tester->view.angles = {10, 150, 0};
      using enum COLORGRADE_ENVIRONMENT;
      for (const COLORGRADE_ENVIRONMENT scheme : {cgScheme_LA, cgScheme_siberia, cgScheme_cuba, cgScheme_tokyo})
        tester->environments.push_back({scheme, nullptr});
      if (!choice.empty()) tester->car = choice;
      return .5f;
    });
