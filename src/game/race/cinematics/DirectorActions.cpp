#include "game/race/cinematics/DirectorActions.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/audio/AudioManager.h"
#include "game/race/session/GameEngine.h"

using engine::Ref, engine::TimelineDirector;

namespace KovraEngine::Timeline {

REGISTER(TimelinePlayback);
REGISTER(DirectorPlayAction);
REGISTER(DirectorStopAction);
REGISTER(DirectorActionDelegate);

// ---- TimelinePlayback

void TimelinePlayback::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(updateMode);
}
void TimelinePlayback::AtEnable() {
  director = object->Get<TimelineDirector>();
  hasBegun = false;
  // From now on, only Advance moves the timeline.
  if (updateMode != UpdateMode::None && director) director->SetUpdateMode(TimelineDirector::UpdateMode::Manual);
}
void TimelinePlayback::EachFrame() {
  if (updateMode == UpdateMode::EachFrame) Advance(engine::Clock::delta);
}
void TimelinePlayback::EachStep() {
  if (updateMode == UpdateMode::EachStep) Advance(engine::Clock::step);
}
void TimelinePlayback::AfterFrame() {
  if (updateMode == UpdateMode::AfterFrame) Advance(engine::Clock::delta);
}

void TimelinePlayback::Advance(float delta) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool isRacePaused = race && race->EngineState() == ENGINESTATE::paused;
  // Until the sound system is set up, the first clips would be silent.
  const bool isSoundReady = KovraAudio::AudioManager::IsAudioMiddlewareSetup();
  if (!director || isRacePaused || !isSoundReady) return;
  if (!hasBegun) {
    hasBegun = true;
    director->Play();
  }
  // A step never goes beyond the end, so that a looping timeline restarts exactly at its beginning.
  if (director->IsRunning()) director->Step(std::min(delta, director->Duration() - director->Time()));
  if (!director->IsRunning()) SetEnabled(false);  // the timeline has ended
}

// ---- actions at start and end

void DirectorAction::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(Event);
}
void DirectorAction::AtCreation() {
  if (const Ref<TimelineDirector> director = object->Get<TimelineDirector>())
    DirectorEvent(*director).Add<&DirectorAction::OnDirectorEvent>(this);
  else engine::LogError("this object has no timeline", this);
}
void DirectorPlayAction::Declare(engine::Declaration& d) {
  DirectorAction::Declare(d);
  FIELD(setActiveOnPlay);
}
void DirectorStopAction::Declare(engine::Declaration& d) {
  DirectorAction::Declare(d);
  FIELD(disableOnStop);
}

void DirectorActionDelegate::Action::Declare(engine::Declaration& d) {
  FIELD(method);
  FIELD(target);
  FIELD(isRequired);
}
void DirectorActionDelegate::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(actions);
  CALL(Invoke);
}
void DirectorActionDelegate::Invoke(const std::string& name) {
  const std::vector<Action> copy = actions;  // an action may change the original list
  for (const Action& action : copy) {
    if (action.method != name || !action.target) continue;
    const bool isHandled = engine::CallByName(*action.target, name);
    if (!isHandled && action.isRequired) engine::LogError("no component handles \"" + name + "\"", action.target.Get());
  }
}

}  // namespace KovraEngine::Timeline
