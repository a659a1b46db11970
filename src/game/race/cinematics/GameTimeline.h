#pragma once
#include <vector>
#include "engine/animation/TimelineTracks.h"
#include "engine/core/Curve.h"

class LevelTimelineId;

// Timeline tracks that affect the race.
namespace KovraEngine::Timeline {

ENUM(GameUIAction, None, Hide, Show)

// Hides the HUD for the duration of each clip.
class GameUITrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  // Other actions aren't used by the game yet. If onStart is None, onStop has no effect.
  void Add(float start, float duration, GameUIAction onStart = GameUIAction::Hide, GameUIAction onStop = GameUIAction::Show);
};

// Each clip fires level events at its start, once per playback.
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
  void EachFrame(engine::TimelineDirector& director, engine::Ref<engine::Object> binding,
      const std::vector<RunningClip>& runningClips) override;

 private:
  bool paused = false;
  float previousSpeed = 1;  // speed of the timeline before the pause
};

// Slows down the game. If the weights of its clips add up to less than 1, the previous time scale makes up the rest.
class TimeScaleTrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  // weight: strength of the effect in the course of the clip; both run from 0 to 1
  void Add(float start, float duration, float timeScale, engine::Curve weight = engine::Curve::Constant(1));
  void AtBegin(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;
  void EachFrame(engine::TimelineDirector& director, engine::Ref<engine::Object> binding,
      const std::vector<RunningClip>& runningClips) override;
  void AtEnd(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;

 private:
  float oldTimeScale = 1;  // time scale before the timeline was played
};

// Shows its virtual cameras through the race's own camera instead of the timeline's. At the end, the race's view returns without a
// blend.
class GameCameraTrack : public engine::CameraTrack {
 public:
  using CameraTrack::CameraTrack;
  void AtBegin(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;
  void AtEnd(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;

  // ---- not used by the game yet
  bool destroyOnBind = false;  // the timeline's own camera is destroyed instead of deactivated
};

}  // namespace KovraEngine::Timeline
