#pragma once
#include "engine/core/Callback.h"
#include "engine/core/Scene.h"

class LevelController;
namespace engine {
class TimelineDirector;
}

// Fires a level's events at times of the race instead of at places: for races against recorded drivers, to whom all must
// happen at the same moments. It plays the timeline on its object, whose LevelTriggerTrack names the events.
class LevelTimeline : public engine::Component {
 public:
  using TimeEvent = engine::Callback<float>;  // s
  static bool CanPlay();                      // in versus races only
  bool Started() const { return started; }
  void Play();
  void Pause();
  void Stop();
  engine::Ref<LevelController> Level() const;  // that it stands on or below; else the one that is loaded
  void AtCreation() override;

 private:
  engine::Ref<engine::TimelineDirector> Director() const;
  bool started = false;
};

// Names an event of the timeline. Each time that it comes, one listener hears it, the one who has waited longest, and must
// ask again for the next.
class LevelTimelineId : public engine::Object {
 public:
  std::string name;
  int ListenerCount() const { return int(listeners.size()); }
  LevelTimeline::TimeEvent GetListener(int index) const;  // the newest first; none: there are fewer
  void AddListener(const LevelTimeline::TimeEvent& event) { listeners.push_back(event); }
  void RemoveListener(const LevelTimeline::TimeEvent& event);
  void Dispatch(float time);  // s

 private:
  std::vector<LevelTimeline::TimeEvent> listeners;  // the oldest first
};

// The ids of one level, each with a name of its own.
class LevelTimelineGroup : public engine::Object {
 public:
  const std::vector<engine::Owned<LevelTimelineId>>& Ids() const { return ids; }
  std::string GetUniqueId(
      const std::string& name, engine::Ref<LevelTimelineId> ignore = nullptr) const;  // "name", or else "name_1", "name_2" ...
  engine::Ref<LevelTimelineId> CreateId(const std::string& name);
  void DestroyId(engine::Ref<LevelTimelineId> id);

 private:
  std::vector<engine::Owned<LevelTimelineId>> ids;
};

// What a thing of the level waits for.
struct LevelTimelineSignal {
  engine::Ref<LevelTimelineGroup> group;
  engine::Ref<LevelTimelineId> id;
  bool Enabled() const { return id && LevelTimeline::CanPlay(); }
  bool HasValidId() const { return group && id; }
  void AddListener(const LevelTimeline::TimeEvent& event) {
    if (id) id->AddListener(event);
  }
  void RemoveListener(const LevelTimeline::TimeEvent& event) {
    if (id) id->RemoveListener(event);
  }
  void Declare(engine::Declaration& d);
};

class ILevelTimelineListener {
 public:
  virtual const LevelTimelineSignal& TimeSignal() const = 0;

 protected:
  ~ILevelTimelineListener() = default;
};
