#pragma once
#include <cstddef>
#include <string>
#include <vector>
#include "engine/animation/Tween.h"
#include "game/meta/events/ChallengeInfo.h"
#include "ui/events/LeaderboardRaceRows.h"

// The leaderboard of the results screen: the finishing order, or the leaders of a challenge. In a challenge, each row has two
// scores, such as points and takedowns, which are shown in turn. Some names call them stats.
class RaceEndLeaderboard : public engine::RectPart {
 public:
  using Racers = std::vector<engine::Ref<KovraEngine::DriftCar>>;

  void Clear();                                 // also hides the rows that are copied, so call it before each set-up
  void SetupRegularRace(const Racers& racers);  // shows the first four. racers: in finishing order
  void SetupDailyChallenge(const ChallengeInfo& challenge);
  int leadersCount() const { return int(leaderboardEntries.size()); }  // number of rows, also that of a player below the leaders

  void AtDestruction() override { engine::Kill(alternateTween); }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<LeaderboardEntry> AddEntry(engine::Ref<LeaderboardEntry> entryToClone);
  void AddChallengeEntries(const ChallengeInfo& challenge);
  void AddLeaders(const ChallengeInfo& challenge, size_t count, engine::Ref<LeaderboardEntry> entryToClone);
  void AddHeader(const std::string& text);
  void AlternateDisplayedStat();  // begins to show the scores in turn
  void ShowNextStat();

  // ---- set by the template
  engine::Ref<engine::TextLabel> leaderboardHeader;
  engine::Ref<engine::TextLabel> statHeaderToClone;
  // The rows that are copied, one for each kind of race
  engine::Ref<LeaderboardEntryPositionBasedRace> leaderboardPositionBasedRace;
  engine::Ref<LeaderboardEntryDistance> leaderboardEntryDistance;
  engine::Ref<LeaderboardEntryTakedown> leaderboardEntryTakedown;

  // ---- what is shown
  std::vector<engine::Ref<LeaderboardEntry>> leaderboardEntries;
  std::vector<engine::Ref<engine::TextLabel>> statHeaders;  // headings of the scores, of which one is visible at a time
  size_t currentStatHeaderIndex = 0;
  engine::Ref<engine::Tween> alternateTween;  // runs while the scores alternate
};
