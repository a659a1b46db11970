#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/meta/events/OpponentData.h"

namespace KovraEngine {
class DriftCar;
}

// A row of a leaderboard: rank, name and car of a driver. Subclasses add scores, which some names call stats; if there are several,
// ChangeVisibleStat alternates between them.
class LeaderboardEntry : public engine::RectPart {
 public:
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;
  using Opponent = engine::Shared<OpponentLeaderboardData>;

  // Shows a driver from a leaderboard of the server.
  virtual void Setup(const Opponent& opponentData);
  // Shows a car of the current race.
  virtual void Setup(engine::Ref<KovraEngine::DriftCar> driftCar, int rank);
  // Shows any driver, without avatar and score.
  virtual void Setup(
      int rank, const std::string& userName, Row<DCar> car, const Descriptor& carVisualOverride, int carPI, bool isUserYou);
  // isResource: one of the game's own images, not one from the web; only LoadingLeaderboardEntry needs to know.
  virtual void SetAvatar(engine::Ref<engine::Texture> texture, bool isResource);

  void ChangeVisibleStat();  // fades to the next score

  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetScore(int64_t to) { score = to; }
  const std::vector<engine::Ref<engine::CanvasGroup>>& StatCanvasGroups() const { return statCanvasGroups; }

 protected:
  virtual void SetUI();    // shows the data, with the functions below; subclasses leave out what their template lacks
  void SetBg();            // highlights the player's own row
  void SetRankLabel();     // 01 … 09, 10, 1,234
  void SetMaxRankLabel();  // "1000+", for all ranks from 1000
  void SetOpponentLabel();
  void SetCarLabel();
  void SetCarPI();
  void InitStatCanvasGroups();  // shows the first score
  // Sets a label's text, in the colour of this row.
  void Write(engine::Ref<engine::TextLabel> label, const std::string& text) const;
  bool HasCarPI() const { return carPIValue > 1; }
  static int GetCarLevel(Row<DCar> car);  // upgrade level of the player's own car, from 1
  std::string PointsText() const;         // the score as a number of points, at least 0
  std::string DistanceText() const;       // the score as a distance, with its unit

  Row<DCar> carData;
  Descriptor carVisualOverride;  // the driver's customised car, for subclasses with its picture; may be empty
  int carPIValue = 0;            // performance index; 1 or less if it is unknown
  int rank = 0;                  // from 1; 0 if the driver has none
  std::string userName;
  int64_t score = 0;
  int64_t metaData = 0;                                            // the second score: takedowns or checkpoints; 0 if there is none
  bool opponentIsYou = false;                                      // the row of the player
  std::vector<engine::Ref<engine::CanvasGroup>> statCanvasGroups;  // the scores; subclasses set them before Setup
  engine::Ref<engine::Image> bg;
  engine::Ref<engine::TextLabel> rankLabel;
  engine::Ref<engine::TextLabel> opponentNameLabel;
  engine::Ref<engine::TextLabel> carNameLabel;
  engine::Ref<engine::TextLabel> piValueLabel;

 private:
  engine::Ref<engine::RawImage> opponentAvatar;
  size_t statVisibleIndex = 0;  // index of the visible score in statCanvasGroups
};

// A row on the leaderboard of a takedown challenge, after the race.
class LeaderboardEntryTakedown : public LeaderboardEntry {
 public:
  using LeaderboardEntry::Setup;
  void Setup(const Opponent& opponentData) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> takedownPointsLabel;
  engine::Ref<engine::TextLabel> takedownCountLabel;
};

// A row on the leaderboard of a distance challenge, after the race.
class LeaderboardEntryDistance : public LeaderboardEntry {
 public:
  using LeaderboardEntry::Setup;
  void Setup(const Opponent& opponentData) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> distanceReachedLabel;
  engine::Ref<engine::TextLabel> checkpointsCountLabel;
};

// A row of a race's result: a car with its finish time.
class LeaderboardEntryPositionBasedRace : public LeaderboardEntry {
 public:
  using LeaderboardEntry::Setup;
  void Setup(engine::Ref<KovraEngine::DriftCar> driftCar, int rank) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> finishTimeLabel;
};
