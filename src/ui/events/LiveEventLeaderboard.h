#pragma once
#include <array>
#include <vector>
#include "game/meta/events/ChallengeInfo.h"
#include "ui/events/LeaderboardRows.h"

// The top four of a challenge. A player with a lower rank takes the last row.
class LiveEventLeaderboard : public engine::RectPart {
 public:
  void InitChallengeLeaderboard(const engine::Shared<ChallengeInfo>& challenge);
  void Declare(engine::Declaration& d) override;

 private:
  // Returns the rows: the top four, with vacant ranks filled in. If the player is lower, the last row shows the player instead.
  static std::array<ChallengeInfo::Player, 4> ArrangeLeaderboardData(const ChallengeInfo& challenge);

  engine::Ref<LeaderboardEntryEventsPanel> leaderboardEntryToClone;
  engine::Ref<engine::SceneObject> carRestrictionsCalendarButton;
  engine::Ref<engine::SceneObject> leaderboardInterimContainer;
  engine::Ref<engine::SceneObject> takedownTargetIcon;
  engine::Ref<engine::TextLabel> leaderboardHeader;
  engine::Ref<engine::TextLabel> pointsUnit;
  std::vector<engine::Ref<LeaderboardEntryEventsPanel>> items;
};
