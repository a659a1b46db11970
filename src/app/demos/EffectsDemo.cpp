// Plays any effect repeatedly: ./play --demo effects:boost
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "content/effects/Effects.h"
#include "engine/core/Core.h"
#include "engine/input/Input.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/render/Camera.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/Explosion.h"
#include "game/race/effects/FxParticlesPath.h"
#include "game/race/effects/pauseParticles.h"
#include "game/race/track/TriggerActions.h"
#include "tools/Fields.h"

using namespace engine;

namespace {

constexpr const char* tyreTrail = "tyre smoke along a path";
constexpr const char* sparkEmitter = "sparks along a path";

// An effect as cinematics use it: along a curved path, with a time that the cinematic controls.
struct PathEffect {
  Ref<SceneObject> root;
  TimeControlled* control = nullptr;  // part of root
};

TimeControlled* AddSparks(SceneObject& root) {
  const Ref<KovraEngine::FxSparkEmitter> emitter = root.Add<KovraEngine::FxSparkEmitter>();
  emitter->sparks = Resources::Load<FxSpark>("fx_sparks")->object->Copy(&root)->Get<FxSpark>();
  return emitter.Get();
}

TimeControlled* AddTyreSmoke(SceneObject& root, const Ref<KovraEngine::PointPath>& path) {
  const Ref<KovraEngine::FxSmokeTyrePath> trail = root.Add<KovraEngine::FxSmokeTyrePath>();
  for (float side : {-.8f, .8f}) {
    const auto tyre = Resources::Load<FxSmokeTyre>("fx_smokeTyre")->object->Copy(&root)->Get<FxSmokeTyre>();
    tyre->object->Transform()->SetPosition({-5, .2f, side});
    trail->smokeTyres.push_back(tyre);
  }
  trail->surfaceType = Kovra::RoadSurfaceType::Asphalt;
  trail->smokePath = path;
  trail->emission.timeAlongPath = 1;
  return trail.Get();
}

TimeControlled* AddParticlesAlongPath(SceneObject& root, const Ref<KovraEngine::PointPath>& path, const std::string& effectName) {
  const Ref<KovraEngine::FxParticlesPath> particlePath = root.Add<KovraEngine::FxParticlesPath>();
  particlePath->path = path;
  particlePath->particles = content::MakeEffect(effectName, &root)->object;
  particlePath->emission.timeAlongPath = 1;
  return particlePath.Get();
}

PathEffect MakePathEffect(const std::string& name) {
  const Ref<SceneObject> root = SceneObject::Create(name);
  const Ref<KovraEngine::PointPath> path = root->Add<KovraEngine::PointPath>();
  path->points.Set({{-5, .2f, 0}, {-2, .2f, 2}, {2, .2f, 2}, {5, .2f, 0}});
  path->points.SetSmoothing(1);
  if (name == sparkEmitter) return {root, AddSparks(*root)};
  if (name == tyreTrail) return {root, AddTyreSmoke(*root, path)};
  return {root, AddParticlesAlongPath(*root, path, name)};
}

// Plays an effect: an explosion, particles that a trigger of the track starts, or an effect along a path. Space or a click repeats
// it, and the camera can orbit around it.
class EffectAndTriggerTester : public DeveloperPanel {
 public:
  Ref<Transform> cameraRig;

