/*
 * Lets clips of a timeline change the HUD, fire level events, slow the game and take over the
 * race's camera; in the other direction, a pause of the race stops the timeline. HUD and level
 * clips act through a behaviour when they start or stop, while the pause and time-scale tracks
 * look at the running clips in each frame. These two also remember a speed or scale that they put
 * back later, so AtBegin has to run before EachFrame.
 */
#include "game/race/cinematics/GameTimeline.h"
#include "core/Timers.h"
#include "engine/animation/VirtualCamera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelTimeline.h"

using engine::Object, engine::Ref, engine::TimelineDirector, engine::TimelineMoment;

namespace KovraEngine::Timeline {

// ---- HUD

namespace {
class GameUIBehaviour : public engine::TimelineBehaviour {
 public:
  GameUIBehaviour(GameUIAction onStart, GameUIAction onStop) : onStart(onStart), onStop(onStop) {}
  void AtClipStart(const TimelineMoment&) override {
    // The flag is set only if onStart isn't None, and AtClipStop requires it. So a stop without a
    // start, or a second stop, sends nothing. If onStop is None, the flag stays set, and a further
    // start of the same clip sends nothing either.
    if (!hasChangedHud && Apply(onStart)) hasChangedHud = true;
  }
  void AtClipStop(const TimelineMoment&) override {
    if (hasChangedHud && Apply(onStop)) hasChangedHud = false;
  }

 private:
  // Returns false for None, which changes nothing.
  static bool Apply(GameUIAction action) {
    if (action == GameUIAction::None) return false;
    const auto event = action == GameUIAction::Hide ? HUD_EVENT_TYPE::hide_ui : HUD_EVENT_TYPE::show_ui;
    if (const Ref<GameEngine> race = GameEngine::InstanceOrDefault()) race->SendHUDEvent({.eventType = event});
    // The result depends on the action alone. Without a race no event is sent, but the flag still
    // changes, so starts and stops stay paired.
    return true;
  }
  GameUIAction onStart;
  GameUIAction onStop;
  bool hasChangedHud = false;  // true once onStart has changed the HUD, until onStop changes it again
};
}  // namespace

void GameUITrack::Add(float start, float duration, GameUIAction onStart, GameUIAction onStop) {
  clips.push_back(
      {.name = "HUD", .start = start, .duration = duration, .behaviour = std::make_shared<GameUIBehaviour>(onStart, onStop)});
}

// ---- level events

namespace {
class LevelTriggerBehaviour : public engine::TimelineBehaviour {
 public:
  explicit LevelTriggerBehaviour(std::vector<Ref<LevelTimelineId>> ids) : ids(std::move(ids)) {}
  void AtClipStart(const TimelineMoment& moment) override {
    if (!canTrigger) return;
    // Cleared before the dispatch, so that a handler that makes the clip start again can't fire
    // the ids a second time.
    canTrigger = false;
    for (auto& id : ids)
      if (id) id->Dispatch(moment.time);
  }
  bool canTrigger = true;  // false once the clip has fired, until the timeline is played again

 private:
  std::vector<Ref<LevelTimelineId>> ids;
};
}  // namespace

void LevelTriggerTrack::Add(float start, std::vector<Ref<LevelTimelineId>> ids) {
  clips.push_back({.name = "Trigger", .start = start, .behaviour = std::make_shared<LevelTriggerBehaviour>(std::move(ids))});
}
void LevelTriggerTrack::AtBegin(TimelineDirector&, Ref<Object>) {
  // The unchecked cast holds because Add gives each clip a LevelTriggerBehaviour. Clips of another
  // kind mustn't be put into this track.
  for (auto& clip : clips) static_cast<LevelTriggerBehaviour&>(*clip.behaviour).canTrigger = true;
}

// ---- pause

static bool IsRacePaused() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && race->EngineState() == ENGINESTATE::paused;
}

void PauseTrack::AtBegin(TimelineDirector&, Ref<Object>) { paused = false; }
void PauseTrack::EachFrame(TimelineDirector& director, Ref<Object>, const std::vector<RunningClip>& runningClips) {
  // A clip that is running with weight 0 doesn't count, so the timeline goes on during a pause
  // there.
  const bool isInClip = std::ranges::any_of(runningClips, [](const RunningClip& clip) { return clip.weight > 0; });
  const bool shouldPause = IsRacePaused() && isInClip;
  // Only a change gets past this line. Otherwise the second frame of a pause would store 0 as
  // previousSpeed, and the timeline would stand still after the pause, too.
  if (shouldPause == paused) return;
  paused = shouldPause;
  if (paused) previousSpeed = director.Speed();
  director.SetSpeed(paused ? 0 : previousSpeed);
}

