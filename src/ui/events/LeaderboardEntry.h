#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/meta/events/OpponentData.h"

namespace KovraEngine {
class DriftCar;
}

// The base of all leaderboard rows: rank, name and car of a driver. A template may omit any part except the name. Subclasses add
// scores:
//   LeaderboardRaceRows.h   after a race
//   LeaderboardRows.h       on the Events tab and in the leaderboard popup
//   ui/loading/             before a race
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

  void ChangeVisibleStat();  // if the row has several scores, fades to the next one

  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetScore(int64_t to) { score = to; }
  const std::vector<engine::Ref<engine::CanvasGroup>>& StatCanvasGroups() const { return statCanvasGroups; }

 protected:
  // ---- the driver
  int rank = 0;  // from 1; 0 if the driver has none
  std::string userName;
  bool opponentIsYou = false;    // the row of the player
  Row<DCar> carData;             // null if it is unknown
  Descriptor carVisualOverride;  // the driver's customised car, for subclasses with its picture; may be empty
  int carPIValue = 0;            // performance index; 1 or less if it is unknown
  bool HasCarPI() const { return carPIValue > 1; }
  static int GetCarLevel(Row<DCar> car);  // upgrade level of the player's own car, from 1

  // ---- the scores of drivers from a leaderboard
  int64_t score = 0;                 // points or m
  int64_t metaData = 0;              // a second score: takedowns or checkpoints; 0 if there is none
  std::string PointsText() const;    // the score as a number of points, at least 0
  std::string DistanceText() const;  // the score as a distance, with its unit
  // For rows in which several scores alternate: shows the first one. groups: the scores
  void InitStatCanvasGroups(std::vector<engine::Ref<engine::CanvasGroup>> groups);

  // ---- display
  virtual void SetUI();  // calls the functions below; subclasses leave out what their template lacks
  void SetBg();          // highlights the player's own row
  void SetRankLabel();   // 01 … 09, 10, 1,234
  void SetOpponentLabel();
  void SetCarLabel();
  void SetCarPI();
  void SetMaxRankLabel();  // "1000+", for all ranks from 1000
  // Sets a label's text, in the colour of this row. Does nothing if the template has no such label.
  void Write(engine::Ref<engine::TextLabel> label, const std::string& text) const;

  engine::Ref<engine::Image> bg;
  engine::Ref<engine::TextLabel> rankLabel;
  engine::Ref<engine::TextLabel> opponentNameLabel;
  engine::Ref<engine::TextLabel> carNameLabel;
  engine::Ref<engine::TextLabel> piValueLabel;

 private:
  engine::Ref<engine::RawImage> opponentAvatar;
  std::vector<engine::Ref<engine::CanvasGroup>> statCanvasGroups;  // the scores that alternate, which the code also calls stats
  size_t statVisibleIndex = 0;                                     // index of the visible one
};
