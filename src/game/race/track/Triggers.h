#pragma once
#include <string>
#include <vector>
#include "engine/core/Transform.h"
#include "game/race/track/LevelTimeline.h"

class GenericEventNode;

// Something in a level that can be triggered and reset. TriggerActions.h has the effects; this file has the components that pass a
// trigger on.
class Triggerable : public engine::Component {
 public:
  bool m_TriggerOnEnable = false;  // triggers by itself whenever the object is enabled
  virtual void Trigger() = 0;
  virtual void Reset() = 0;
  void Declare(engine::Declaration& d) override;
  void AtEnable() override {
    if (m_TriggerOnEnable) Trigger();
  }
};

// Triggers a list of other objects, in order. Objects must not trigger each other in a circle.
class Triggerer : public Triggerable {
 public:
  std::vector<engine::Ref<Triggerable>> m_Triggerables;  // may contain null
  void Trigger() override { TriggerTriggerables(); }
  void Reset() override { ResetTriggerables(); }
  void Declare(engine::Declaration& d) override;

 protected:
  void TriggerTriggerables();
  void ResetTriggerables();
};

// Trigger or reset all objects in a list, which may contain null.
void TriggerAll(const std::vector<engine::Ref<Triggerable>>& list);
void ResetAll(const std::vector<engine::Ref<Triggerable>>& list);

// The same as Triggerer, but registered, so that levels can contain it.
class TriggerRelay : public Triggerer {};

// Moves to a position on the road ahead of the player before it triggers its list, so that the effect is always visible.
class TriggerAheadOfPlayer : public Triggerer {
 public:
  float m_LeadDistance = 300;  // m
  void Trigger() override;
  void Declare(engine::Declaration& d) override;
};

// Triggered by event nodes (GenericEventNode) whose targetID equals m_NodeId. On a track piece, both ids end with the piece's
// number.
class NodeTriggerer : public Triggerer {
 public:
  std::string m_NodeId;
  const std::string& NodeId() const { return m_NodeId; }
  void Declare(engine::Declaration& d) override;
};

// Triggered once the player has covered a distance on a fixed track.
class DistanceTriggerer : public Triggerer {
 public:
  float m_Distance = 0;  // distance from the start in m; below 0: from the finish
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  bool mTriggered = false;
};

// Triggered at a time of the level's timeline. While the timeline is in use, disables the event nodes that would trigger the same
// objects when cars pass.
class LevelTimeTriggerer : public Triggerer, public ILevelTimelineListener {
 public:
  LevelTimelineSignal signal;
  std::vector<engine::Ref<GenericEventNode>> disableEventNodes;  // not used by levels yet
  const LevelTimelineSignal& TimeSignal() const override { return signal; }
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;
  void AtDestruction() override { AtDisable(); }

 private:
  void OnTimeEvent(float) { Trigger(); }
};

// Passes a trigger on after a delay. Another trigger during the delay restarts it.
class TriggerDelay : public Triggerer {
 public:
  float m_Delay = 0;               // s; 0: immediately
  bool m_UseUnscaledTime = false;  // unaffected by slow motion; not used by levels yet
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  bool mTriggered = false;  // the delay is running
  float mDelayTimer = 0;    // remaining s
};

// ---- not used by the game yet

// For interactive scenes: triggered by a tap or a click. See --demo road.
class TriggerOnClick : public Triggerer {
 public:
  bool m_ResetBeforeTrigger = true;
  int m_MouseButtonIndex = 0;  // below 0: any
  int m_TouchIndex = 0;        // below 0: any
  void Trigger() override;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  bool IsClicked() const;
};

// Passes a trigger on several times: immediately, and then at intervals.
class TriggerRepeater : public Triggerer {
 public:
  bool m_UseUnscaledTime = false;
  int m_Count = 1;         // total number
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
