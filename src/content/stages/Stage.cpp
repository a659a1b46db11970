#include "content/stages/Stage.h"
#include "content/tracks/Scheme.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shapes.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/effects/ColorGradeManager.h"

using namespace engine;

namespace content {

// ---- the light of a dark hall with rows of lamps

namespace {
struct Hall {
  float floor = 0;                         // height, m
  float ceiling = StageOptions{}.ceiling;  // m above the floor
  float lampStrength = 1;
};
}  // namespace

// Lights the scene with one lamp, and paints the hall as its sky.
static void LightHall(Light& lamp, ShaderValues& sky, const Hall& hall) {
  const float strength = hall.lampStrength;
  Scheme scheme = SchemeOf(Area::River, Hour::Showroom);  // the river: one of the areas that don't adjust this scheme
  scheme.skyHigh = Vector3(.005f, .008f, .014f) * strength;
  scheme.skyLow = Vector3(.034f, .047f, .074f) * strength;
  scheme.sunHaze = Vector3(.10f, .06f, .03f) * strength;
  scheme.ambientUp = Vector3(.34f, .38f, .46f) * strength;
  scheme.ambientDown = Vector3(.07f, .065f, .07f) * strength;
  scheme.sunDirection = Normalized(Vector3(.55f, .95f, -.62f));
  scheme.sunColor = Vector3(1.3f, 1.16f, 1.0f) * strength;
  SetScheme(scheme, lamp, sky);
  sky.SetFloat("_HallFloor", hall.floor);
  sky.SetFloat("_HallHeight", hall.ceiling);
}

// Lights everything that is drawn while cars are photographed; see VehicleThumbnails.cpp.
class PhotoLight : public Component {
  void AtCreation() override { LightHall(*object->Get<Light>(), ShaderGlobals(), {}); }
};
REGISTER(PhotoLight);
static const ResourceMaker photoLight("GarageEnviros/PhotoLight", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("PhotoLight");
  root->Add<Light>();
  root->Add<PhotoLight>();
  return root;
});

// ---- stages

// Lights a stage, and owns its materials, since templates can't store them. The light applies to the whole scene, so only one of
// the active stages can set it: the last one that became active.
class StageLight : public Component {
 public:
  bool isDark = false;  // see StageOptions
  float ceiling = 0;    // m above the floor

  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(isDark);
    FIELD(ceiling);
  }

  void AtCreation() override {
    sky = Material::Create("Sky");
    floor = Material::Create("Polished Floor");
    object->Get<Skybox>(Scope::Descendants, Inactive::Include)->material = sky.get();
    object->Child("Floor")->Get<MeshRenderer>()->SetSharedMaterial(floor.get());
    ColorGradeManager::ActiveSchemeChanged.Add<&StageLight::OnSchemeChanged>(this);
  }

  void AtEnable() override {
    ActiveStages().push_back(this);
    ApplyLight();
  }

  void AtDisable() override {
    std::erase(ActiveStages(), this);
    if (ActiveStages().empty()) RestoreSceneLight();
    else ActiveStages().back()->ApplyLight();
  }

  void EachFrame() override {  // the stage can be moved while it is active
    sky->SetFloat("_HallFloor", FloorPosition().y);
    sky->SetFloat("_HallHeight", ceiling);
    floor->SetVector("_Middle", Vector4(FloorPosition(), 0));
  }

 private:
  static std::vector<StageLight*>& ActiveStages() {
    static Static<std::vector<StageLight*>> stages;
    return stages;
  }

  void ApplyLight() {
    constexpr float darkStrength = .4f;
    Light& lamp = *object->Child("Lamp")->Get<Light>();
    LightHall(lamp, *sky, {.floor = FloorPosition().y, .ceiling = ceiling, .lampStrength = isDark ? darkStrength : 1});
  }

  // Applies the colour scheme of the race or menu that is visible once all stages have gone.
  static void RestoreSceneLight() {
    const Ref<ColorGradeManager> colors = ColorGradeManager::InstanceOrDefault();
    if (colors && colors->LastAppliedScheme()) colors->ApplyScheme(colors->CurrentEnvironment(), {.forceUpdate = true});
  }

  // The race or menu behind the stages has just set its own light. Restores the light of the stage.
  void OnSchemeChanged(Ref<ColorGradeScheme>) {
    const bool setsLight = !ActiveStages().empty() && ActiveStages().back() == this;
    if (setsLight) ApplyLight();
  }

  Vector3 FloorPosition() const { return object->Child("Floor")->Transform()->Position(); }

  Owned<Material> sky, floor;
};
REGISTER(StageLight);

Ref<MeshRenderer> AddSquare(Ref<SceneObject> parent, const char* name) {
  const Ref<MeshRenderer> square = SceneObject::Create(name, parent)->Add<MeshRenderer>();
  square->mesh = SquareMesh();
  square->castsShadow = false;
  return square;
}

Ref<Camera> AddStage(Ref<SceneObject> root, const StageOptions& options) {
  constexpr float floorSize = 900;  // m
  const Ref<Camera> camera = SceneObject::Create("Camera", root)->Add<Camera>();
  camera->object->Add<Skybox>();
  SceneObject::Create("Lamp", root)->Add<Light>();
  const Ref<Transform> floor = AddSquare(root, "Floor")->object->Transform();
  floor->SetLocalEulerAngles({90, 0, 0});  // facing up
  floor->SetLocalScale(Vector3(floorSize));
  const Ref<StageLight> light = root->Add<StageLight>();
  light->isDark = options.isDark;
  light->ceiling = options.ceiling;
  return camera;
}

Ref<MeshRenderer> AddShine(Ref<SceneObject> parent, Vector3 base, Vector2 size, float yawDegrees) {
  static Static<Owned<Material>> rays;
  if (!rays) rays = Material::Create("Shine");
  const Ref<MeshRenderer> shine = AddSquare(parent, "Shine");
  shine->SetSharedMaterial(rays.get());
  shine->object->Transform()->SetLocalPosition(base + Vector3Up * (size.y / 2));
  shine->object->Transform()->SetLocalEulerAngles({0, yawDegrees, 0});
  shine->object->Transform()->SetLocalScale({size.x, size.y, 1});
  shine->object->SetActive(false);
  return shine;
}

}  // namespace content
