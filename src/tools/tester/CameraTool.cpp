#include <imgui/imgui.h>
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/effects/ShadowProjectionManager.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/UpdatableObjectManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tools/tester/RaceTool.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {
namespace {

// A camera that follows a target and looks at it.
class DebugCameraFollow : public engine::Component {
 public:
  Vector3 offset{0, 3, -9};  // m, in world axes
  float lerp = 8;            // 1/s; the higher, the more closely the camera follows

  void Set(Ref<engine::Transform> newTarget) { target = newTarget; }

  void AfterFrame() override {
    if (!target) return;
    object->Transform()->SetPosition(
        engine::Lerp(object->Transform()->Position(), target->Position() + offset, engine::Clamp01(lerp * Timers::GameDT())));
    object->Transform()->LookAt(target->Position());
  }

 private:
  Ref<engine::Transform> target;
};

// Watches any car of the race with a camera of its own. "Next car" keeps the chase camera, but moves it to the next car, while the
// computer drives the player's.
class CameraTool : public RaceTool {
 public:
  const char* Title() const override { return "Camera"; }
  void Reset() override { ReturnToChaseCamera(); }

  void Draw() override {
    if (ImGui::RadioButton("Chase camera", !followCamera)) ReturnToChaseCamera();
    if (!followCamera) {
      ImGui::SameLine();
      if (ImGui::SmallButton("Next car")) GameEngine::Instance()->SwitchPlayerView();
    }
    int i = 0;
    for (auto& car : GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc()) {
      if (!car) continue;
      ++i;
      const std::string name = std::to_string(i) + ". " + NameOf(*car);
      if (ImGui::RadioButton(name.c_str(), followCamera && watchedCar == car)) Watch(car);
    }
    if (!followCamera) return;
    ImGui::DragFloat3("Offset", &followCamera->offset.x, .1f);
    ImGui::SliderFloat("Closeness", &followCamera->lerp, .1f, 20);
  }

 private:
  static std::string NameOf(const DriftCar& car) {
    if (car.IsPlayer) return "Player";
    return car.ghost ? car.ghost->userName : car.object->name;
  }

  static Ref<engine::Camera> ChaseCamera() {  // null between races
    Ref<GameEngine> race;
    if (!GameEngine::TryGetInstance(race) || !race->Camera()) return nullptr;
    return race->Camera()->Camera();
  }

  // Only objects near the given one are updated and have shadows. null: objects near the player's car
  static void SetCoreObject(Ref<engine::SceneObject> object) {
    if (const auto updatableObjects = UpdatableObjectManager::InstanceOrDefault()) updatableObjects->SetCoreObject(object);
    if (const auto shadows = ShadowProjectionManager::InstanceOrDefault()) shadows->SetCoreObject(object);
  }

  void Watch(Ref<DriftCar> car) {
    watchedCar = car;
    SetCoreObject(car->object);
    const Ref<engine::Camera> chaseCamera = ChaseCamera();
    if (chaseCamera) chaseCamera->SetEnabled(false);
    if (!followCamera) {
      Ref<engine::Camera> camera = engine::SceneObject::Create("Watching")->Add<engine::Camera>();
      camera->farPlane = 1500;
      ColorGradeManager::Instance()->ApplyCameraSettings(camera);
      if (chaseCamera) camera->object->Transform()->SetPosition(chaseCamera->object->Transform()->Position());
      followCamera = camera->object->Add<DebugCameraFollow>();
    }
    followCamera->Set(car->object->Transform());
  }

  void ReturnToChaseCamera() {
    watchedCar = nullptr;
    SetCoreObject(nullptr);
    if (const Ref<engine::Camera> chaseCamera = ChaseCamera()) chaseCamera->SetEnabled(true);
    if (followCamera) followCamera->object->Destroy();
  }

  Ref<DebugCameraFollow> followCamera;
  Ref<DriftCar> watchedCar;
};
const RaceTool::Registration registration = RaceTool::Register<CameraTool>();

}  // namespace
}  // namespace KovraEngine
