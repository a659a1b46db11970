#pragma once
#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>
#include "game/data/races/DRace.h"
#include "toolkit/framework/UIModule.h"
#include "ui/loading/LoadingLeaderboardEntries.h"

class ChainEventInfo;

namespace UI {

class HotTipsCarousel;

// Information about a race while it loads: mode, objective and track, and the opponents or the challenge's leaderboard.
class LoadingRaceModule : public UIModule {
 public:
  static constexpr size_t maxOpponentsShown = 5;
  void SetupData(Row<DRace> to) { race = to; }  // has to be called before the module opens
  void Clear();                                 // removes all rows
  void EachFrame() override;                    // in portrait, keeps the texts above the list of drivers
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  struct DriverInfo {
    int rank = -1;  // -1: none
    std::string name;
    Row<DCar> car;
    DGhost::Descriptor descriptor;
    int performanceIndex = 0;
    int64_t score = -1;  // -1: none
    bool isYou = false;
  };
  void ShowRace();
  void ShowChainRace(const ChainEventInfo& chain);
  void ShowPlayer();
  void ShowOpponents();
  void ShowCountOfOthers(size_t count);  // the number of opponents who aren't listed
  void ShowLeaderboard();                // the top three of a challenge
  void ShowHeader();
  engine::Ref<LoadingLeaderboardEntry> AddRow(const DriverInfo& driver);
  void AddGhosts(const std::vector<engine::Shared<DGhost>>& ghosts);  // adds up to maxOpponentsShown
  void AddNamedOpponent(RaceOpponent& opponent);                      // adds a driver from the data sheets, not a recorded one

  engine::Ref<engine::Image> icon;
  engine::Ref<engine::Image> levelImage;
  engine::Ref<engine::TextLabel> nameLabel;
  engine::Ref<engine::TextLabel> raceDescription;
  engine::Ref<engine::TextLabel> leaderboardLabel;
  engine::Ref<engine::TextLabel> scoreLabel;
  engine::Ref<engine::TextLabel> txtTooManyRacers;  // how many opponents aren't listed
  engine::Ref<engine::RectTransform> texts;
  engine::Ref<engine::RectTransform> drivers;
  engine::Ref<engine::RectTransform> playersContainer;
  engine::Ref<HotTipsCarousel> hotTips;
  engine::Ref<LoadingLeaderboardEntryPlayer> playerEntry;
  engine::Ref<LoadingLeaderboardEntry> entryToClone;
  std::vector<engine::Ref<LoadingLeaderboardEntry>> entries;

  Row<DRace> race;
  engine::Shared<ChallengeInfo> currentChallenge;  // null unless the race is a challenge
  bool isTakedownChallenge = false;
};

}  // namespace UI
