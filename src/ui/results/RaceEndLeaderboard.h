#pragma once
#include <cstddef>
#include <string>
#include <vector>
#include "engine/animation/Tween.h"
#include "game/meta/events/ChallengeInfo.h"
#include "ui/events/LeaderboardRaceRows.h"

// The leaderboard of the results screen: the finishing order, or the leaders of a challenge. In a challenge, each row has two
// scores, such as points and takedowns, which are shown in turn.
class RaceEndLeaderboard : public engine::RectPart {
 public:
  using Racers = std::vector<engine::Ref<KovraEngine::DriftCar>>;
  static constexpr size_t MaxEntries = 4;

  void Clear();                                 // has to be called before each set-up
  void SetupRegularRace(const Racers& racers);  // shows the first four. racers: in finishing order
  void SetupDailyChallenge(const ChallengeInfo& challenge);
  int leadersCount() const { return int(leaderboardEntries.size()); }  // number of rows, also that of a player below the leaders

  void AtDestruction() override { engine::Kill(alternateTween); }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<LeaderboardEntry> AddEntry(engine::Ref<LeaderboardEntry> entryToClone);
  void AddLeaders(const ChallengeInfo& challenge, size_t count, engine::Ref<LeaderboardEntry> entryToClone);
  void AddHeader(const std::string& text);
  void AlternateDisplayedStat();  // begins to show the scores in turn

  engine::Ref<engine::TextLabel> leaderboardHeader;
  engine::Ref<engine::TextLabel> statHeaderToClone;
  // Entries to clone
  engine::Ref<LeaderboardEntryPositionBasedRace> leaderboardPositionBasedRace;
  engine::Ref<LeaderboardEntryDistance> leaderboardEntryDistance;
  engine::Ref<LeaderboardEntryTakedown> leaderboardEntryTakedown;
  std::vector<engine::Ref<LeaderboardEntry>> leaderboardEntries;
  std::vector<engine::Ref<engine::TextLabel>> statHeaders;  // one is visible at a time, together with its scores
  size_t currentStatHeaderIndex = 0;
  engine::Ref<engine::Tween> alternateTween;
};
