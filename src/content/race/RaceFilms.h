#pragma once
#include <vector>
#include "content/race/RaceCameras.h"
#include "game/race/cinematics/DirectorActions.h"
#include "game/race/cinematics/IntroSequences.h"

// Parts of the films before a race. A film consists of shots; the movements in each are an animation in assets/animators.
namespace content {

// ---- films and their shots

// Adds a film that the level shows before the race. The film takes place on the track, which therefore stays visible.
engine::Ref<KovraEngine::CinematicCutscene> AddIntroFilm(engine::SceneObject& level, const char* name);

// Adds a shot of this class at the film's end.
template <class T> engine::Ref<T> AddShot(KovraEngine::CinematicCutscene& film, const char* name) {
  const engine::Ref<engine::SceneObject> object = engine::SceneObject::Create(name, film.object);
  object->SetActive(false);
  const engine::Ref<T> shot = object->Add<T>();
  film.shotList.push_back(shot);
  return shot;
}

// Adds the shot's animation. This comes last, since the animator looks for the objects that it moves. The animation calls "Cut", or
// another operation that ends the shot.
void AddAnimation(KovraEngine::CinematicShot& shot, const char* animation);

// Adds the shot's cameras, then its animation.
engine::Ref<engine::TimelineDirector> AddShotTimeline(
    KovraEngine::CinematicShot& shot, const char* animation, const std::vector<CameraTake>& takes);

// Lets the shot's animation call operations of other objects: its event "Invoke(Trigger)" runs the action "Trigger". Each action
// names an operation, and the object that has it.
void AddActions(KovraEngine::CinematicShot& shot, std::vector<KovraEngine::Timeline::DirectorActionDelegate::Action> actions);

// ---- what the films show

// Adds an object that follows the player's car.
engine::Ref<engine::Transform> AddPlayerAnchor(engine::SceneObject& parent);

// Deactivates the level's gunship until the film has shown its arrival, and returns it.
engine::Ref<engine::SceneObject> TakeAwayGunship(engine::SceneObject& level);

}  // namespace content
