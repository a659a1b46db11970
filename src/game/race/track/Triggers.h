#pragma once
#include "engine/core/Transform.h"
#include "game/race/track/LevelTimeline.h"

class GenericEventNode;

// What a level can set off, and put back as it was. Actions stand in TriggerActions.h, what passes a trigger on here.
class Triggerable : public engine::Component {
 public:
  bool m_TriggerOnEnable = false;  // by itself, whenever it is switched on
  virtual void Trigger() = 0;
  virtual void Reset() = 0;
  void Declare(engine::Declaration& d) override;
  void AtEnable() override {
    if (m_TriggerOnEnable) Trigger();
  }
};

// Sets off others, in their order. They must not lead back to it.
class Triggerer : public Triggerable {
 public:
  std::vector<engine::Ref<Triggerable>> m_Triggerables;  // may have gaps
  void Trigger() override { TriggerTriggerables(); }
  void Reset() override { ResetTriggerables(); }
  void Declare(engine::Declaration& d) override;

 protected:
  virtual void TriggerTriggerables();
  virtual void ResetTriggerables();
};

class TriggerRelay : public Triggerer {};

// Comes to a place down the road from the player first: for what everybody shall see, wherever he is.
class TriggerAheadOfPlayer : public Triggerer {
 public:
  float m_LeadDistance = 300;  // m
  void Trigger() override;
  void Declare(engine::Declaration& d) override;
};

// Goes off when an event of its id comes; on a track piece, the id ends with the piece's number.
class NodeTriggerer : public Triggerer {
 public:
  std::string m_NodeId;
  const std::string& NodeId() const { return m_NodeId; }
  void Declare(engine::Declaration& d) override;
};

// Goes off once the player has come so far on a fixed track.
class DistanceTriggerer : public Triggerer {
 public:
  float m_Distance = 0;  // m from the start; below 0: before the finish
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  bool mTriggered = false;
};

// Goes off at a time of the level's timeline, where that runs; then the event nodes that do the same for cars are off.
class LevelTimeTriggerer : public Triggerer, public ILevelTimelineListener {
 public:
  LevelTimelineSignal signal;
  std::vector<engine::Ref<GenericEventNode>> disableEventNodes;
  const LevelTimelineSignal& TimeSignal() const override { return signal; }
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;
  void AtDestruction() override { AtDisable(); }

 private:
  void OnTimeEvent(float) { Trigger(); }
};

// For scenes that somebody looks at: a tap or click sets it off.
class TriggerOnClick : public Triggerer {
 public:
  bool m_ResetBeforeTrigger = true;
  int m_MouseButtonIndex = 0, m_TouchIndex = 0;  // below 0: any
  void Trigger() override;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  bool IsClicked() const;
};

// Passes a trigger on after a while. Another one meanwhile begins the wait anew.
class TriggerDelay : public Triggerer {
 public:
  bool m_UseUnscaledTime = false;  // doesn't slow down with the game
  float m_Delay = 0;               // s; 0: at once
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  bool mTriggered = false;  // and waiting
  float mDelayTimer = 0;    // s left
};

// Passes a trigger on several times: at once, and then at intervals.
class TriggerRepeater : public Triggerer {
 public:
  bool m_UseUnscaledTime = false;
  int m_Count = 1;         // in all
  float m_Interval = .1f;  // s; 0: every frame
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void Fire();
  int mRepeatsRemaining = 0;
  float mIntervalTimer = 0;  // s
};

// Plays the timeline on its object, and sets others off at certain times of it and at its end.
class TriggerTimeline : public Triggerable {
 public:
  struct CuePointTrigger {
    float Time = 0;  // s of the timeline
    std::vector<engine::Ref<Triggerable>> Triggerables;
    bool DidTrigger = false;
    void Declare(engine::Declaration& d);
  };
  bool startDisabled = true, disableOnStop = true;  // its object is switched off meanwhile
  bool disableOnRaceEnd = false;                    // stops when the scene after the race begins
  std::vector<engine::Ref<Triggerable>> triggerOnComplete;
  std::vector<CuePointTrigger> cuePointTriggers;

  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtFirstFrame() override;
  void EachFrame() override;
  void AtDestruction() override;

 private:
  void Reach(float time);
  void OnStopped();
  void OnRaceEnd() {
    if (disableOnRaceEnd) Interrupt();
  }
  void Interrupt();
  engine::Ref<engine::TimelineDirector> director;  // none: it plays nothing
  bool isTriggered = false, isInterrupted = false, isComplete = false;
};
