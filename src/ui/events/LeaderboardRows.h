#pragma once
#include "engine/animation/Tween.h"
#include "game/race/modes/DGameMode.h"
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

// The same for a row of its own, in which several drivers take turns.
class LeaderboardEntryChallengePanel : public LeaderboardEntryEventsPanel {
 public:
  using LeaderboardEntry::Setup;
  void Setup(const Opponent& driver, bool isTakedown, bool stopRotation);  // stop: forgets the others
  void AddAdditionalPlayerData(const Opponent& driver) { playerDatas.push_back(driver); }
  void ClearAdditionalPlayerData() { playerDatas.clear(); }
  void StartTopPlayersRotation(bool isTakedown);  // of those that were added
  void StopTopPlayerRotation();
  void AtDestruction() override;

 private:
  void ChangeTopPlayerInfo();
  void ShowNextPlayer();
  bool isTakedownChallenge = false;
  std::vector<Opponent> playerDatas;
  size_t playerDataCurrentIndex = 0;
  engine::Ref<engine::Tween> topPlayersRotationTween;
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
