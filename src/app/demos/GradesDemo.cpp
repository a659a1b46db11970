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
#include "tools/DebugDraw.h"
#include "tools/Fields.h"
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
  std::string car = "skylineR34";
  std::string paint = "paint_gloss_yellowbright";
  std::string decal;
  OrbitView view;

  void SetCar() {
    const Row<DCar> row = Data_Cars::car().Item(car);
    if (!row) return LogError("Unknown car: " + car);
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
    UpdateCamera();
  }
  void EachFrame() override {
    if (view.Update()) UpdateCamera();
  }
  void AfterFrame() override {
    lastRendered = (lastRendered + 1) % environments.size();
    Render(environments[lastRendered]);
  }

  void Draw() override {
    const ImVec2 size = ImGui::GetIO().DisplaySize;
    const float fraction = 1 / float(environments.size());
    const bool isPortrait = size.y >= size.x;
    for (size_t i = 0; i < environments.size(); ++i) {
      const ImVec2 topLeft = isPortrait ? ImVec2(0, size.y * fraction * float(i)) : ImVec2(size.x * fraction * float(i), 0);
      const ImVec2 bottomRight =
          isPortrait ? ImVec2(size.x, topLeft.y + size.y * fraction) : ImVec2(topLeft.x + size.x * fraction, size.y);
      if (environments[i].picture)
        ImGui::GetBackgroundDrawList()->AddImage(
            // Textures begin at the bottom, windows at the top, so the picture is flipped.
            static_cast<Texture*>(environments[i].picture.get()), topLeft, bottomRight, ImVec2(0, 1), ImVec2(1, 0));
      ImGui::GetBackgroundDrawList()->AddText(ImVec2(topLeft.x + 8, topLeft.y + 8), DebugDraw::white,
          std::string(EnumNames<COLORGRADE_ENVIRONMENT>::Of(environments[i].scheme)).c_str());
    }
    DrawFields();
  }

 private:
  void UpdateCamera() { view.ApplyTo(*camera->object->Parent()->Transform(), *camera->object->Transform()); }

  void Render(Environment& environment) {
    const int count = int(environments.size()), width = Screen::Width(), height = Screen::Height();
    const bool isPortrait = height >= width;
    const int viewWidth = isPortrait ? width : width / count, viewHeight = isPortrait ? height / count : height;
    if (!environment.picture || environment.picture->Width() != viewWidth || environment.picture->Height() != viewHeight)
      environment.picture = RenderTexture::Create(viewWidth, viewHeight, {.samples = 4});
    ColorGradeManager::Instance()->ApplyScheme(environment.scheme, {.forceUpdate = true});
    const Ref<ColorGradeScheme> scheme = ColorGradeManager::Instance()->LastAppliedScheme();
    if (!scheme) return;
    if (scheme->lightDirection) sun->object->Transform()->SetForward(scheme->lightDirection->Forward());
    ColorGradeManager::Instance()->ApplyCameraSettings(camera, scheme);
    camera->target = environment.picture.get();
    camera->Render();
  }

  void DrawFields() {
    BeginToolWindow("Colours");
    if (NameField("Car", car, IdsOf(Data_Cars::car()))) SetCar();
    bool changed = NameField("Paint", paint, IdsOf(Data_Cars::paint()));
    changed |= NameField("Decal", decal, IdsOf(Data_Cars::decal()));
    if (changed) SetPaint();
    TextField("Property", property, "_Gloss");
    changed = ImGui::DragFloat("Value", &value, .01f);
    if (ImGui::ColorEdit3("Colour", &color.r))
      for (auto& part : Materials()) part->SetColor(property, color);
    if (changed)
      for (auto& part : Materials()) part->SetFloat(property, value);
    ImGui::Checkbox("Only where the value is", &hasValueFilter);
    ImGui::SameLine();
    ImGui::DragFloat("now", &valueFilter, .01f);
    if (ImGui::Button("Apply to all objects")) SetEverywhere();
    for (size_t i = 0; i < environments.size(); ++i) {
      ImGui::PushID(int(i));
      EnumField("View", environments[i].scheme);
      ImGui::PopID();
    }
    ImGui::End();
  }
  std::vector<Ref<Material>> Materials() const {  // materials of this car only
    std::vector<Ref<Material>> materials;
    if (!property.empty())
      for (auto& renderer : vehicle->object->All<MeshRenderer>(Scope::Descendants))
        if (renderer->SharedMaterial()) materials.push_back(renderer->OwnMaterial());
    return materials;
  }

  void SetEverywhere() const {
    ColorGradeManager& colors = *ColorGradeManager::Instance();
    colors.enviroMaterials.clear();
    for (auto& renderer : SceneObject::AllInScenes<MeshRenderer>())
      if (renderer->SharedMaterial()) colors.enviroMaterials.push_back(renderer->SharedMaterial());
    colors.BatchFloatOnMaterial(property, value, hasValueFilter ? std::optional(valueFilter) : std::nullopt);
  }

  Ref<Vehicle> vehicle;
  std::string property;
  float value = 0;
  float valueFilter = 0;
  // if on, SetEverywhere only changes materials whose value is `valueFilter` now
  bool hasValueFilter = false;
  Color color;
  size_t lastRendered = 0;
};

}  // namespace

static const Demo grades(
    "grades", "one car with the colour grading of several places; grades:gtx chooses the car", [](const std::string& choice) {
      Timers::Instance();
      Ref<SceneObject> road = Resources::Load<SceneObject>("Development/Trackpieces/" + content::PrerollOf(content::Area::River));
      for (const Vector3& position : {-road->Child("exit")->Transform()->LocalPosition(), Vector3Zero})
        road->Copy()->Transform()->SetPosition(position);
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
