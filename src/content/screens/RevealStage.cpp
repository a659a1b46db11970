// The stage for new cars: a polished floor in the dark, and one strong light.
#include "content/screens/Stage.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "engine/storage/Resources.h"
#include "ui/garage/CarRevealManager.h"

using namespace engine;

namespace content {
namespace {

const ResourceMaker stage("GarageEnviros/CarRevealEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("CarReveal");
  const Ref<SceneObject> all = root.get();
  const Ref<Camera> camera = AddStage(all);
  camera->depth = 1;                                   // over the menus' own
  all->Add<UI::Garage::CarRevealManager>();
  return root;
});

}  // namespace
}  // namespace content
