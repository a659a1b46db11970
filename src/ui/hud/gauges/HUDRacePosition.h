#pragma once
#include <cmath>
#include "ui/hud/HUDStrings.h"
#include "ui/hud/IHUDInitialize.h"
#include "ui/hud/gauges/HUDScoreTarget.h"

namespace UI {

class HUDRankList;

// The player's position and the number of cars, such as 03 of 08, shown by the HUDScoreTarget on the same object. The display
// punches when a position is gained. It changes only at intervals, so that two cars side by side don't make it flicker; with a rank
// list, it changes together with the list.
class HUDRacePosition : public engine::Component, public IHUDInitialize {
 public:
  void Initialize() override;
  void FollowRankList(engine::Ref<HUDRankList> list);         // shows the same position as the list; null: independent
  void OnRacePositionChanged(int position, int totalRacers);  // from 1; shown at the next interval

  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnHudEvent(const EngineHUDEvent& event);
  void UpdateImmediately();  // reads the position from the race
  void UpdateScoreValue();   // shows the current value, or the position in the rank list

  HUDStrings mStrings{99, "00"};
  engine::Ref<HUDScoreTarget> mScoreTarget;
  engine::Ref<HUDRankList> mRankList;
  ScoreTarget mCurrentValue;            // Score: position from 1; Target: number of cars. Possibly not on display yet
  bool mInitialized = false;            // the widget may be active before its first race
  double mLastUpdateCheck = -INFINITY;  // real time in s at which the last update interval began
  float m_MinUpdateInterval = .25f;     // s
};

}  // namespace UI
