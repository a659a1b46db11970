#include "game/race/cinematics/TimelinePlayback.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/audio/AudioManager.h"
#include "game/race/session/GameEngine.h"

using engine::TimelineDirector;

namespace KovraEngine::Timeline {

REGISTER(TimelinePlayback);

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
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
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

}  // namespace KovraEngine::Timeline
