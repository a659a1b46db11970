#pragma once
#include <string>
#include "game/race/modes/DGameMode.h"
#include "ui/events/LeaderboardEntry.h"

// Rows of the leaderboards outside of races. Those after a race are in LeaderboardRaceRows.h.

// The base of both rows: a country flag, a medal for the first three ranks, and coloured texts in the player's own row.
class LeaderboardFlagRow : public LeaderboardEntry {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void SetUI() override;
  void SetFlag(const OpponentData& driver);
  // Sets a label's text, in the colour of this row. Write of the base class has colours for another background.
  void WriteScore(engine::Ref<engine::TextLabel> label, const std::string& text) const;

 private:
  void SetColors();
  engine::Color TextColor() const;
  void ShowMedal();

  engine::Ref<engine::Image> rankBg;
  engine::Ref<engine::Image> flagImage;
};

// A row of the short leaderboard on a challenge's panel.
class LeaderboardEntryEventsPanel : public LeaderboardFlagRow {
 public:
  using LeaderboardEntry::Setup;
  void Setup(const Opponent& driver, bool isTakedown);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> piBox;
  engine::Ref<engine::TextLabel> scoreLabel;
};

// A row of the whole leaderboard, in its popup. It also shows the avatar, the car and, in challenges, a second score: the number of
// takedowns or checkpoints.
class LeaderboardPopupEntry : public LeaderboardFlagRow {
 public:
  using LeaderboardEntry::Setup;
  void Setup(const Opponent& driver, Row<DGameMode> mode);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> piContainer;
  engine::Ref<engine::TextLabel> scorePointsLabel;
  engine::Ref<engine::TextLabel> scoreMetaLabel;
};
