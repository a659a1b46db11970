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

namespace {
struct Hall {
  float floor = 0;                         // height, m
  float ceiling = StageOptions{}.ceiling;  // m above the floor
  float lampStrength = 1;
};
}  // namespace

// Sets the light and the sky of a dark hall with rows of lamps.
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

// Lights a stage. If several stages are open, the last one decides light and sky. Once all are closed, the colour scheme of the
// race or menu applies again. The component also owns the stage's materials, since templates can't store them.
class StageLight : public Component {
 public:
  bool isDark = false;  // see StageOptions
  float ceiling = 0;    // m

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
    OpenStages().push_back(this);
    ApplyLight();
  }

  void EachFrame() override {  // follows stages that are moved after they were lit
    sky->SetFloat("_HallFloor", FloorHeight());
    sky->SetFloat("_HallHeight", ceiling);
    floor->SetVector("_Middle", Vector4(object->Child("Floor")->Transform()->Position(), 0));
  }

  void AtDisable() override {
    std::erase(OpenStages(), this);
    if (!OpenStages().empty()) {
      OpenStages().back()->ApplyLight();
      return;
    }
    const Ref<ColorGradeManager> colors = ColorGradeManager::InstanceOrDefault();
    if (colors && colors->LastAppliedScheme()) colors->ApplyScheme(colors->CurrentEnvironment(), {.forceUpdate = true});
  }

 private:
  static std::vector<StageLight*>& OpenStages() {
    static Static<std::vector<StageLight*>> open;
    return open;
  }

  bool IsOnTop() const { return !OpenStages().empty() && OpenStages().back() == this; }
  void OnSchemeChanged(Ref<ColorGradeScheme>) {
    if (IsOnTop()) ApplyLight();
  }

  void ApplyLight() {
    LightHall(
        *object->Child("Lamp")->Get<Light>(), *sky, {.floor = FloorHeight(), .ceiling = ceiling, .lampStrength = isDark ? .4f : 1});
  }
  float FloorHeight() const { return object->Child("Floor")->Transform()->Position().y; }

  Owned<Material> sky, floor;
};
REGISTER(StageLight);

// Lights everything that is drawn while cars are photographed, like a hall.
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

Ref<Camera> AddStage(Ref<SceneObject> root, const StageOptions& options) {
  const Ref<Camera> camera = SceneObject::Create("Camera", root)->Add<Camera>();
  camera->object->Add<Skybox>();
  SceneObject::Create("Lamp", root)->Add<Light>();
  const Ref<MeshRenderer> floor = SceneObject::Create("Floor", root)->Add<MeshRenderer>();
  floor->mesh = SquareMesh();
  floor->castsShadow = false;
  floor->object->Transform()->SetLocalEulerAngles({90, 0, 0});
  floor->object->Transform()->SetLocalScale(Vector3(900));
  const Ref<StageLight> light = root->Add<StageLight>();
  light->isDark = options.isDark;
  light->ceiling = options.ceiling;
  return camera;
}

Ref<MeshRenderer> AddShine(Ref<SceneObject> parent, Vector3 base, Vector2 size, float yawDegrees) {
  static Static<Owned<Material>> light;
  if (!light) light = Material::Create("Shine");
  const Ref<MeshRenderer> shine = SceneObject::Create("Shine", parent)->Add<MeshRenderer>();
  shine->mesh = SquareMesh();
  shine->castsShadow = false;
  shine->SetSharedMaterial(light.get());
  shine->object->Transform()->SetLocalPosition(base + Vector3Up * (size.y / 2));
  shine->object->Transform()->SetLocalEulerAngles({0, yawDegrees, 0});
  shine->object->Transform()->SetLocalScale({size.x, size.y, 1});
  shine->object->SetActive(false);
  return shine;
}

}  // namespace content
