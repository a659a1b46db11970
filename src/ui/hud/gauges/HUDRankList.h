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
  // Returns the position that the list shows, from 1. Empty just after the start, and if the list shows a leaderboard.
  std::optional<int> PlayerPosition() const;
  void TryUpdateRankings();                             // calls UpdateListItemRankings if the new order has lasted long enough
  void UpdateListItemRankings();                        // changes the ranks at once; the rows then slide to their new places
  void UpdateListItemPositions(Transition transition);  // moves the rows to the places of their ranks
  void EachFrame() override {
    TryUpdateRankings();
    UpdateListItemPositions(Transition::Animated);
  }
  void Declare(engine::Declaration& d) override;

 private:
  // A new order has to last for a while before the rows move; longer at the start, where positions change often. In s of race time
  static constexpr float MinRaceTime = 2;       // no row moves before this time
  static constexpr float startDuration = 5;     // the start is over after this time
  static constexpr float UpdateRateMax = 1.5f;  // how long a new order has to last at the start
  static constexpr float UpdateRateMin = .4f;   // how long it has to last later

  static float GetGameTimeElapsed();                                       // s of the race
  template <class T> engine::Ref<HUDRankListItem> AddRow(const T& racer);  // racer: a car, or an entry of the leaderboard
  void ShowRows();
  bool SlideRow(HUDRankListItem& row, Transition transition);  // true if the row hasn't arrived yet

  std::vector<engine::Ref<HUDRankListItem>> mRankItemList;
  Cars mCars;                            // empty in daily challenges
  float mLastUpdateTime = 0;             // race time in s at which the list last matched the cars' order in the race
  bool mListItemPositionsDirty = false;  // rows are still sliding
  engine::Ref<HUDRankListItem> m_RankItemPrefab;
  float m_Spacing = 4;  // units
};

}  // namespace UI
