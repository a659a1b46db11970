// Plays any effect repeatedly: ./play --demo effects:boost
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "app/demos/ShownEffect.h"
#include "engine/animation/TimelineTracks.h"
#include "engine/core/Core.h"
#include "engine/input/Input.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/render/Camera.h"
#include "game/race/effects/pauseParticles.h"
#include "tools/Fields.h"

using namespace engine;

namespace {

// Plays an effect; Space or a click repeats it. The camera can orbit around the effect.
class EffectAndTriggerTester : public DeveloperPanel {
 public:
  Ref<Transform> cameraRig;

  void SetEffect(const std::string& name) {
    if (effect.root) effect.root->Destroy();
    effectName = name;
    effect = ShowEffect(name, prefersPath ? EffectPath::IfPossible : EffectPath::IfNeeded);
    if (!effect.IsAlongPath()) effect.root->Transform()->SetPosition({0, .6f, 0});  // at the height of a car's body
    ExecuteTest();
  }
  void AtFirstFrame() override { restingPose = {cameraRig->Position(), cameraRig->Rotation()}; }
  void EachFrame() override {
    const ImGuiIO& io = ImGui::GetIO();
    const bool isSpacePressed = Input::IsPressed(Key::Space) && !io.WantTextInput;
    const bool isSceneClicked = Input::IsMousePressed() && !io.WantCaptureMouse;
    if (isSpacePressed || isSceneClicked) ExecuteTest();
    if (effect.IsAlongPath()) {
      if (!isPaused) time = std::fmod(time + Clock::delta, loopDuration);
      effect.control->AtControlTime(time);
    }
    UpdateOrbitCamera();
  }
  void Draw() override {
    BeginToolWindow("Effects");
    ImGui::TextUnformatted("Space: repeat");
    std::string name = effectName;
    if (NameField("Effect", name, ShownEffectNames())) SetEffect(name);
    if (effectName != explosionName && ImGui::Checkbox("Along a path", &prefersPath)) SetEffect(effectName);
    if (effect.IsAlongPath()) {
      ImGui::SliderFloat("Time", &time, 0, loopDuration, "%.2f s");
      ImGui::Checkbox("Pause", &isPaused);
    } else if (ImGui::Button("Pause until it is repeated")) {
      effect.pause->pause();
    }

    if (ImGui::Checkbox("Orbit", &isOrbiting)) cameraRig->SetPositionAndRotation(restingPose.position, restingPose.rotation);
    ImGui::SliderFloat("Orbit distance", &orbitDistance, 1, 60);
    ImGui::SliderFloat("Orbit speed", &orbitSpeed, 0, 90);
    ImGui::End();
  }

 private:
  void ExecuteTest() {  // plays the effect from the beginning
    time = 0;
    if (!effect.IsAlongPath()) effect.play();
  }
  void UpdateOrbitCamera() {
    if (!isOrbiting) return;
    constexpr Vector3 offset{0, 2, 0};  // m; the camera looks slightly down
    const Vector3 center = effect.root->Transform()->Position();
    orbitAngle = std::fmod(orbitAngle + orbitSpeed * Clock::delta, 360.f);
    cameraRig->SetPosition(center + offset - Euler(0, orbitAngle, 0) * Vector3Forward * orbitDistance);
    cameraRig->LookAt(center);
  }

  // ---- the effect
  std::string effectName;
  ShownEffect effect;
  bool prefersPath = false;  // shows effects along a path if possible, not only if they need one

  // ---- an effect along a path
  static constexpr float loopDuration = 1.5f;  // s
  float time = 0;                              // s
  bool isPaused = false;

  // ---- the camera
  struct {
    Vector3 position{0};
    Quaternion rotation{1, 0, 0, 0};
  } restingPose;  // the camera's position and rotation while it doesn't orbit
  bool isOrbiting = false;
  float orbitDistance = 9;  // m
  float orbitSpeed = 20;    // degrees/s
  float orbitAngle = 0;     // degrees
};

PictureAfter Begin(const std::string& name) {
  const DemoStage stage(content::Hour::Day);
  stage.camera->object->Transform()->SetPosition({0, 2.2f, -9});
  stage.camera->object->Transform()->LookAt({0, 1, 0});
  const Ref<EffectAndTriggerTester> tester = SceneObject::Create("tester")->Add<EffectAndTriggerTester>();
  tester->cameraRig = stage.camera->object->Transform();
  tester->SetEffect(name.empty() ? explosionName : name);
  return PictureAfter{.5f};
}

const Demo demo("effects", "any effect, repeated; effects:boost starts with the boost", &Begin);

}  // namespace
