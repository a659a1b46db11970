#pragma once
#include <string>
#include <vector>
#include "engine/core/Callback.h"
#include "engine/core/Scene.h"

class LevelController;
namespace engine {
class TimelineDirector;
}

// How the classes of this file work together: a LevelTimeline plays, its LevelTriggerTrack (GameTimeline.h) raises an event
// (LevelTimelineId), and an object that waits for this event (LevelTimelineSignal) responds. Example: at 12 s, the timeline raises
// the event "salute", and the firework that has waited longest starts.

// Triggers a level's events at certain times of the race instead of certain positions. This is for races against recorded drivers,
// for whom everything has to happen at the same moments. Plays the timeline on its object, whose LevelTriggerTrack lists the
// events.
class LevelTimeline : public engine::Component {
 public:
  using TimeEvent = engine::Callback<float>;  // s
  static bool CanPlay();                      // true only in versus races, which are driven against recorded drivers
  void Play();
  void Pause();
  void Stop();
  void AtCreation() override;

  // ---- not called by the game yet
  bool Started() const { return started; }
  engine::Ref<LevelController> Level() const;  // the level above this object, or else the loaded one

 private:
  engine::Ref<engine::TimelineDirector> Director() const;
  bool started = false;
};

// Despite its name, not just an id: an event of the timeline, such as "salute", to which several objects respond in turn. Each time
// that the event occurs, it notifies only the listener that has waited longest.
class LevelTimelineId : public engine::Object {
 public:
  std::string name;
  void AddListener(const LevelTimeline::TimeEvent& event) { listeners.push_back(event); }  // the listener is notified only once
  void RemoveListener(const LevelTimeline::TimeEvent& event);
  void Dispatch(float time);  // time: s since the start of the timeline

  // ---- not called by the game yet
  int ListenerCount() const { return int(listeners.size()); }
  LevelTimeline::TimeEvent GetListener(int index) const;  // 0: the newest; null if out of range

 private:
  std::vector<LevelTimeline::TimeEvent> listeners;  // the oldest first
};

// The events of a level, whose names should be unique: see GetUniqueId. Salutes.cpp has an example: it creates a group and its
// event, the timeline that
// raises the event, and the objects that respond.
class LevelTimelineGroup : public engine::Object {
 public:
  const std::vector<engine::Owned<LevelTimelineId>>& Ids() const { return ids; }
  engine::Ref<LevelTimelineId> CreateId(const std::string& name);

  // ---- not called by the game yet
  // Returns the name, or if it is taken, "name_1", "name_2" and so on.
  std::string GetUniqueId(const std::string& name, engine::Ref<LevelTimelineId> ignore = nullptr) const;
  void DestroyId(engine::Ref<LevelTimelineId> id);

 private:
  std::vector<engine::Owned<LevelTimelineId>> ids;
};

// The event for which an object of the level waits.
struct LevelTimelineSignal {
  engine::Ref<LevelTimelineGroup> group;
  engine::Ref<LevelTimelineId> id;
  bool Enabled() const { return id && LevelTimeline::CanPlay(); }
  void AddListener(const LevelTimeline::TimeEvent& event) {
    if (id) id->AddListener(event);
  }
  void RemoveListener(const LevelTimeline::TimeEvent& event) {
    if (id) id->RemoveListener(event);
  }
  void Declare(engine::Declaration& d);

  // ---- not called by the game yet
  bool HasValidId() const { return group && id; }
};

// An object that responds to an event of the timeline. For tools that show which objects wait for an event; without effect on the
// game.
class ILevelTimelineListener {
 public:
  // ---- not called by the game yet
  virtual const LevelTimelineSignal& TimeSignal() const = 0;

 protected:
  ~ILevelTimelineListener() = default;
};
