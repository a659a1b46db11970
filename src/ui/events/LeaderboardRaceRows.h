#pragma once
#include "ui/events/LeaderboardEntry.h"

// Rows of the leaderboards after a race.

// A row of a takedown challenge. Its points and the number of takedowns are shown in turn.
class LeaderboardEntryTakedown : public LeaderboardEntry {
 public:
  using LeaderboardEntry::Setup;
  void Setup(const Opponent& opponentData) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> takedownPointsLabel;
  engine::Ref<engine::TextLabel> takedownCountLabel;
};

// A row of a distance challenge. The distance and the number of checkpoints are shown in turn.
class LeaderboardEntryDistance : public LeaderboardEntry {
 public:
  using LeaderboardEntry::Setup;
  void Setup(const Opponent& opponentData) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> distanceReachedLabel;
  engine::Ref<engine::TextLabel> checkpointsCountLabel;
};

// A row of any other race's result: a car with its finish time.
class LeaderboardEntryPositionBasedRace : public LeaderboardEntry {
 public:
  using LeaderboardEntry::Setup;
  void Setup(engine::Ref<KovraEngine::DriftCar> driftCar, int rank) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> finishTimeLabel;
};
