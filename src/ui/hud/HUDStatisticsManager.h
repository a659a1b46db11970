#pragma once
#include <string>
#include "engine/core/OrderedMap.h"
#include "game/data/races/DStatsTracking.h"
#include "game/race/session/GameEvents.h"
#include "ui/hud/HUDStatistic.h"

namespace UI {

// A column of labels for the player's current feats: drifts, jumps, near misses. The race reports the total of each statistic. When
// a total is large enough, its label waits until no other label is moving, appears, counts up, and disappears shortly after the
// last change.
class HUDStatisticsManager : public engine::Component {
 public:
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  // When a feat began. Its label appears only if the feat lasts long enough.
  struct FirstReport {
    float time = 0;   // s of game time
    float total = 0;  // the race's total
  };
  struct StatQueueItem {  // a statistic; its label is shown, or waits until another label has moved
    engine::Row<DStatsTracking> Stat;
    float Value = 0;        // the race's total
    float ValueOffset = 0;  // the label shows Value minus this
    float lifeTime = 0;     // s left
    bool Expired() const { return lifeTime <= 0; }
    void ResetLifeTime() { lifeTime = Stat->lifeTime; }
  };
  void OnHudEvent(const EngineHUDEvent& event);
  void UpdateTotal(engine::Row<DStatsTracking> stat, float total);
  bool ReportIsWorthShowing(const DStatsTracking& stat, float total);  // also stores the first report
  void StartShowing(engine::Row<DStatsTracking> stat, float total);
  void UpdateValue(StatQueueItem& item, HUDStatistic& label);
  void ShowLabel(HUDStatistic& label);
  void HideLabel(HUDStatistic& label);
  template <class F> void EachVisibleLabel(F call);

  engine::Ref<HUDStatistic> HUDStatisticsTemplate;
  // By the id of the statistic
  engine::OrderedMap<std::string, engine::Ref<HUDStatistic>> HUDStatistics;
  engine::OrderedMap<std::string, FirstReport> firstReports;
  engine::OrderedMap<std::string, StatQueueItem> statsOnScreen;  // also contains statistics that still wait
  bool animationInProgress = false;
};

}  // namespace UI
