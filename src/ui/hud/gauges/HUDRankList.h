#pragma once
#include <optional>
#include <vector>
#include "toolkit/framework/Transition.h"
#include "ui/hud/gauges/HUDRankListItem.h"

namespace KovraEngine {
class DriftCar;
}

namespace UI {

// The ranking of the race, with the leader on top. Rows slide when positions change, but not too often, so that the list stays
// readable. In daily challenges it shows the top of the leaderboard instead.
class HUDRankList : public engine::Component {
 public:
  using Cars = std::vector<engine::Ref<KovraEngine::DriftCar>>;
  void SetupRace(const Cars& cars);
  void SetupDaily();
  void ClearList();
  // As the list shows it, from 1. Empty just after the start, and if the list shows a leaderboard.
  std::optional<int> PlayerPosition() const;
  void TryUpdateRankings();
  void UpdateListItemRankings();
  void UpdateListItemPositions(Transition transition);
  void EachFrame() override {
    TryUpdateRankings();
    UpdateListItemPositions(Transition::Animated);
  }
  void Declare(engine::Declaration& d) override;

 private:
  // Rows move only after new positions have lasted for this time, in s
  static constexpr float UpdateRateMax = 1.5f;  // until startDuration is over
  static constexpr float UpdateRateMin = .4f;   // later

  static constexpr float MinRaceTime = 2;    // s of race time in which no row moves
  static constexpr float startDuration = 5;  // s of race time in which positions change so often that the list lags behind
  static float GetGameTimeElapsed();         // s of the race
  template <class T> engine::Ref<HUDRankListItem> AddRow(const T& racer);
  void ShowRows();
  void SlideRow(HUDRankListItem& row, Transition transition);

  std::vector<engine::Ref<HUDRankListItem>> mRankItemList;
  Cars mCars;                 // empty in daily challenges
  float mLastUpdateTime = 0;  // s of race time
  bool mHasBindings = false;
  bool mListItemPositionsDirty = false;  // rows are still sliding
  engine::Ref<HUDRankListItem> m_RankItemPrefab;
  float m_Spacing = 4;  // units
};

}  // namespace UI
