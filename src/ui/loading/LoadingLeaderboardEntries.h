#pragma once
#include "game/meta/events/ChallengeInfo.h"
#include "ui/events/LeaderboardEntry.h"

// A row of the loading screen, with what the player should know of a driver before the race.
class LoadingLeaderboardEntry : public LeaderboardEntry {
 public:
  using LeaderboardEntry::Setup;
  void SetChallengeData(engine::Shared<ChallengeInfo> challenge, int64_t challengeScore);  // for the next Setup; below 1: no score
  void SetAvatar(engine::Ref<engine::Texture> texture, bool isResource) override;
  void Declare(engine::Declaration& d) override;

 protected:
  void SetUI() override;
  bool HasScore() const { return challengeInfo && score > 0; }
  engine::Shared<ChallengeInfo> challengeInfo;  // none: a race without a score

 private:
  engine::Ref<engine::Image> carRarityIcon, modeIcon;
  engine::Ref<engine::TextLabel> carLevelLabel, scoreLabel;
};

// The player's own, larger, with a picture of the car. Before a challenge it tells the best run so far, and which place that has.
class LoadingLeaderboardEntryPlayer : public LoadingLeaderboardEntry {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void SetUI() override;

 private:
  engine::Ref<engine::RawImage> carThumb;
  engine::Ref<engine::Image> bestPB;  // the sign of a record
};
