#pragma once
#include "game/data/races/DRace.h"
#include "toolkit/framework/UIModule.h"
#include "ui/loading/LoadingLeaderboardEntries.h"

namespace UI {

class HotTipsCarousel;

// What a player learns while a race loads: how it is won, where, and against whom, or whose score it is about.
class LoadingRaceModule : public UIModule {
 public:
  static constexpr size_t maxOpponentsShown = 5;
  void SetupData(Row<DRace> to) { race = to; }
  void Clear();               // its rows
  void EachFrame() override;  // on an upright screen its texts stand on the list of drivers
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  void ShowRace();
  bool ShowChainRace();  // false: there is none to come
  void ShowPlayer();
  void ShowOpponents();
  void ShowLeaderboard();  // of a challenge: the first three
  void ShowHeader();
  engine::Ref<LoadingLeaderboardEntry> AddRow(
      int rank, const std::string& name, Row<DCar> car, const DGhost::Descriptor& look, int pi, int64_t score, bool isYou = false);
  engine::Ref<LoadingLeaderboardEntry> AddRow(const engine::Shared<RaceOpponent>& opponent);

  engine::Ref<engine::Image> icon, levelImage;
  engine::Ref<engine::TextLabel> nameLabel, raceDescription, leaderboardLabel, scoreLabel, txtTooManyRacers;
  engine::Ref<engine::RectTransform> texts, drivers, playersContainer;
  engine::Ref<HotTipsCarousel> hotTips;
  engine::Ref<LoadingLeaderboardEntryPlayer> playerEntry;
  engine::Ref<LoadingLeaderboardEntry> entryToClone;
  std::vector<engine::Ref<LoadingLeaderboardEntry>> entries;

  Row<DRace> race;
  engine::Shared<ChallengeInfo> currentChallenge;  // none: the race isn't one
  bool isTakedownChallenge = false;
};

}  // namespace UI
