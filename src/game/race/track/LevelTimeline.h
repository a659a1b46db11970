#pragma once
#include <string>
#include <vector>
#include "engine/core/Callback.h"
#include "engine/core/Scene.h"

class LevelController;
namespace engine {
class TimelineDirector;
}

// Events at certain times of a race. Races against recorded drivers need them, since everything has to happen at the same moments
// as when the drivers were recorded. For example, a timeline raises the event "salute" at 14 s, and a firework starts.
//   LevelTimeline          plays the timeline of a level; its LevelTriggerTrack (GameTimeline.h) raises the events
//   LevelTimelineId        an event
//   LevelTimelineGroup     the events of a level
//   LevelTimelineSignal    the event for which an object waits
// Salutes.cpp is an example of all of them.

// Plays the timeline on its object.
class LevelTimeline : public engine::Component {
 public:
  using TimeEvent = engine::Callback<float>;  // argument: s since the start of the timeline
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

// Despite its name, not just an id: an event of the timeline, to which objects respond in turn. Each time that the event occurs,
// only the listener that has waited longest is notified, and removed.
class LevelTimelineId : public engine::Object {
 public:
  std::string name;
  void AddListener(const LevelTimeline::TimeEvent& event) { listeners.push_back(event); }
  void RemoveListener(const LevelTimeline::TimeEvent& event);
  void Dispatch(float time);  // notifies a listener; time: s since the start of the timeline

  // ---- not called by the game yet
  int ListenerCount() const { return int(listeners.size()); }
  LevelTimeline::TimeEvent GetListener(int index) const;  // 0: the newest; null if out of range

 private:
  std::vector<LevelTimeline::TimeEvent> listeners;  // the oldest first
};

class LevelTimelineGroup : public engine::Object {
 public:
  const std::vector<engine::Owned<LevelTimelineId>>& Ids() const { return ids; }
  engine::Ref<LevelTimelineId> CreateId(const std::string& name);  // the name should be unique

  // ---- not called by the game yet
  // Returns the name, or if another event has it, "name_1", "name_2" and so on. ignore: an event that may have the name
  std::string GetUniqueId(const std::string& name, engine::Ref<LevelTimelineId> ignore = nullptr) const;
  void DestroyId(engine::Ref<LevelTimelineId> id);

 private:
  std::vector<engine::Owned<LevelTimelineId>> ids;
};

struct LevelTimelineSignal {
  engine::Ref<LevelTimelineGroup> group;
  engine::Ref<LevelTimelineId> id;
  bool Enabled() const { return id && LevelTimeline::CanPlay(); }  // false: the object has to respond to cars instead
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

// An object that waits for an event. Only for tools that list these objects; without effect on the game.
class ILevelTimelineListener {
 public:
  // ---- not called by the game yet
  virtual const LevelTimelineSignal& TimeSignal() const = 0;

 protected:
  ~ILevelTimelineListener() = default;
};
