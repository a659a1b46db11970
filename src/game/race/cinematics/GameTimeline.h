#pragma once
#include "engine/animation/Timeline.h"
#include "engine/core/Curve.h"

class LevelTimelineId;

// Tracks by which a timeline reaches into the race.
namespace KovraEngine::Timeline {

ENUM(GameUIAction, None, Hide, Show)

// Hides the HUD for as long as the clip is, or whatever else is asked for at its ends.
class GameUITrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  void Add(float start, float duration, GameUIAction onStart = GameUIAction::Hide, GameUIAction onStop = GameUIAction::Show);
};

// Each clip fires events of the level, once in a play.
class LevelTriggerTrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  void Add(float start, std::vector<engine::Ref<LevelTimelineId>> ids);
  void AtBegin(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;
};

// While the race is paused within one of its clips, the whole timeline stands still.
class PauseTrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  void Add(float start, float duration) { clips.push_back({"Pause", start, duration}); }
  void AtBegin(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;
  void EachFrame(
      engine::TimelineDirector& director, engine::Ref<engine::Object> binding, const std::vector<Input>& inputs) override;

 private:
  bool paused = false;
  float previousSpeed = 1, pauseAtTime = 0;  // s
};

// Slows the game down. Where its clips don't weigh 1 together, the time scale from before has the rest.
class TimeScaleTrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  // over the clip, 0 to 1
  void Add(float start, float duration, float timeScale, engine::Curve weight = engine::Curve::Constant(1));
  void AtBegin(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;
  void EachFrame(
      engine::TimelineDirector& director, engine::Ref<engine::Object> binding, const std::vector<Input>& inputs) override;
  void AtEnd(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;

 private:
  float oldTimeScale = 1;
};

// Shows its virtual cameras through the race's own camera, in place of the one it was made with. At its end the film cuts.
class GameCameraTrack : public engine::CameraTrack {
 public:
  using CameraTrack::CameraTrack;
  bool destroyOnBind = false;  // that other one; else it is switched off
  void AtBegin(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;
  void AtEnd(engine::TimelineDirector& director, engine::Ref<engine::Object> binding) override;
};

}  // namespace KovraEngine::Timeline
