/*
 * Lets the tester watch a chosen car through a second camera instead of the chase camera. Apart
 * from "Next car", the choices in Draw end in Watch, which switches the chase camera on or off,
 * passes the car to two managers, and creates, retargets or destroys the follow camera. Whether
 * follow is set is the tool's main state: Draw picks its buttons and fields by it.
 */
#include <imgui/imgui.h>
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/effects/ShadowProjectionManager.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/SmashableObject.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tools/tester/RaceTool.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {
namespace {

// A camera that follows a target and looks at it.
class DebugCameraFollow : public engine::Component {
 public:
  Vector3 offset{0, 3, -9};  // m, in world axes
  float lerp = 8;            // fraction of the distance covered per second
  void Set(Ref<engine::Transform> to) { target = to; }
  void AfterFrame() override {
    if (!target) return;
    // Each step covers a share of the remaining distance: at lerp 8 and a frame of 0.02 s, 0.16 of
    // it. The clamp stops long frames from overshooting the goal, since 20 times 0.1 s would give
    // 2.
    object->Transform()->SetPosition(
        engine::Lerp(object->Transform()->Position(), target->Position() + offset, engine::Clamp01(lerp * Timers::GameDT())));
    object->Transform()->LookAt(target->Position());
  }

 private:
  Ref<engine::Transform> target;
};

// Watches any car of the race with another camera, or makes the chase camera follow another car.
class FollowTool : public RaceTool {
 public:
  const char* Title() const override { return "Camera"; }
  void Leave() override { Watch(nullptr); }
  void Draw() override {
    if (ImGui::RadioButton("Chase camera", !follow)) Watch(nullptr);
    if (!follow) {
      ImGui::SameLine();
      if (ImGui::SmallButton("Next car")) GameEngine::Instance()->SwitchPlayerView();
    }
    int i = 0;
    for (auto& car : GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc()) {
      if (!car) continue;
      // The number skips null cars and keeps labels distinct when two cars share a name, because
      // ImGui tells widgets apart by their labels.
      const std::string name = std::to_string(++i) + ". " +
          (car->IsPlayer       ? "Player"
                  : car->ghost ? car->ghost->userName
                               : car->object->name);
      if (ImGui::RadioButton(name.c_str(), follow && watched == car)) Watch(car);
    }
    if (!follow) return;
    // Both fields edit the camera's own values, which survive a change of car but start anew after
    // a return to the chase camera.
    ImGui::DragFloat3("Offset", &follow->offset.x, .1f);
    ImGui::SliderFloat("Lerp", &follow->lerp, .1f, 20);
  }

 private:
  void Watch(Ref<DriftCar> car) {
    Ref<GameEngine> race;
    const Ref<engine::Camera> chase = GameEngine::TryGetInstance(race) && race->Camera() ? race->Camera()->Camera() : nullptr;
    watched = car;
    if (chase) chase->SetEnabled(!car);
    const Ref<engine::SceneObject> core = car ? car->object : nullptr;
    if (const auto things = UpdatableObjectManager::InstanceOrDefault()) things->SetCoreObject(core);
    if (const auto shadows = ShadowProjectionManager::InstanceOrDefault()) shadows->SetCoreObject(core);
    if (!car) {
      // Nothing clears follow here; the tests of it elsewhere rely on the reference being empty
      // once its object is destroyed.
      if (follow) return follow->object->Destroy();
      return;
    }
    // Only the first car needs a new camera, which starts at the chase camera's position. Later
    // choices just change the target, so the view glides across.
    if (!follow) {
      Ref<engine::Camera> camera = engine::SceneObject::Create("Watching")->Add<engine::Camera>();
      camera->farPlane = 1500;
      ColorGradeManager::Instance()->ApplyCameraSettings(camera);
      if (chase) camera->object->Transform()->SetPosition(chase->object->Transform()->Position());
      follow = camera->object->Add<DebugCameraFollow>();
    }
    follow->Set(car->object->Transform());
  }
  Ref<DebugCameraFollow> follow;
  Ref<DriftCar> watched;
};
const RaceTool::Kind kind{[] { return RaceTool::Made(new FollowTool); }};

}  // namespace
}  // namespace KovraEngine
