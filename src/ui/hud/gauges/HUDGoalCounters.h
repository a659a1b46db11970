#pragma once
#include <string>
#include "game/data/races/DStatsTracking.h"
#include "ui/hud/HUDStrings.h"
#include "ui/hud/IHUDInitialize.h"
#include "ui/hud/gauges/HUDScoreTarget.h"

// Counters for what the player has reached and what the race requires. Each uses the HUDScoreTarget on its object for display.
namespace UI {

// Takedowns done and required. Unlike the counters below, its HUDScoreTarget polls the value, so it needs no events.
class HUDTakedownCounter : public engine::Component, public IHUDInitialize {
 public:
  void Initialize() override;

 private:
  static ScoreTarget GetTakedownsData();
  void OnValueChanged();
  engine::Ref<HUDScoreTarget> mScoreTarget;
  HUDStrings mStrings{99, "00"};
};

// A counter for a statistic of the race. The label is the statistic's name. Plays an effect when the target is reached. Derived
// classes call Show when an event reports a new value.
class HUDGoalCounter : public engine::Component, public IHUDInitialize {
 public:
  void Initialize() override;

 protected:
  virtual void OnHudEvent(const EngineHUDEvent& event) = 0;
  virtual engine::Row<DStatsTracking> MeasuredStat() const = 0;
  virtual int Required() const = 0;
  virtual std::string FormatValue(int value) const = 0;
  void Show(ScoreTarget value);

 private:
  engine::Ref<HUDScoreTarget> mScoreTarget;
  ScoreTarget mCurrentValue;
  bool mTargetReached = false;
};

// Time in the air. Its values are hundredths of a second.
class HUDAirtimeCounter : public HUDGoalCounter {
 public:
  // Converts seconds to whole hundredths, rounded down so that no counter reaches a target too early.
  static int Hundredths(float seconds) { return int(seconds / .01f); }  // not * 100, which would give 52 for .53

 protected:
  void OnHudEvent(const EngineHUDEvent& event) override;
  engine::Row<DStatsTracking> MeasuredStat() const override;
  int Required() const override;
  std::string FormatValue(int value) const override;
};

// Points for destroyed objects.
class HUDDestructionCounter : public HUDGoalCounter {
 protected:
  void OnHudEvent(const EngineHUDEvent& event) override;
  engine::Row<DStatsTracking> MeasuredStat() const override;
  int Required() const override;
  std::string FormatValue(int value) const override { return mStrings.Get(value); }

 private:
  HUDStrings mStrings{100, "0"};
};

}  // namespace UI
