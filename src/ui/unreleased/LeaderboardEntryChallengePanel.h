#pragma once
#include <vector>
#include "engine/animation/Tween.h"
#include "ui/events/LeaderboardRows.h"

// Not used by the game yet.
// A single row of a leaderboard, in which several drivers alternate. The names of members call them additional players or top
// players.
class LeaderboardEntryChallengePanel : public LeaderboardEntryEventsPanel {
 public:
  using LeaderboardEntry::Setup;
  // Shows a driver. isTakedown: scores are takedowns, otherwise distances.
  // stopRotation: false shows the driver until the next change; true ends the alternation and removes the other drivers.
  void Setup(const Opponent& driver, bool isTakedown, bool stopRotation);
  void AddAdditionalPlayerData(const Opponent& driver) { playerDatas.push_back(driver); }
  void ClearAdditionalPlayerData() { playerDatas.clear(); }  // the visible driver stays
  void StartTopPlayersRotation(bool isTakedown);             // alternates between the drivers that were added
  void StopTopPlayerRotation();
  void AtDestruction() override;

 private:
  void ChangeTopPlayerInfo();  // fades out, then shows the next driver
  void ShowNextPlayer();
  bool isTakedownChallenge = false;
  std::vector<Opponent> playerDatas;
  size_t playerDataCurrentIndex = 0;
  engine::Ref<engine::Tween> topPlayersRotationTween;
};
