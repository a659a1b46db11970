// A car with the colour grading of several locations, side by side: ./play --demo grades
#include "app/demos/Demo.h"
#include "content/tracks/PieceModel.h"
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
// The views are side by side, or one below the other on an upright screen.
class ColorGradeTestManager : public DeveloperPanel {
 public:
  struct View {
    COLORGRADE_ENVIRONMENT scheme;
    Owned<RenderTexture> picture;
  };
  std::vector<View> views;
  Ref<Camera> camera;
  Ref<Light> sun;
  std::string car = "skylineR34";
  std::string paint = "paint_gloss_yellowbright";
  std::string decal;
  OrbitView orbit;  // the camera's direction in all views

  void SetCar() {
    const Row<DCar> row = Data_Cars::car().Item(car);
    if (!row) return LogError("Unknown car: " + car);
    if (vehicle) vehicle->object->Destroy();
    // Environment decides what paint and windows reflect: here the same place in all views.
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
    if (orbit.Update()) UpdateCamera();
  }
  void AfterFrame() override {
    lastRendered = (lastRendered + 1) % views.size();
    Render(views[lastRendered]);
  }

  void Draw() override {
    const ImVec2 screen = ImGui::GetIO().DisplaySize;
    const Vector2 viewSize = ViewSize({screen.x, screen.y});
    ImVec2 topLeft(0, 0);
    for (const View& view : views) {
      const ImVec2 bottomRight(topLeft.x + viewSize.x, topLeft.y + viewSize.y);
      if (view.picture) DrawPicture(*view.picture, topLeft, bottomRight);
      ImGui::GetBackgroundDrawList()->AddText(ImVec2(topLeft.x + 8, topLeft.y + 8), DebugDraw::white,
          std::string(EnumNames<COLORGRADE_ENVIRONMENT>::Of(view.scheme)).c_str());
      if (IsPortrait({screen.x, screen.y})) topLeft.y += viewSize.y;
      else topLeft.x += viewSize.x;
    }
    DrawFields();
  }

 private:
  void UpdateCamera() { orbit.ApplyTo(*camera->object->Parent()->Transform(), *camera->object->Transform()); }

  static bool IsPortrait(Vector2 screenSize) { return screenSize.y >= screenSize.x; }
  Vector2 ViewSize(Vector2 screenSize) const {
    const float count = float(views.size());
    return IsPortrait(screenSize) ? Vector2(screenSize.x, screenSize.y / count) : Vector2(screenSize.x / count, screenSize.y);
  }

  void Render(View& view) {
    const Vector2 viewSize = ViewSize({Screen::Width(), Screen::Height()});
    const int width = int(viewSize.x), height = int(viewSize.y);
    if (!view.picture || view.picture->Width() != width || view.picture->Height() != height)
      view.picture = RenderTexture::Create(width, height, {.samples = 4});
    ColorGradeManager::Instance()->ApplyScheme(view.scheme, {.forceUpdate = true});
    const Ref<ColorGradeScheme> scheme = ColorGradeManager::Instance()->LastAppliedScheme();
    if (!scheme) return;
    if (scheme->lightDirection) sun->object->Transform()->SetForward(scheme->lightDirection->Forward());
    ColorGradeManager::Instance()->ApplyCameraSettings(camera, scheme);
    camera->target = view.picture.get();
    camera->Render();
  }

  void DrawFields() {
    BeginToolWindow("Colours");
    if (NameField("Car", car, IdsOf(Data_Cars::car()))) SetCar();
    bool changed = NameField("Paint", paint, IdsOf(Data_Cars::paint()));
    changed |= NameField("Decal", decal, IdsOf(Data_Cars::decal()));
    if (changed) SetPaint();
    DrawPropertyFields();
    for (size_t i = 0; i < views.size(); ++i) {
      ImGui::PushID(int(i));
      EnumField("View", views[i].scheme);
      ImGui::PopID();
    }
    ImGui::End();
  }

  // Sets any property of the car's materials, by its name in the shaders. The button also sets the value in all other objects of
  // the scene or, with the check box, only in those that now have the number beside it.
  void DrawPropertyFields() {
    TextField("Property", property, "_Gloss");
    if (ImGui::DragFloat("Value", &value, .01f))
      for (auto& material : CarMaterials()) material->SetFloat(property, value);
    if (ImGui::ColorEdit3("Colour", &color.r))
      for (auto& material : CarMaterials()) material->SetColor(property, color);
    if (ImGui::Button("Set the value in all objects")) SetEverywhere();
    ImGui::Checkbox("Only where the value is now", &hasValueFilter);
    ImGui::SameLine();
    ImGui::DragFloat("##filter", &valueFilter, .01f);
  }
  std::vector<Ref<Material>> CarMaterials() const {
    std::vector<Ref<Material>> materials;
    if (!property.empty())
      for (auto& renderer : vehicle->object->All<MeshRenderer>(Scope::Descendants))
        if (renderer->SharedMaterial()) materials.push_back(renderer->OwnMaterial());
    return materials;
  }

  // ColorGradeManager can change a property of the materials in its list, so the list is filled with all materials of the scene.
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
  bool hasValueFilter = false;  // SetEverywhere only changes materials whose value is valueFilter
  float valueFilter = 0;
  Color color;
  size_t lastRendered = 0;
};

}  // namespace

static const Demo grades(
    "grades", "one car with the colour grading of several places; grades:gtx chooses the car", [](const std::string& choice) {
      // One piece of road before the car and one behind it, without barriers or other objects of a race.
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
      tester->orbit.angles = {10, 150, 0};
      using enum COLORGRADE_ENVIRONMENT;
      for (const COLORGRADE_ENVIRONMENT scheme : {cgScheme_LA, cgScheme_siberia, cgScheme_cuba, cgScheme_tokyo})
        tester->views.push_back({scheme, nullptr});
      if (!choice.empty()) tester->car = choice;
      return PictureAfter{.5f};
    });
