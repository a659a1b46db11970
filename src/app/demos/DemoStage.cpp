/*
 * Builds the surroundings in which a demo shows its objects. Constructing a DemoStage raises the
 * global quality settings, creates the floor and the camera, and lastly applies one colour scheme
 * to both the sun and the sky. The materials made here, including those of MakeBox, are owned by
 * one shared list that only grows.
 */
#include "app/demos/DemoStage.h"
#include "engine/core/Core.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Quality.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shapes.h"

using namespace engine;

static Static<std::vector<Owned<Material>>> materials;  // kept until the program ends, since renderers don't own their materials
static Material* MakeMaterial(std::string_view shader) {
  materials.push_back(Material::Create(shader));
  return materials.back().get();
}
// Each call makes a new material, so recolouring one object leaves the others as they are.
static Material* MakeSolidMaterial(Color color) {
  Material* material = MakeMaterial("Surface");
  material->SetColor("_Color", color);
  return material;
}

void UseHighestQuality() {
  Quality().level = 5;
  Quality().samples = 4;
}

static Ref<SceneObject> MakeFloor(DemoStage::Floor kind) {
  const Ref<SceneObject> floor = SceneObject::Create("floor");
  floor->Transform()->SetEulerAngles({90, 0, 0});   // lays the square flat, which is upright by default
  floor->Transform()->SetLocalScale(Vector3(900));  // m, so that it reaches the horizon

  const Ref<MeshRenderer> renderer = floor->Add<MeshRenderer>();
  const bool isPolished = kind == DemoStage::Floor::Polished;
  // Only the plain floor gets its colour here, a bluish grey of 90, 94, 102.
  renderer->SetSharedMaterial(isPolished ? MakeMaterial("Polished Floor") : MakeSolidMaterial(Color::Hex(0x5A5E66)));
  renderer->mesh = SquareMesh();
  renderer->castsShadow = false;
  return floor;
}

DemoStage::DemoStage(content::Hour hour, Floor kind) {
  UseHighestQuality();
  floor = MakeFloor(kind);

  camera = SceneObject::Create("camera")->Add<Camera>();
  camera->object->tag = "MainCamera";
  Material* sky = MakeMaterial("Sky");
  camera->object->Add<Skybox>()->material = sky;

  // The hour varies the scheme, while the area is the same for every stage. SetScheme gets the
  // very material that the skybox holds, so its changes reach the visible sky.
  const content::Scheme scheme = content::SchemeOf(content::Area::River, hour);
  content::SetScheme(scheme, *SceneObject::Create("sun")->Add<Light>(), *sky);
}

Ref<SceneObject> MakeBox(const std::string& name, Vector3 position, Vector3 size, Color color) {
  const Ref<SceneObject> box = SceneObject::Create(name);
  box->Transform()->SetPosition(position);
  // The size is applied as a scale, so objects attached to the box would be stretched too.
  box->Transform()->SetLocalScale(size);
  const Ref<MeshRenderer> renderer = box->Add<MeshRenderer>();
  renderer->mesh = CubeMesh();
  renderer->SetSharedMaterial(MakeSolidMaterial(color));
  return box;
}
