// Plays effects and triggers repeatedly: ./play --demo effects:boost
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "content/effects/Effects.h"
#include "core/Timers.h"
#include "engine/core/Core.h"
#include "engine/input/Input.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/render/Camera.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/Explosion.h"
#include "game/race/effects/FxParticlesPath.h"
#include "game/race/effects/pauseParticles.h"
#include "game/race/track/Triggers.h"
#include "tools/Fields.h"

using namespace engine;

namespace {

constexpr const char* tyreTrail = "tyre smoke along a path";
constexpr const char* sparkEmitter = "sparks along a path";

// Creates an effect as cinematics use it: with a controllable time, and along a curved path.
Ref<SceneObject> MakeTimedEffect(const std::string& name, TimeControlled*& timed) {
  const Ref<SceneObject> root = SceneObject::Create(name);
  const Ref<KovraEngine::PointPath> path = root->Add<KovraEngine::PointPath>();
  path->points.Set({{-5, .2f, 0}, {-2, .2f, 2}, {2, .2f, 2}, {5, .2f, 0}});
  path->points.SetSmoothing(1);
  if (name == sparkEmitter) {
    const Ref<KovraEngine::FxSparkEmitter> emitter = root->Add<KovraEngine::FxSparkEmitter>();
    emitter->sparks = Resources::Load<FxSpark>("fx_sparks")->object->Copy(root)->Get<FxSpark>();
    timed = emitter.Get();
  } else if (name == tyreTrail) {
    const Ref<KovraEngine::FxSmokeTyrePath> trail = root->Add<KovraEngine::FxSmokeTyrePath>();
    for (float side : {-.8f, .8f}) {
      const auto tyre = Resources::Load<FxSmokeTyre>("fx_smokeTyre")->object->Copy(root)->Get<FxSmokeTyre>();
      tyre->object->Transform()->SetPosition({-5, .2f, side});
      trail->smokeTyres.push_back(tyre);
    }
    trail->surfaceType = Kovra::RoadSurfaceType::Asphalt;
    trail->smokePath = path;
    trail->emission.timeAlongPath = 1;
    timed = trail.Get();
  } else {
    const Ref<KovraEngine::FxParticlesPath> particlePath = root->Add<KovraEngine::FxParticlesPath>();
    particlePath->path = path;
    particlePath->particles = content::MakeEffect(name, root)->object;
    particlePath->emission.timeAlongPath = 1;
    timed = particlePath.Get();
  }
  return root;
}

// Space or a click restarts all effects. The camera can orbit around them.
class EffectAndTriggerTester : public DeveloperPanel {
 public:
  Ref<Transform> cameraRig;
  Ref<Transform> orbitTarget;  // null for the centre of the effects
  std::vector<Ref<Triggerable>> triggers;
  std::vector<Ref<Effect>> effects;
  bool isOrbiting = false;
  Vector3 orbitOffset{0, 2, 0};
  float orbitDistance = 9;  // m
  float orbitSpeed = 20;    // degrees/s

