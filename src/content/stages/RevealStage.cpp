// The stages on which new cars are revealed: a polished floor in the dark, and one strong light.
#include "content/stages/Stage.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shapes.h"
#include "engine/storage/ResourceMaker.h"
#include "ui/garage/CarRevealManager.h"
#include "ui/unreleased/CarChallengeReveal.h"

using namespace engine;

namespace content {
namespace {

// Adds rays of light behind the car, which face the final position of the camera. CarRevealManager switches them on.
void AddBackLight(const Ref<SceneObject>& stage) { AddShine(stage, {-1.9f, 0, -3}, {9, 4.2f}, /*yawDegrees=*/213); }

const ResourceMaker revealStage("GarageEnviros/CarRevealEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("CarReveal");
  const Ref<SceneObject> stage = root.get();
  const Ref<Camera> camera = AddStage(stage);
  camera->depth = 1;  // drawn over the menus' camera
  AddBackLight(stage);
  stage->Add<UI::Garage::CarRevealManager>();
  return root;
});

// Not used by the game yet: the stage for a car that was won in a series of races, with a board that shows the character who lent
// the car.
const ResourceMaker challengeStage("GarageEnviros/CarChallengeAcquiredEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("CarChallengeAcquired");
  const Ref<SceneObject> stage = root.get();
  const Ref<SceneObject> board = SceneObject::Create("Influencer", stage);
  AddStage(stage)->depth = 1;
  const Ref<MeshRenderer> renderer = board->Add<MeshRenderer>();
  renderer->mesh = SquareMesh();
  renderer->castsShadow = false;
  board->Transform()->SetLocalPosition({-1.9f, 1.3f, -.7f});
  board->Transform()->SetLocalEulerAngles({0, 214, 0});  // faces the final position of the camera
  board->Transform()->SetLocalScale({1.56f, 1.95f, 1});
  AddBackLight(stage);
  stage->Add<UI::Garage::CarChallengeAcquiredManager>();
  return root;
});

}  // namespace
}  // namespace content
