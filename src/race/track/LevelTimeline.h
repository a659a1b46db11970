#pragma once
#include "engine/core/Callback.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"

// Fires a level's events at times of the race instead of at places: for races against recorded drivers.
class LevelTimeline : public engine::Component {
 public:
  using TimeEvent = engine::Callback<float>;           // s
  static bool CanPlay() { return engine::NotBuilt("LevelTimeline::CanPlay"); }
  void Play() { engine::NotBuilt("LevelTimeline::Play"); }
  void Pause() { engine::NotBuilt("LevelTimeline::Pause"); }
  void Stop() { engine::NotBuilt("LevelTimeline::Stop"); }
};

// Names an event of the timeline; one listener hears each time that it comes.
class LevelTimelineId : public engine::Object {
 public:
  void AddListener(const LevelTimeline::TimeEvent&) { engine::NotBuilt("LevelTimelineId::AddListener"); }
  void RemoveListener(const LevelTimeline::TimeEvent&) { engine::NotBuilt("LevelTimelineId::RemoveListener"); }
  void Dispatch(float) { engine::NotBuilt("LevelTimelineId::Dispatch"); }              // s, to whoever has waited longest
};

struct LevelTimelineSignal {
  engine::Ref<LevelTimelineId> id;
  bool Enabled() const { return id && LevelTimeline::CanPlay(); }
  void AddListener(const LevelTimeline::TimeEvent& event) { if (id) id->AddListener(event); }
  void RemoveListener(const LevelTimeline::TimeEvent& event) { if (id) id->RemoveListener(event); }
};
