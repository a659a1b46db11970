#pragma once
#include <string>
#include <vector>
#include "engine/animation/Tween.h"
#include "game/race/modes/DGameMode.h"
#include "ui/events/LeaderboardEntry.h"

// A row with a country flag, and a medal for the first three ranks. The player's own row is highlighted.
class LeaderboardFlagRow : public LeaderboardEntry {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void SetUI() override;
  void SetFlag(const OpponentData& driver);
  void WriteScore(engine::Ref<engine::TextLabel> label, const std::string& text) const;

 private:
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

// A single row in which several drivers alternate. Currently only a demo uses it.
class LeaderboardEntryChallengePanel : public LeaderboardEntryEventsPanel {
 public:
  using LeaderboardEntry::Setup;
  void Setup(const Opponent& driver, bool isTakedown, bool stopRotation);  // stopRotation: also removes the additional drivers
  void AddAdditionalPlayerData(const Opponent& driver) { playerDatas.push_back(driver); }
  void ClearAdditionalPlayerData() { playerDatas.clear(); }
  void StartTopPlayersRotation(bool isTakedown);  // alternates between the drivers that were added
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

// A row of the leaderboard popup, with avatar, car and second score.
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
