#pragma once
#include "ui/hud/HUDStrings.h"
#include "ui/hud/IHUDInitialize.h"
#include "ui/hud/gauges/HUDScoreTarget.h"

namespace UI {

// The player's place and the number of cars: 03 of 08, on the counter of its object. It jumps when a place was gained.
// Changes show at the next tick, so that two cars side by side don't make it flicker.
class HUDRacePosition : public engine::Component, public IHUDInitialize {
 public:
  void Initialize() override;
  void UpdateImmediately();
  void UpdateScoreValue();
  void OnRacePositionChanged(int position, int totalRacers);  // from 1
  void OnHudEvent(const EngineHUDEvent& event);

  void AtEnable() override { UpdateImmediately(); }
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  HUDStrings mStrings{99, "00"};
  engine::Ref<HUDScoreTarget> mScoreTarget;
  ScoreTarget mCurrentValue;
  bool mInitialized = false, mForceUpdateNextInterval = false;
  double mLastUpdateCheck = -999;    // s of real time, of the last tick
  float m_MinUpdateInterval = .25f;  // s
};

}  // namespace UI
