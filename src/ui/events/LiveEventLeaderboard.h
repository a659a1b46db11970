#pragma once
#include "game/meta/events/ChallengeInfo.h"
#include "ui/events/LeaderboardRows.h"

// The first four of a challenge; the player takes the last row when they are further down.
class LiveEventLeaderboard : public engine::RectPart {
 public:
  void InitChallengeLeaderboard(const engine::Shared<ChallengeInfo>& challenge);
  void Declare(engine::Declaration& d) override;

 private:
  static std::array<ChallengeInfo::Player, 4> ArrangeLeaderboardData(const ChallengeInfo& challenge);

  engine::Ref<LeaderboardEntryEventsPanel> leaderboardEntryToClone;
  engine::Ref<engine::SceneObject> carRestrictionsCalendarButton, leaderboardInterimContainer, takedownTargetIcon;
  engine::Ref<engine::TextLabel> leaderboardHeader, pointsUnit;
  std::vector<engine::Ref<LeaderboardEntryEventsPanel>> items;
};
