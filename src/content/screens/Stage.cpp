/*
 * Builds the stage that the halls share and lights it. AddStage puts a camera with a sky, a lamp
 * and a wide floor under the root, then adds StageLight to it. Once the stage stands in a scene,
 * StageLight makes the materials, finds those three children by name and applies the showroom's
 * scheme, dimmed if isDark.
 */
#include "content/screens/Stage.h"
#include "content/tracks/Scheme.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shapes.h"

using namespace engine;

namespace content {

// Holds the materials, which templates can't.
class StageLight : public Component {
 public:
  bool isDark = false;
  // Declared so that copies of the template keep the value.
  void Declare(Declaration& d) override { Component::Declare(d); FIELD(isDark); }
  void AtCreation() override {
    sky = Material::Create("Sky"), floor = Material::Create("Polished Floor");
    object->Child("Camera")->Get<Skybox>()->material = sky.get();
    object->Child("Floor")->Get<MeshRenderer>()->SetSharedMaterial(floor.get());
    Scheme scheme = SchemeOf(Area::River, Hour::Showroom);
    if (isDark) {
      scheme.skyHigh = {.002f, .003f, .006f}, scheme.skyLow = {.012f, .016f, .026f}, scheme.sunHaze = Vector3(0);
      scheme.ambientUp *= .35f, scheme.ambientDown *= .35f, scheme.sunColour *= .55f;
    }
    SetScheme(scheme, *object->Child("Lamp")->Get<Light>(), *sky);
  }
 private:
  Owned<Material> sky, floor;
};
REGISTER(StageLight);

Ref<Camera> AddStage(Ref<SceneObject> root, bool isDark) {
  const Ref<Camera> camera = SceneObject::Create("Camera", root)->Add<Camera>();
  camera->object->Add<Skybox>();
  SceneObject::Create("Lamp", root)->Add<Light>();
  const Ref<MeshRenderer> floor = SceneObject::Create("Floor", root)->Add<MeshRenderer>();
  floor->mesh = SquareMesh(), floor->castsShadow = false;
  floor->object->Transform()->SetLocalEulerAngles({90, 0, 0});
  floor->object->Transform()->SetLocalScale(Vector3(900));
  // Comes after the children, which AtCreation looks up. isDark is set after Add, so it must be in
  // place before AtCreation reads it.
  root->Add<StageLight>()->isDark = isDark;
  return camera;
}

}  // namespace content
