#include "app/demos/DemoStage.h"
#include "engine/core/Core.h"
#include "engine/interface/Template.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Quality.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shapes.h"
#include "game/data/DCopy.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

static Static<std::vector<Owned<Material>>> materials;  // kept until the program ends, since renderers don't own their materials
static Material* MakeMaterial(std::string_view shader) {
  materials.push_back(Material::Create(shader));
  return materials.back().get();
}

void UseHighestQuality() {
  Quality().level = 5;  // the highest
  Quality().samples = 4;
}

DemoStage::DemoStage(content::Hour hour, Floor kind) {
  UseHighestQuality();
  Material* sky = MakeMaterial("Sky");
  floor = SceneObject::Create("floor");
  Ref<MeshRenderer> floorRenderer = floor->Add<MeshRenderer>();
  Material* material = MakeMaterial(kind == Floor::Polished ? "Polished Floor" : "Surface");
  if (kind == Floor::Solid) material->SetColor("_Color", Color::Hex(0x5A5E66));
  floorRenderer->mesh = SquareMesh();
  floorRenderer->castsShadow = false;
  floorRenderer->SetSharedMaterial(material);
  floor->Transform()->SetEulerAngles({90, 0, 0});
  floor->Transform()->SetLocalScale(Vector3(900));  // m, so that it reaches the horizon
  camera = SceneObject::Create("camera")->Add<Camera>();
  camera->object->tag = "MainCamera";
  camera->object->Add<Skybox>()->material = sky;
  content::SetScheme(content::SchemeOf(content::Area::River, hour), *SceneObject::Create("sun")->Add<Light>(), *sky);
}

Ref<SceneObject> DemoStage::Box(const std::string& name, Vector3 position, Vector3 size, Color color) {
  Ref<SceneObject> box = SceneObject::Create(name);
  box->Transform()->SetPosition(position);
  box->Transform()->SetLocalScale(size);
  Ref<MeshRenderer> renderer = box->Add<MeshRenderer>();
  Material* material = MakeMaterial("Surface");
  material->SetColor("_Color", color);
  renderer->mesh = CubeMesh();
  renderer->SetSharedMaterial(material);
  return box;
}

Ref<SceneObject> MakeInterface() {
  Ref<UIScreenManager> screens = Templates::Make("ui/UI")->Get<UIScreenManager>();
  screens->SetEnabled(false);  // otherwise the game's first screen would open
  return screens->Canvas()->object;
}

Ref<SceneObject> MakeInterfaceWithBackdrop() {
  const Ref<SceneObject> backdrop = SceneObject::Create("Backdrop", MakeInterface());
  RectOf(*backdrop).Stretch();
  backdrop->Add<Image>()->SetSprite("backdrop/dusk");
  return backdrop;
}

bool SetLanguage(const std::string& name) {
  const auto language = EnumNames<DCopy::eLanguage>::Find(name);
  if (language) DCopy::SetLanguage(*language);
  return language.has_value();
}
