/*
 * Builds the common parts of films that play within a level. AddIntroFilm makes the film and
 * registers it with the level; shots then get cameras and an animation from AddShotTimeline, and
 * operations from AddActions.
 */
#include "content/race/RaceFilms.h"
#include "engine/animation/Animator.h"
#include "game/race/cinematics/TimelineObjectBind.h"
#include "game/race/setpieces/BlackHawkSpawner.h"
#include "game/race/track/LevelController.h"

using namespace engine;
using namespace KovraEngine;
using KovraEngine::Timeline::DirectorActionDelegate, KovraEngine::Timeline::TimelineObjectBind;

namespace content {

// The level must already have its LevelController. A second call replaces the film registered
// there.
Ref<CinematicCutscene> AddIntroFilm(SceneObject& level, const char* name) {
  const Ref<CinematicCutscene> film = SceneObject::Create(name, &level)->Add<CinematicCutscene>();
  film->disableLevelAndCarsWhileActive = false;
  level.Get<LevelController>()->cinematicIntro = film;
  return film;
}

void AddAnimation(CinematicShot& shot, const char* animation) {
  shot.anim = shot.object->Add<Animator>();
  shot.anim->SetController(animation);
}

// Each take ends where the next begins, plus its glide, and the last one ends at this length:
// takes from 0 and 2.5 s last until 2.5 and 60 s.
Ref<TimelineDirector> AddShotTimeline(CinematicShot& shot, const char* animation, const std::vector<CameraTake>& takes) {
  constexpr float longerThanAnyShot = 60;  // s; the animation ends the shot earlier
  const Ref<TimelineDirector> director = AddCameraTimeline(*shot.object, takes, longerThanAnyShot);
  director->SetPlayOnEnable(true);
  AddAnimation(shot, animation);
  return director;
}

void AddActions(CinematicShot& shot, std::vector<DirectorActionDelegate::Action> actions) {
  shot.object->Add<DirectorActionDelegate>()->actions = std::move(actions);
}

Ref<Transform> AddPlayerAnchor(SceneObject& parent) {
  const Ref<TimelineObjectBind> anchor = SceneObject::Create("player", &parent)->Add<TimelineObjectBind>();
  anchor->bind = TimelineObjectBind::Binding::PlayerCar;
  return anchor->object->Transform();
}

// Needs a BlackHawkSpawner below the level. The caller keeps the returned object to activate it
// later.
Ref<SceneObject> TakeAwayGunship(SceneObject& level) {
  const Ref<BlackHawkSpawner> spawner = level.Get<BlackHawkSpawner>(Scope::Descendants);
  spawner->object->SetActive(false);
  return spawner->object;
}

}  // namespace content
