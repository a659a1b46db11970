#pragma once
#include <vector>
#include "game/race/track/Triggers.h"

namespace engine {
class TimelineDirector;
}

// Plays the timeline on its object, and triggers other objects at certain times and at the end. Not used by levels yet.
class TriggerTimeline : public Triggerable {
 public:
  struct CuePointTrigger {
    float Time = 0;  // s of the timeline
    std::vector<engine::Ref<Triggerable>> Triggerables;
    bool DidTrigger = false;
    void Declare(engine::Declaration& d);
  };
  bool startDisabled = true;      // deactivates the object until the timeline plays
  bool disableOnStop = true;      // deactivates it again afterwards
  bool disableOnRaceEnd = false;  // stops when the cutscene after the race begins
  std::vector<engine::Ref<Triggerable>> triggerOnComplete;
  std::vector<CuePointTrigger> cuePointTriggers;

  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtFirstFrame() override;
  void EachFrame() override;

 private:
  void OnTimeReached(float time);  // triggers everything that is due by this time
  void OnStopped();                // called when the timeline ends by itself, or because of Reset or Interrupt
  void OnRaceEnd() {
    if (disableOnRaceEnd) Interrupt();
  }
  void Interrupt();

  enum class State {
    Waiting,      // hasn't been triggered yet
    Playing,      // has been triggered
    Complete,     // the timeline has reached its end; it may go on showing its last moment
    Interrupted,  // was stopped by the end of the race
  };
  State state = State::Waiting;
  engine::Ref<engine::TimelineDirector> director;  // null: there is no timeline
};
