#pragma once
#include "race/modes/DGameMode.h"
#include "ui/events/LeaderboardEntry.h"

// A row on a board of events and leagues: the first three have medals, everybody their flag, and the player's own row stands out.
class LeaderboardBoardRow : public LeaderboardEntry {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void SetUI() override;
  void SetFlag(const OpponentData& driver);
  void WriteScore(engine::Ref<engine::TextLabel> label, const std::string& text) const;

 private:
  engine::Ref<engine::Image> rankBg, flagImage;
};

// On the short board of a challenge's panel.
class LeaderboardEntryEventsPanel : public LeaderboardBoardRow {
 public:
  using LeaderboardEntry::Setup;
  void Setup(const Opponent& driver, bool isTakedown);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> piBox;
  engine::Ref<engine::TextLabel> scoreLabel;
};

// On the full board: with face and car, and what else the run brought.
class LeaderboardPopupEntry : public LeaderboardBoardRow {
 public:
  using LeaderboardEntry::Setup;
  void Setup(const Opponent& driver, Row<DGameMode> mode);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> piContainer;
  engine::Ref<engine::TextLabel> scorePointsLabel, scoreMetaLabel;
};
