#pragma once
#include <vector>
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
  engine::Ref<engine::TextLabel> raceIndexLabel;
  engine::Ref<engine::TextLabel> raceNameLabel;
  engine::Ref<engine::TextLabel> racePBLabel;  // personal best
  engine::Ref<engine::TextLabel> raceScoreLabel;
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

  engine::Ref<HelpShiftInfoButton> winInfoButton;
  engine::Ref<HelpShiftInfoButton> caseInfoButton;
  engine::Ref<ChainRaceEntry> raceEntryToClone;
  engine::Ref<engine::SceneObject> racesContainer;
  engine::Ref<engine::SceneObject> lockedContainer;
  engine::Ref<engine::SceneObject> recapContainer;
  engine::Ref<engine::SceneObject> mustCompleteChapterContainer;
  engine::Ref<engine::SceneObject> winContainer;
  engine::Ref<engine::SceneObject> rewardPileImage;
  engine::Ref<engine::TextLabel> winLabel;
  engine::Ref<engine::TextLabel> subWinLabel;
  engine::Ref<engine::TextLabel> mustCompleteChapterLabel;
  engine::Ref<engine::TextLabel> recapLabel;
  engine::Ref<engine::TextLabel> pbLabel;
  engine::Ref<engine::TextLabel> pointsUnitLabel;
  engine::Ref<engine::RawImage> caseImage;
  std::vector<engine::Ref<ChainRaceEntry>> rows;
};
