// The dark hall in which cases are opened, with one case and its effects. CaseAnimation finds these objects by their names.
#include "content/stages/CaseModel.h"
#include "content/stages/Stage.h"
#include "engine/storage/ResourceMaker.h"
#include "ui/cases/CaseAnimation.h"

using namespace engine;

namespace content {
namespace {

// Adds the light inside the case, and the rays that come out when it opens. CaseAnimation sets their strength.
void AddInnerLight(const Ref<SceneObject>& caseObject) {
  const Ref<Light> light = SceneObject::Create("Glow", caseObject)->Add<Light>();
  light->kind = Light::Kind::Lamp;
  light->range = 7;  // m
  light->intensity = 0;
  light->object->Transform()->SetLocalPosition({0, 1.1f, -.1f});
  AddShine(caseObject, /*base=*/{0, caseBodyHeight, 0}, /*size=*/{caseWidth * 1.6f, 2.6f});
}

// Adds sparks that shoot up and fall back. rate: particles a second
ParticleSettings& AddSparks(const Ref<SceneObject>& stage, const char* name, Vector3 position, float rate) {
  const Ref<ParticleSystem> system = SceneObject::Create(name, stage)->Add<ParticleSystem>();
  system->object->Transform()->SetLocalPosition(position);
  system->object->Transform()->SetLocalEulerAngles({-90, 0, 0});  // upwards
  ParticleSettings& settings = system->settings;
  settings.rate = rate;
  settings.loops = true;
  settings.life = {.7f, 1.5f};
  settings.size = {.02f, .07f};
  settings.speed = {1.5f, 4};
  settings.spread = 40;
  settings.gravity = 2.5f;
  return settings;
}

// Adds particles that drift up slowly, from the whole width of the case.
void AddIdleParticles(const Ref<SceneObject>& stage) {
  ParticleSettings& settings = AddSparks(stage, "IdleParticles", {0, .7f, 0}, 14);
  settings.volume = Vector3(.8f, .3f, 0);
  settings.speed = {.2f, .7f};
  settings.gravity = -.2f;
  settings.life = {1.5f, 3};
}

const ResourceMaker caseStage("CaseAnimation/CaseAnimation", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("CaseAnimation");
  const Ref<SceneObject> stage = root.get();
  const Ref<Camera> camera = AddStage(stage, {.isDark = true});
  camera->object->Transform()->SetLocalPosition({0, 2.1f, -8});  // CaseAnimation sets its angle

  AddInnerLight(AddCase(stage));
  AddSparks(stage, "Embers", {0, .7f, 0}, 90).loops = false;  // CaseAnimation plays a burst for each card
  AddSparks(stage, "LevelUpEffects", {0, 0, 1}, 40);
  AddIdleParticles(stage);
  stage->Add<CaseAnimation>();
  return root;
});

}  // namespace
}  // namespace content
