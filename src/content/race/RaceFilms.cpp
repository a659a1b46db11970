#include "content/race/RaceFilms.h"
#include "engine/animation/Animator.h"
#include "game/race/cinematics/TimelineObjectBind.h"
#include "game/race/setpieces/BlackHawkSpawner.h"
#include "game/race/track/LevelController.h"

using namespace engine;
using namespace KovraEngine;
using KovraEngine::Timeline::DirectorActionDelegate, KovraEngine::Timeline::TimelineObjectBind;

namespace content {

Ref<CinematicCutscene> AddScene(SceneObject& level, const char* name) {
  const Ref<CinematicCutscene> scene = SceneObject::Create(name, &level)->Add<CinematicCutscene>();
  scene->disableLevelAndCarsWhileActive = false;
  level.Get<LevelController>()->cinematicIntro = scene;
  return scene;
}

void Animate(CinematicShot& shot, const char* animation) {
  shot.anim = shot.object->Add<Animator>();
  shot.anim->SetController(animation);
}

Ref<engine::TimelineDirector> AddShotTimeline(CinematicShot& shot, const char* animation, const std::vector<CameraTake>& takes) {
  constexpr float forever = 60;  // s: until the shot is cut
  const Ref<engine::TimelineDirector> director = AddCameraTimeline(*shot.object, takes, forever);
  director->SetPlayOnEnable(true);
  Animate(shot, animation);
  return director;
}

void SetActions(CinematicShot& shot, std::vector<DirectorActionDelegate::Action> actions) {
  shot.object->Add<DirectorActionDelegate>()->actions = std::move(actions);
}

Ref<Transform> AddPlayerAnchor(SceneObject& parent) {
  const Ref<TimelineObjectBind> binding = SceneObject::Create("player", &parent)->Add<TimelineObjectBind>();
  binding->bind = TimelineObjectBind::Binding::PlayerCar;
  return binding->object->Transform();
}

Ref<SceneObject> DeactivateGunship(SceneObject& level) {
  const Ref<BlackHawkSpawner> spawner = level.Get<BlackHawkSpawner>(engine::Scope::Descendants);
  spawner->object->SetActive(false);
  return spawner->object;
}

}  // namespace content
