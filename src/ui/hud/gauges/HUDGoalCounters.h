#pragma once
#include "game/data/races/DStatsTracking.h"
#include "ui/hud/HUDStrings.h"
#include "ui/hud/IHUDInitialize.h"
#include "ui/hud/gauges/HUDScoreTarget.h"

// What a race asks for, against what the player has of it. Each stands beside a HUDScoreTarget, which shows it.
namespace UI {

// Takedowns done and required.
class HUDTakedownCounter : public engine::Component, public IHUDInitialize {
 public:
  void Initialize() override;
  static ScoreTarget GetTakedownsData();
  void AtDisable() override;

 private:
  void OnValueChanged();
  engine::Ref<HUDScoreTarget> mScoreTarget;
  HUDStrings mStrings{99, "00"};
};

// Something that the race measures, with a moment of joy when there is enough of it.
class HUDGoalCounter : public engine::Component, public IHUDInitialize {
 public:
  void Initialize() override;
  virtual void OnHudEvent(const EngineHUDEvent& event) = 0;

 protected:
  virtual engine::Row<DStatsTracking> Measured() const = 0;
  virtual int Required() const = 0;
  virtual std::string TextOf(int value) const = 0;
  void Show(ScoreTarget value);

 private:
  engine::Ref<HUDScoreTarget> mScoreTarget;  // may be absent
  ScoreTarget mCurrentValue;
  bool mTargetReached = false;
};

// Seconds in the air, in hundredths.
class HUDAirtimeCounter : public HUDGoalCounter {
 public:
  static engine::Row<DStatsTracking> Stat();
  void OnHudEvent(const EngineHUDEvent& event) override;

 protected:
  engine::Row<DStatsTracking> Measured() const override { return Stat(); }
  int Required() const override;
  std::string TextOf(int value) const override;
};

// Points for what was smashed.
class HUDDestructionCounter : public HUDGoalCounter {
 public:
  static engine::Row<DStatsTracking> Stat();
  void OnHudEvent(const EngineHUDEvent& event) override;

 protected:
  engine::Row<DStatsTracking> Measured() const override { return Stat(); }
  int Required() const override;
  std::string TextOf(int value) const override { return mStrings.Get(value); }

 private:
  HUDStrings mStrings{100, "0"};
};

}  // namespace UI
