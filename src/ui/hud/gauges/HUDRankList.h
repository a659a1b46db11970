#pragma once
#include <string>
#include <vector>
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/Transition.h"
#include "ui/hud/Redraw.h"

class DynamicTextHandler;
class OpponentLeaderboardData;
namespace KovraEngine {
class DriftCar;
}

namespace UI {

// A row of the rank list: a car of the race, or an entry of the leaderboard.
class HUDRankListItem : public engine::RectPart {
 public:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  using Entry = engine::Shared<OpponentLeaderboardData>;
  void Bind(Car car);
  void Bind(Entry entry);
  int Rank() const { return mRank; }  // from 1
  void UpdateRank(int rank, Redraw redraw = Redraw::IfChanged);
  Car BoundCar() const { return mCar; }
  void SetAvatarImage(engine::Ref<engine::Texture> texture, bool isResource);  // isResource: it has to be unloaded
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SetAsPlayer(Entry entry);  // entry: null in a race
  void SetAsRaceOpponent();
  void SetAsLeaderboardOpponent(Entry entry);
  void Show(const std::string& name, engine::Color color);
  Car mCar;
  int mRank = -1;
  bool isAvatarResource = false;  // has to be unloaded
  engine::Ref<DynamicTextHandler> m_PlayerName;
  engine::Ref<engine::TextLabel> m_RacePositionText;
  engine::Ref<engine::RawImage> m_AvatarImage;  // may be absent
};

// The ranking of the race, with the leader on top. Rows slide when positions change, but not too often, so that the list stays
// readable. In daily challenges it shows the top of the leaderboard instead.
class HUDRankList : public engine::Component {
 public:
  using Cars = std::vector<engine::Ref<KovraEngine::DriftCar>>;
  void SetupRace(const Cars& cars);
  void SetupDaily();
  void ClearList();
  int PlayerPosition() const;  // as the list shows it, from 1; 0 just after the start, or if it doesn't list the race's cars
  void UpdateListItemRankings();
  void UpdateListItemPositions(Transition transition);
  void EachFrame() override {
    TryUpdateRankings();
    UpdateListItemPositions(Transition::Animated);
  }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void TryUpdateRankings();

 private:
  // For how many s new positions have to last before rows move
  static constexpr float UpdateRateMax = 1.5f;  // until startDuration is over
  static constexpr float UpdateRateMin = .4f;   // later
  static constexpr float MinRaceTime = 2;       // s of race time in which no row moves
  static constexpr float startDuration = 5;     // s of race time in which positions change so often that the list lags behind
  static float GetGameTimeElapsed();            // s of the race
  template <class T> engine::Ref<HUDRankListItem> AddRow(const T& racer);
  void ShowRows();

  std::vector<engine::Ref<HUDRankListItem>> mRankItemList;
  Cars mCars;                 // empty in daily challenges
  float mLastUpdateTime = 0;  // s of race time
  bool mHasBindings = false;
  bool mListItemPositionsDirty = false;  // rows are still sliding
  engine::Ref<HUDRankListItem> m_RankItemPrefab;
  float m_Spacing = 4;  // units
};

}  // namespace UI
