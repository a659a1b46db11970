#pragma once
#include <cstdint>
#include "game/meta/events/ChallengeInfo.h"
#include "ui/events/LeaderboardEntry.h"

// A row of the loading screen, with information about a driver.
class LoadingLeaderboardEntry : public LeaderboardEntry {
 public:
  // Has to be called before Setup. Scores below 1 aren't shown.
  void SetChallengeData(engine::Shared<ChallengeInfo> challenge, int64_t challengeScore);
  void SetAvatar(engine::Ref<engine::Texture> texture, bool isResource) override;
  void Declare(engine::Declaration& d) override;

 protected:
  void SetUI() override;
  bool HasScore() const { return challengeInfo && score > 0; }

 private:
  void ShowScore();
  void ShowCarLevel();
  engine::Shared<ChallengeInfo> challengeInfo;  // null for races without a score
  // A template may omit any of these parts.
  engine::Ref<engine::Image> carRarityIcon;
  engine::Ref<engine::Image> modeIcon;
  engine::Ref<engine::TextLabel> carLevelLabel;
  engine::Ref<engine::TextLabel> scoreLabel;
};

// The player's own row, larger and with a picture of the car. Before a challenge it shows the best score so far, and its rank.
class LoadingLeaderboardEntryPlayer : public LoadingLeaderboardEntry {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void SetUI() override;

 private:
  engine::Ref<engine::RawImage> carThumb;
  engine::Ref<engine::Image> bestPB;  // badge of a personal best
};
