#pragma once
#include <cmath>
#include "ui/hud/HUDStrings.h"
#include "ui/hud/IHUDInitialize.h"
#include "ui/hud/gauges/HUDScoreTarget.h"

namespace UI {

class HUDRankList;

// The player's position and the number of cars, such as 03 of 08, shown by the HUDScoreTarget on the same object. The display
// punches when a position is gained. Rapid changes wait for the next interval, so that two cars side by side don't make it flicker.
class HUDRacePosition : public engine::Component, public IHUDInitialize {
 public:
  void Initialize() override;
  void FollowRankList(engine::Ref<HUDRankList> list);  // shows the same position as the list; null: independent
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
  engine::Ref<HUDRankList> mRankList;
  ScoreTarget mCurrentValue;
  bool mInitialized = false;
  bool mForceUpdateNextInterval = false;  // a change is waiting
  double mLastUpdateCheck = -INFINITY;    // s of real time
  float m_MinUpdateInterval = .25f;       // s
};

}  // namespace UI
