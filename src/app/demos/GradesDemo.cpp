// A car with the colour grading of several locations, side by side: ./play --demo grades
#include "app/demos/Demo.h"
#include "content/tracks/PieceNames.h"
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

// Fields that change any property of a car's materials, by its name in the shaders.
class PropertyFields {
 public:
  void Draw(Vehicle& car) {
    TextField("Property", property, "_Gloss");
    if (ImGui::DragFloat("Value", &value, .01f))
      for (auto& material : MaterialsOf(car)) material->SetFloat(property, value);
    if (ImGui::ColorEdit3("Colour", &color.r))
      for (auto& material : MaterialsOf(car)) material->SetColor(property, color);
    if (ImGui::Button("Set the value in all objects")) SetEverywhere();
    ImGui::Checkbox("Only where the value is now", &hasFilter);
    ImGui::SameLine();
    ImGui::DragFloat("##filter", &filter, .01f);
  }

 private:
  std::vector<Ref<Material>> MaterialsOf(Vehicle& car) const {
    std::vector<Ref<Material>> materials;
    if (property.empty()) return materials;
    for (auto& renderer : car.object->All<MeshRenderer>(Scope::Descendants))
      if (renderer->SharedMaterial()) materials.push_back(renderer->OwnMaterial());
    return materials;
  }

  // ColorGradeManager can change a property of the materials in its list, so the list is filled with all materials of the scene.
  void SetEverywhere() const {
    ColorGradeManager& colors = *ColorGradeManager::Instance();
    colors.enviroMaterials.clear();
    for (auto& renderer : SceneObject::AllInScenes<MeshRenderer>())
      if (renderer->SharedMaterial()) colors.enviroMaterials.push_back(renderer->SharedMaterial());
    colors.BatchFloatOnMaterial(property, value, hasFilter ? std::optional(filter) : std::nullopt);
  }

  std::string property;
  float value = 0;
  Color color;
  bool hasFilter = false;  // SetEverywhere only changes materials whose value is `filter`
  float filter = 0;
};

// Shows the same car with several colour schemes: the views are side by side, or one below the other on an upright screen. A scheme
// sets global values, so each frame only renders one view.
class ColorGradeTestManager : public DeveloperPanel {
 public:
  struct View {
    COLORGRADE_ENVIRONMENT scheme;
    Owned<RenderTexture> picture;  // null until it is first rendered
  };
  std::vector<View> views;
  Ref<Camera> camera;  // child of the pivot about which it turns
  Ref<Light> sun;

  void SetCar(const std::string& id) {
    car = id;
    if (vehicle) vehicle->object->Destroy();
    // Environment decides what paint and windows reflect: here the same place in all views.
    vehicle = VehicleBuilder::Build(*Data_Cars::car().Item(car)->GetDefaultDescriptor(),
        {.Purpose = DPurpose::ePurpose::player, .Environment = DLevel::eEnvironment::LosAngeles});
    SetPaint();
  }
  void AtFirstFrame() override {
    orbit.angles = {10, 150, 0};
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
    DrawViews();
    BeginToolWindow("Colours");
    if (NameField("Car", car, IdsOf(Data_Cars::car()))) SetCar(car);
    bool isPaintChanged = NameField("Paint", paint, IdsOf(Data_Cars::paint()));
    isPaintChanged |= NameField("Decal", decal, IdsOf(Data_Cars::decal()));
    if (isPaintChanged) SetPaint();
    propertyFields.Draw(*vehicle);
    for (View& view : views) {
      ImGui::PushID(&view);
      EnumField("View", view.scheme);
      ImGui::PopID();
    }
    ImGui::End();
  }

 private:
  void SetPaint() {
    vehicle->Visuals()
        ->SetPart(DPart::ePartType::Paint, Data_Cars::paint().Item(paint))
        .SetPart(DPart::ePartType::Decal, Data_Cars::decal().Item(decal));
    vehicle->Visuals()->ApplyVisuals();
  }

  // ---- the views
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
  void DrawViews() const {
    const Vector2 screenSize(ImGui::GetIO().DisplaySize.x, ImGui::GetIO().DisplaySize.y);
    const Vector2 viewSize = ViewSize(screenSize);
    const Vector2 step = IsPortrait(screenSize) ? Vector2(0, viewSize.y) : Vector2(viewSize.x, 0);
    Vector2 topLeft(0, 0);
    for (const View& view : views) {
      const Vector2 bottomRight = topLeft + viewSize;
      if (view.picture) DrawPicture(*view.picture, {topLeft.x, topLeft.y}, {bottomRight.x, bottomRight.y});
      const std::string name(EnumNames<COLORGRADE_ENVIRONMENT>::Of(view.scheme));
      ImGui::GetBackgroundDrawList()->AddText({topLeft.x + 8, topLeft.y + 8}, DebugDraw::white, name.c_str());
      topLeft += step;
    }
  }

  // ---- the car
  Ref<Vehicle> vehicle;
  std::string car;                                 // id
  std::string paint = "paint_gloss_yellowbright";  // id
  std::string decal;                               // id; "": none
  PropertyFields propertyFields;

  // ---- the picture
  OrbitView orbit;  // the camera's direction in all views
  size_t lastRendered = 0;
};

// Adds a piece of road before the car and one beyond it, without barriers or other objects of a race.
void AddRoad() {
  const Ref<SceneObject> road = Resources::Load<SceneObject>("Development/Trackpieces/" + content::PrerollOf(content::Area::River));
  const Vector3 length = road->Child("exit")->Transform()->LocalPosition();
  for (const Vector3& position : {-length, Vector3Zero}) road->Copy()->Transform()->SetPosition(position);
}

Ref<Camera> AddCamera() {
  const Ref<SceneObject> pivot = SceneObject::Create("pivot");
  pivot->Transform()->SetPosition({0, .6f, 0});  // the middle of the car
  const Ref<Camera> camera = SceneObject::Create("camera", pivot)->Add<Camera>();
  camera->object->tag = "MainCamera";
  camera->fieldOfView = 50;
  camera->SetEnabled(false);  // disables automatic rendering: Render draws one view per frame
  return camera;
}

PictureAfter Begin(const std::string& choice) {
  const std::string car = choice.empty() ? "skylineR34" : choice;
  if (!Data_Cars::car().Item(car)) throw std::invalid_argument("unknown car: " + car);
  AddRoad();
  const Ref<ColorGradeTestManager> tester = SceneObject::Create("tester")->Add<ColorGradeTestManager>();
  tester->camera = AddCamera();
  tester->sun = SceneObject::Create("sun")->Add<Light>();
  using enum COLORGRADE_ENVIRONMENT;
  for (const COLORGRADE_ENVIRONMENT scheme : {cgScheme_LA, cgScheme_siberia, cgScheme_cuba, cgScheme_tokyo})
    tester->views.push_back({scheme, nullptr});
  tester->SetCar(car);
  return PictureAfter{.5f};
}

const Demo demo("grades", "one car with the colour grading of several places; grades:gtx chooses the car", &Begin);

}  // namespace