// ---- time scale

namespace {
enum class TimeScaleControl { Timeline, Race };  // who may change the time scale from now on

struct TimeScaleBehaviour : engine::TimelineBehaviour {
  TimeScaleBehaviour(float timeScale, engine::Curve weight) : timeScale(timeScale), weight(std::move(weight)) {}
  float timeScale;
  engine::Curve weight;
};
}  // namespace

static void SetTimeScale(float scale, TimeScaleControl control) {
  if (const Ref<GameEngine> race = GameEngine::InstanceOrDefault())
    race->manualTimeScaleControl = control == TimeScaleControl::Timeline;
  // A pause of Timers takes precedence over the requested scale. The clamp means that a timeline
  // can slow the game down but can't raise the scale above 1.
  engine::Clock::scale = Timers::IsPaused() ? 0 : engine::Clamp01(scale);
}

void TimeScaleTrack::Add(float start, float duration, float timeScale, engine::Curve weight) {
  clips.push_back({.name = "Slow",
      .start = start,
      .duration = duration,
      .behaviour = std::make_shared<TimeScaleBehaviour>(timeScale, std::move(weight))});
}

// Has to be read before the first EachFrame overwrites the clock. The value fills the share that
// the clips leave open, and AtEnd returns to it.
void TimeScaleTrack::AtBegin(TimelineDirector&, Ref<Object>) { oldTimeScale = engine::Clock::scale; }
void TimeScaleTrack::EachFrame(TimelineDirector&, Ref<Object>, const std::vector<RunningClip>& runningClips) {
  float weightedScale = 0;
  float totalWeight = 0;
  for (const RunningClip& running : runningClips) {
    const auto& behaviour = static_cast<const TimeScaleBehaviour&>(*running.clip->behaviour);
    // The curve covers the clip from 0 to 1, whatever its length: at time 1 of a clip with
    // duration 4, it is evaluated at 0.25.
    const float progress = engine::Clamp01(running.time / running.clip->duration);
    const float weight = running.weight * behaviour.weight.Evaluate(progress);
    weightedScale += weight * behaviour.timeScale;
    totalWeight += weight;
  }
  // Example: one clip with timeScale 0.2 and a total weight of 0.5, with an old scale of 1, gives
  // 0.5 * 0.2 + 0.5 * 1 = 0.6. Without running clips, the old scale remains.
  SetTimeScale(weightedScale + (1 - totalWeight) * oldTimeScale, TimeScaleControl::Timeline);
}
// Gives control back along with the scale, since manualTimeScaleControl would otherwise stay set
// after the timeline.
void TimeScaleTrack::AtEnd(TimelineDirector&, Ref<Object>) { SetTimeScale(oldTimeScale, TimeScaleControl::Race); }

// ---- camera

// Binds the track to the race's camera instead of the timeline's own.
void GameCameraTrack::AtBegin(TimelineDirector& director, Ref<Object> binding) {
  CameraTrack::AtBegin(director, binding);
  const Ref<CarCamera> chaseCamera = CarCamera::OfRace();
  const Ref<engine::CameraBrain> raceBrain = chaseCamera ? chaseCamera->Brain() : nullptr;
  const Ref<engine::CameraBrain> boundBrain = binding.As<engine::CameraBrain>();
  // When the track is played again, it is already bound to the race's camera. Without this return,
  // the lines below would deactivate or destroy that camera's object.
  if (!raceBrain || raceBrain == boundBrain) return;  // the binding lasts when the track is played again

  director.SetBinding(*this, raceBrain);
  if (boundBrain && destroyOnBind) boundBrain->object->Destroy();
  else if (boundBrain) boundBrain->object->SetActive(false);
}

void GameCameraTrack::AtEnd(TimelineDirector& director, Ref<Object> binding) {
  CameraTrack::AtEnd(director, binding);
  if (const Ref<engine::CameraBrain> brain = binding.As<engine::CameraBrain>()) brain->Cut();  // to the race's view
}

}  // namespace KovraEngine::Timeline
