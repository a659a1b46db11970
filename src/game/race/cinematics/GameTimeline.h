#pragma once
#include <vector>
#include "engine/animation/Timeline.h"
#include "engine/core/Curve.h"

class LevelTimelineId;

// Timeline tracks that affect the race.
namespace KovraEngine::Timeline {

ENUM(GameUIAction, None, Hide, Show)

// Hides the HUD for the duration of a clip, or executes other actions at its start and end. A clip that starts with None does
// nothing.
class GameUITrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  void Add(float start, float duration, GameUIAction onStart = GameUIAction::Hide, GameUIAction onStop = GameUIAction::Show);
};

// Each clip fires level events, once per playback.
class LevelTriggerTrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  void Add(float start, std::vector<engine::Ref<LevelTimelineId>> ids);
  void AtBegin(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;
};

// If the race is paused during one of its clips, the whole timeline pauses.
class PauseTrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  void Add(float start, float duration) { clips.push_back({"Pause", start, duration}); }
  void AtBegin(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;
  void EachFrame(
      engine::TimelineDirector& director, engine::Ref<engine::Object> binding, const std::vector<RunningClip>& inputs) override;

 private:
  bool paused = false;
  float previousSpeed = 1;
  float pauseAtTime = 0;  // where the timeline was paused, in s from its beginning
};

// Slows down the game. If the weights of its clips add up to less than 1, the previous time scale makes up the rest.
class TimeScaleTrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  // The weight curve runs over the clip, 0 to 1.
  void Add(float start, float duration, float timeScale, engine::Curve weight = engine::Curve::Constant(1));
  void AtBegin(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;
  void EachFrame(
      engine::TimelineDirector& director, engine::Ref<engine::Object> binding, const std::vector<RunningClip>& inputs) override;
  void AtEnd(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;

 private:
  float oldTimeScale = 1;
};

// Shows its virtual cameras through the race's own camera, not the one that the timeline binds. Cuts at the end.
class GameCameraTrack : public engine::CameraTrack {
 public:
  using CameraTrack::CameraTrack;
  bool destroyOnBind = false;  // destroys the timeline's camera; otherwise it is deactivated
  void AtBegin(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;
  void AtEnd(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;
};

}  // namespace KovraEngine::Timeline
