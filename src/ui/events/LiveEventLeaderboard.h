#pragma once
#include <array>
#include <vector>
#include "game/meta/events/ChallengeInfo.h"
#include "ui/events/LeaderboardRows.h"

// The top four of a challenge. If the player is fifth or worse, the last row shows the player instead of the fourth.
class LiveEventLeaderboard : public engine::RectPart {
 public:
  void InitChallengeLeaderboard(const engine::Shared<ChallengeInfo>& challenge);
  void Declare(engine::Declaration& d) override;

 private:
  using Players = std::array<ChallengeInfo::Player, 4>;

  void ShowHeader(const ChallengeInfo& challenge, bool isEmpty);
  void AddRows(const ChallengeInfo& challenge);
  // Returns the players in the order of the rows, with placeholders for vacant ranks.
  static Players ArrangeLeaderboardData(const ChallengeInfo& challenge);

  engine::Ref<LeaderboardEntryEventsPanel> leaderboardEntryToClone;
  engine::Ref<engine::SceneObject> carRestrictionsCalendarButton;  // shown while the round runs, if it restricts the cars
  engine::Ref<engine::SceneObject> leaderboardInterimContainer;    // shown as long as no player has a result
  engine::Ref<engine::SceneObject> takedownTargetIcon;
  engine::Ref<engine::TextLabel> leaderboardHeader;
  engine::Ref<engine::TextLabel> pointsUnit;
  std::vector<engine::Ref<LeaderboardEntryEventsPanel>> rows;
};
