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
    if (started) return;
    Apply(onStart);
    started = onStart != GameUIAction::None;  // None changes nothing
  }
  void AtClipStop(const TimelineMoment&) override {
    if (!started) return;
    Apply(onStop);
    started = onStop == GameUIAction::None;  // the HUD then stays as onStart has left it, so the next start changes nothing
  }

 private:
  static void Apply(GameUIAction action) {
    Ref<GameEngine> race = GameEngine::InstanceOrDefault();
    if (race && action != GameUIAction::None)
      race->SendHUDEvent({.eventType = action == GameUIAction::Hide ? HUD_EVENT_TYPE::hide_ui : HUD_EVENT_TYPE::show_ui});
  }
  GameUIAction onStart;
  GameUIAction onStop;
  bool started = false;  // onStart has changed the HUD, and onStop hasn't yet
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
    canTrigger = false;
    for (auto& id : ids)
      if (id) id->Dispatch(moment.time);
  }
  bool canTrigger = true;

 private:
  std::vector<Ref<LevelTimelineId>> ids;
};
}  // namespace

void LevelTriggerTrack::Add(float start, std::vector<Ref<LevelTimelineId>> ids) {
  clips.push_back({.name = "Trigger", .start = start, .behaviour = std::make_shared<LevelTriggerBehaviour>(std::move(ids))});
}
void LevelTriggerTrack::AtBegin(TimelineDirector&, Ref<Object>) {
  for (auto& clip : clips)
    if (auto* trigger = dynamic_cast<LevelTriggerBehaviour*>(clip.behaviour.get())) trigger->canTrigger = true;
}

// ---- pause

static bool IsRacePaused() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && race->EngineState() == ENGINESTATE::paused;
}
void PauseTrack::AtBegin(TimelineDirector&, Ref<Object>) { paused = false; }
void PauseTrack::EachFrame(TimelineDirector& director, Ref<Object>, const std::vector<RunningClip>& inputs) {
  const bool isInClip = std::ranges::any_of(inputs, [](const RunningClip& input) { return input.weight > 0; });
  const bool shouldPause = IsRacePaused() && isInClip;
  const bool wasPaused = std::exchange(paused, shouldPause);
  if (shouldPause && !wasPaused) {
    pauseAtTime = director.Time();
    previousSpeed = director.Speed();
  }
  if (shouldPause || wasPaused) {  // also in the first frame after the pause, to restore the speed
    director.SetTime(pauseAtTime);
    director.SetSpeed(shouldPause ? 0 : previousSpeed);
  }
}

// ---- time scale

static void SetTimeScale(float scale) { engine::Clock::scale = Timers::IsPaused() ? 0 : engine::Clamp01(scale); }
// While a timeline controls the time scale, the race doesn't change it.
static void SetControlsTimeScale(bool isManual) {
  if (Ref<GameEngine> race = GameEngine::InstanceOrDefault()) race->manualTimeScaleControl = isManual;
}

namespace {
struct TimeScaleBehaviour : engine::TimelineBehaviour {
  TimeScaleBehaviour(float timeScale, engine::Curve weight) : timeScale(timeScale), weight(std::move(weight)) {}
  float timeScale;
  engine::Curve weight;
};
}  // namespace
void TimeScaleTrack::Add(float start, float duration, float timeScale, engine::Curve weight) {
  clips.push_back({.name = "Slow",
      .start = start,
      .duration = duration,
      .behaviour = std::make_shared<TimeScaleBehaviour>(timeScale, std::move(weight))});
}

void TimeScaleTrack::AtBegin(TimelineDirector&, Ref<Object>) { oldTimeScale = engine::Clock::scale; }
void TimeScaleTrack::EachFrame(TimelineDirector&, Ref<Object>, const std::vector<RunningClip>& inputs) {
  float weightedScale = 0, totalWeight = 0;
  for (const RunningClip& input : inputs) {
    const auto& behaviour = static_cast<const TimeScaleBehaviour&>(*input.clip->behaviour);
    // Both the fading of the clip and its own curve weaken the effect.
    const float weight = input.weight * behaviour.weight.Evaluate(engine::Clamp01(input.time / input.clip->duration));
    weightedScale += weight * behaviour.timeScale;
    totalWeight += weight;
  }
  SetControlsTimeScale(true);
  SetTimeScale(weightedScale + (1 - totalWeight) * oldTimeScale);
}

void TimeScaleTrack::AtEnd(TimelineDirector&, Ref<Object>) {
  SetControlsTimeScale(false);
  SetTimeScale(oldTimeScale);
}

// ---- camera

// Shows the shots through the race's camera instead of the timeline's own. The track keeps this binding when it is played again.
void GameCameraTrack::AtBegin(TimelineDirector& director, Ref<Object> binding) {
  CameraTrack::AtBegin(director, binding);
  const Ref<CarCamera> chaseCamera = CarCamera::OfRace();
  const Ref<engine::CameraBrain> raceBrain = chaseCamera ? chaseCamera->Brain() : nullptr;
  const Ref<engine::CameraBrain> boundBrain = binding.As<engine::CameraBrain>();
  if (!raceBrain || raceBrain == boundBrain) return;
  director.SetBinding(*this, raceBrain);
  if (boundBrain && destroyOnBind) boundBrain->object->Destroy();
  else if (boundBrain) boundBrain->object->SetActive(false);
}

void GameCameraTrack::AtEnd(TimelineDirector& director, Ref<Object> binding) {
  CameraTrack::AtEnd(director, binding);
  if (const Ref<engine::CameraBrain> brain = binding.As<engine::CameraBrain>()) brain->Cut();
}

}  // namespace KovraEngine::Timeline
