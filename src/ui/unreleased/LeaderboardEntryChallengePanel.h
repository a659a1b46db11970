#pragma once
#include <vector>
#include "engine/animation/Tween.h"
#include "ui/events/LeaderboardRows.h"

// Not used by the game yet.
// A single row in which several drivers alternate. In names, they are called additional players or top players.
class LeaderboardEntryChallengePanel : public LeaderboardEntryEventsPanel {
 public:
  using LeaderboardEntry::Setup;
  // Shows a driver. stopRotation: the driver stays, and all additional ones are removed
  void Setup(const Opponent& driver, bool isTakedown, bool stopRotation);
  void AddAdditionalPlayerData(const Opponent& driver) { playerDatas.push_back(driver); }
  void ClearAdditionalPlayerData() { playerDatas.clear(); }  // the visible driver stays
  void StartTopPlayersRotation(bool isTakedown);             // alternates between the drivers that were added
  void StopTopPlayerRotation();
  void AtDestruction() override;

 private:
  void ChangeTopPlayerInfo();
  void ShowNextPlayer();
  bool isTakedownChallenge = false;
  std::vector<Opponent> playerDatas;
  size_t playerDataCurrentIndex = 0;
  engine::Ref<engine::Tween> topPlayersRotationTween;
};