  void SetEffect(const std::string& name) {
    for (auto& effect : effects)
      if (effect) effect->object->Destroy();
    effects.clear();
    if (pathEffect) pathEffect->Destroy();
    timed = nullptr;
    effectName = name;
    if (isAlongPath || name == tyreTrail || name == sparkEmitter) {
      pathEffect = MakeTimedEffect(name, timed);
      return;
    }
    Ref<Explosion> effect = name == "Explosion" ? Resources::Load<Explosion>("Race/Explosion")->object->Copy()->Get<Explosion>()
                                                : SceneObject::Create(name)->Add<Explosion>();
    if (!effect->m_ParticleSystemRoot) effect->m_ParticleSystemRoot = content::MakeEffect(name, effect->object);
    effect->object->Transform()->SetPosition({0, .6f, 0});
    effects.push_back(effect);
    pauser = effect->object->Add<particlePause>();
    pauser->particles = effect->m_ParticleSystemRoot;
    ExecuteTest();
  }
  void ExecuteTest() {
    for (auto& trigger : triggers)
      if (trigger) trigger->Reset();
    for (auto& trigger : triggers)
      if (trigger) trigger->Trigger();
    for (auto& effect : effects)
      if (effect) effect->Play();
  }
  void AtFirstFrame() override { initialPose = {cameraRig->Position(), cameraRig->Rotation()}; }
  void EachFrame() override {
    const ImGuiIO& io = ImGui::GetIO();
    if ((Input::IsPressed(Key::Space) && !io.WantTextInput) || (Input::IsMousePressed() && !io.WantCaptureMouse)) ExecuteTest();
    if (timed) {
      if (!isTimeHeld) time = std::fmod(time + Clock::delta, maxDuration);
      timed->AtControlTime(time);
    }
    UpdateOrbitCamera();
  }
  void Draw() override {
    BeginToolWindow("Effects");
    ImGui::TextUnformatted("Space: repeat");
    std::vector<std::string> names = content::EffectNames();
    names.insert(names.end(), {"Explosion", tyreTrail, sparkEmitter});
    std::string name = effectName;
    if (NameField("Effect", name, names)) SetEffect(name);
    if (effectName != "Explosion" && ImGui::Checkbox("Along a path", &isAlongPath)) SetEffect(effectName);
    if (timed) {
      ImGui::SliderFloat("Time", &time, 0, maxDuration, "%.2f s");
      ImGui::Checkbox("Pause", &isTimeHeld);
    } else if (ImGui::Button("Freeze")) pauser->pause();
    ImGui::Checkbox("Orbit", &isOrbiting);
    ImGui::SliderFloat("Distance", &orbitDistance, 1, 60);
    ImGui::SliderFloat("Speed", &orbitSpeed, 0, 90);
    ImGui::End();
  }

 private:
  Vector3 GetOrbitLookAt() const {
    if (orbitTarget) return orbitTarget->Position();
    Vector3 sum(0);
    float count = 0;
    for (auto& effect : effects)
      if (effect) {
        sum += effect->object->Transform()->Position();
        ++count;
      }
    return count ? sum / count : sum;
  }
  void UpdateOrbitCamera() {
    if (isOrbiting != wasOrbiting) cameraRig->SetPositionAndRotation(initialPose.position, initialPose.rotation);
    wasOrbiting = isOrbiting;
    if (!isOrbiting) return;
    orbitAngle = std::fmod(orbitAngle + orbitSpeed * Clock::delta, 360.f);
    const Vector3 centre = GetOrbitLookAt();
    cameraRig->SetPosition(centre + orbitOffset - Euler(0, orbitAngle, 0) * Vector3Forward * orbitDistance);
    cameraRig->LookAt(centre);
  }
  // The camera's pose while it doesn't orbit.
  struct {
    Vector3 position{0};
    Quaternion rotation{1, 0, 0, 0};
  } initialPose;
  std::string effectName;
  Ref<particlePause> pauser;
  static constexpr float maxDuration = 1.5f;  // s
  Ref<SceneObject> pathEffect;
  TimeControlled* timed = nullptr;  // part of pathEffect
  bool isAlongPath = false;
  bool isTimeHeld = false;
  float time = 0;
  bool wasOrbiting = false;
  float orbitAngle = 0;  // degrees
};

}  // namespace

static const Demo effects("effects", "any effect, repeated; effects:boost starts with this one", [](const std::string& choice) {
  Timers::Instance();
  const DemoStage stage(content::Hour::Day);
  stage.camera->object->Transform()->SetPosition({0, 2.2f, -9});
  stage.camera->object->Transform()->LookAt({0, 1, 0});
  Ref<EffectAndTriggerTester> tester = SceneObject::Create("tester")->Add<EffectAndTriggerTester>();
  tester->cameraRig = stage.camera->object->Transform();
  tester->SetEffect(choice.empty() ? "Explosion" : choice);
  return .5f;
});
