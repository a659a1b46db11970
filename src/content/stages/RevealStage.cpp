// The stages on which new cars are revealed: a polished floor in the dark, and one strong light.
#include "content/stages/Stage.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/storage/ResourceMaker.h"
#include "ui/garage/CarRevealManager.h"
#include "ui/unreleased/CarChallengeReveal.h"

using namespace engine;

namespace content {
namespace {

// The car stands at the origin and faces +z. In the last shot, the camera is in front of it, on its right side. Everything behind
// the car is turned towards that place.

// Adds the stage, and rays of light behind the car. CarRevealManager switches them on.
void AddRevealStage(const Ref<SceneObject>& root) {
  AddStage(root)->depth = 1;  // drawn over the menus' camera
  AddShine(root, /*base=*/{-1.9f, 0, -3}, /*size=*/{9, 4.2f}, /*yawDegrees=*/213);
}

const ResourceMaker revealStage("GarageEnviros/CarRevealEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("CarReveal");
  AddRevealStage(root.get());
  root->Add<UI::Garage::CarRevealManager>();
  return root;
});

// ---- not used by the game yet

// The stage for a car that was won in a series of races, with a board that shows the character who lent the car.
const ResourceMaker challengeStage("GarageEnviros/CarChallengeAcquiredEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("CarChallengeAcquired");
  AddRevealStage(root.get());
  const Ref<Transform> board = AddSquare(root.get(), "Influencer")->object->Transform();
  board->SetLocalPosition({-1.9f, 1.3f, -.7f});
  board->SetLocalEulerAngles({0, 214, 0});
  board->SetLocalScale({1.56f, 1.95f, 1});
  root->Add<UI::Garage::CarChallengeAcquiredManager>();
  return root;
});

}  // namespace
}  // namespace content
