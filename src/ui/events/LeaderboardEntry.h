#pragma once
#include "engine/interface/Graphics.h"
#include "game/meta/events/OpponentData.h"

namespace KovraEngine {
class DriftCar;
}

// A row of a leaderboard: who, from which place, in which car, and in subclasses a score. Several scores take turns, when the
// board says so.
class LeaderboardEntry : public engine::RectPart {
 public:
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;
  using Opponent = engine::Shared<OpponentLeaderboardData>;

  virtual void Setup(const Opponent& opponentData);
  virtual void Setup(engine::Ref<KovraEngine::DriftCar> driftCar, int rank);
  virtual void Setup(
      int rank, const std::string& userName, Row<DCar> car, const Descriptor& carVisualOverride, int carPI, bool isUserYou);
  void SetScore(int64_t to) { score = to; }
  virtual void SetAvatar(engine::Ref<engine::Texture> texture, bool isResource);
  static int GetCarLevel(Row<DCar> car);  // of the player's own one, from 1

  const std::vector<engine::Ref<engine::CanvasGroup>>& StatCanvasGroups() const { return statCanvasGroups; }
  void ChangeVisibleStat();  // to the next one

  void Declare(engine::Declaration& d) override;

 protected:
  virtual void SetUI();    // all of what follows
  void SetBg();            // the player's own row stands out
  void SetRankLabel();     // 01 … 09, 10, 1,234
  void SetMaxRankLabel();  // 1000+
  void SetOpponentLabel();
  void SetCarLabel();
  void SetCarPI();
  void InitStatCanvasGroups();                                                      // the first one shows
  void Write(engine::Ref<engine::TextLabel> label, const std::string& text) const;  // in the row's colour

  Row<DCar> carData;
  Descriptor carVisualOverride;
  int carPIValue = 0, rank = 0;  // rank from 1
  std::string userName;
  int64_t score = 0, metaData = 0;  // the second score: takedowns, checkpoints
  bool opponentIsYou = false;
  std::vector<engine::Ref<engine::CanvasGroup>> statCanvasGroups;
  engine::Ref<engine::Image> bg;
  engine::Ref<engine::TextLabel> rankLabel, opponentNameLabel, carNameLabel, piValueLabel;

 private:
  engine::Ref<engine::RawImage> opponentAvatar;
  int statVisibleIndex = 0;
};

// Of a takedown challenge, after the race.
class LeaderboardEntryTakedown : public LeaderboardEntry {
 public:
  using LeaderboardEntry::Setup;
  void Setup(const Opponent& opponentData) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> takedownPointsLabel, takedownCountLabel;
};

// Of a distance challenge, after the race.
class LeaderboardEntryDistance : public LeaderboardEntry {
 public:
  using LeaderboardEntry::Setup;
  void Setup(const Opponent& opponentData) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> distanceReachedLabel, checkpointsCountLabel;
};

// A car in the order of the finish, with its time.
class LeaderboardEntryPositionBasedRace : public LeaderboardEntry {
 public:
  using LeaderboardEntry::Setup;
  void Setup(engine::Ref<KovraEngine::DriftCar> driftCar, int rank) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> finishTimeLabel;
};
