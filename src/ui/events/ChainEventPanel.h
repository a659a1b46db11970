#pragma once
#include "ui/events/EventPanel.h"

class ChainEventInfo;
class ChainEventProgressData;
class HelpShiftInfoButton;

// The row of one race in a chain event, with the player's score.
class ChainRaceEntry : public engine::RectPart {
 public:
  void Setup(int raceRank, const ChainEventProgressData& race);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Image> background;
  engine::Ref<engine::TextLabel> raceIndexLabel, raceNameLabel, racePBLabel, raceScoreLabel;  // PB: personal best
  engine::Ref<engine::SceneObject> racePBIcon;
};

// The panel of a chain event, whose race scores add up to prizes: shows the prizes, the next race and the scores so far.
class ChainEventPanel : public EventPanel {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void ShowEvent() override;
  void ResetUI() override;

 private:
  void ShowLocked(const ChainEventInfo& chain);
  void ShowInvitation(const ChainEventInfo& chain);  // while the player can enter, for the first time or again
  void ShowRecap(const ChainEventInfo& chain);       // total score of the earlier attempts, and the prize case
  void SetupWinLabel(const ChainEventInfo& chain);
  void SetupRacesContainer(const ChainEventInfo& chain);
  void ShowProgress();

  engine::Ref<HelpShiftInfoButton> winInfoButton, caseInfoButton;
  engine::Ref<ChainRaceEntry> raceEntryToClone;
  engine::Ref<engine::SceneObject> racesContainer, lockedContainer, recapContainer, mustCompleteChapterContainer, winContainer,
      rewardPileImage;
  engine::Ref<engine::TextLabel> winLabel, subWinLabel, mustCompleteChapterLabel, recapLabel, pbLabel, pointsUnitLabel;
  engine::Ref<engine::RawImage> caseImage;
  std::vector<engine::Ref<ChainRaceEntry>> rows;
};