  void SetEffect(const std::string& name) {
    if (effectRoot) effectRoot->Destroy();
    explosion = nullptr;
    trigger = nullptr;
    pathEffect = {};
    effectName = name;
    const bool isExplosion = name == "Explosion";  // there is no explosion along a path
    const bool needsPath = name == tyreTrail || name == sparkEmitter;
    if (needsPath || (isAlongPath && !isExplosion)) {
      pathEffect = MakePathEffect(name);
      effectRoot = pathEffect.root;
      return;
    }
    effectRoot = isExplosion ? AddExplosion() : AddParticles(name);
    effectRoot->Transform()->SetPosition({0, .6f, 0});
    ExecuteTest();
  }
  void ExecuteTest() {  // plays the effect again
    time = 0;
    if (trigger) {
      trigger->Reset();
      trigger->Trigger();
    }
    if (explosion) explosion->Play();
  }
  void AtFirstFrame() override { initialPose = {cameraRig->Position(), cameraRig->Rotation()}; }
  void EachFrame() override {
    const ImGuiIO& io = ImGui::GetIO();
    if ((Input::IsPressed(Key::Space) && !io.WantTextInput) || (Input::IsMousePressed() && !io.WantCaptureMouse)) ExecuteTest();
    if (pathEffect.control) {
      if (!isPaused) time = std::fmod(time + Clock::delta, maxDuration);
      pathEffect.control->AtControlTime(time);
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
    if (pathEffect.control) {
      ImGui::SliderFloat("Time", &time, 0, maxDuration, "%.2f s");
      ImGui::Checkbox("Pause", &isPaused);
    } else if (ImGui::Button("Pause until it is repeated")) pauser->pause();
    ImGui::Checkbox("Orbit", &isOrbiting);
    ImGui::SliderFloat("Distance", &orbitDistance, 1, 60);
    ImGui::SliderFloat("Speed", &orbitSpeed, 0, 90);
    ImGui::End();
  }

 private:
  Ref<SceneObject> AddExplosion() {
    explosion = Resources::Load<Explosion>("Race/Explosion")->object->Copy()->Get<Explosion>();
    AddPauser(*explosion->object, explosion->m_ParticleSystemRoot);
    return explosion->object;
  }
  Ref<SceneObject> AddParticles(const std::string& name) {
    const Ref<SceneObject> root = SceneObject::Create(name);
    const Ref<ParticleSystem> particles = content::MakeEffect(name, root);
    trigger = root->Add<TriggerParticles>();
    trigger->m_ParticleEvents = {{.ParticleSystem = particles}};
    trigger->m_ClearAllOnReset = true;
    AddPauser(*root, particles);
    return root;
  }
  void AddPauser(SceneObject& root, Ref<ParticleSystem> particles) {
    pauser = root.Add<particlePause>();
    pauser->particles = particles;
  }

  void UpdateOrbitCamera() {
    if (isOrbiting != wasOrbiting) cameraRig->SetPositionAndRotation(initialPose.position, initialPose.rotation);
    wasOrbiting = isOrbiting;
    if (!isOrbiting) return;
    constexpr Vector3 offset{0, 2, 0};
    const Vector3 center = effectRoot->Transform()->Position();
    orbitAngle = std::fmod(orbitAngle + orbitSpeed * Clock::delta, 360.f);
    cameraRig->SetPosition(center + offset - Euler(0, orbitAngle, 0) * Vector3Forward * orbitDistance);
    cameraRig->LookAt(center);
  }

  // ---- the effect
  std::string effectName;
  Ref<SceneObject> effectRoot;    // contains the effect
  Ref<Explosion> explosion;       // null for other effects
  Ref<TriggerParticles> trigger;  // starts an effect that only consists of particles; null for others
  Ref<particlePause> pauser;

  // ---- an effect along a path
  static constexpr float maxDuration = 1.5f;  // s
  bool isAlongPath = false;
  PathEffect pathEffect;
  float time = 0;  // s
  bool isPaused = false;

  // ---- the camera
  struct {
    Vector3 position{0};
    Quaternion rotation{1, 0, 0, 0};
  } initialPose;  // of the camera, while it doesn't orbit
  bool isOrbiting = false;
  bool wasOrbiting = false;
  float orbitDistance = 9;  // m
  float orbitSpeed = 20;    // degrees/s
  float orbitAngle = 0;     // degrees
};

}  // namespace

static const Demo effects("effects", "any effect, repeated; effects:boost starts with this one", [](const std::string& choice) {
  const DemoStage stage(content::Hour::Day);
  stage.camera->object->Transform()->SetPosition({0, 2.2f, -9});
  stage.camera->object->Transform()->LookAt({0, 1, 0});
  Ref<EffectAndTriggerTester> tester = SceneObject::Create("tester")->Add<EffectAndTriggerTester>();
  tester->cameraRig = stage.camera->object->Transform();
  tester->SetEffect(choice.empty() ? "Explosion" : choice);
  return PictureAfter{.5f};
});
