#pragma once
#include <vector>
#include "ui/events/EventPanel.h"

class ChainEventInfo;
class ChainRaceEntry;
class HelpShiftInfoButton;

// The panel of a chain event, whose race scores add up to prizes: shows the prizes, the next race and the scores so far.
class ChainEventPanel : public EventPanel {
 public:
  void AtDestruction() override;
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
  void ShowProgress();  // the bar with the prizes

  engine::Ref<HelpShiftInfoButton> winInfoButton;
  engine::Ref<HelpShiftInfoButton> caseInfoButton;
  engine::Ref<ChainRaceEntry> raceEntryToClone;
  engine::Ref<engine::SceneObject> racesContainer;
  engine::Ref<engine::SceneObject> lockedContainer;  // part of the template, but always hidden
  engine::Ref<engine::SceneObject> recapContainer;
  engine::Ref<engine::SceneObject> mustCompleteChapterContainer;  // says which chain event has to be completed first
  engine::Ref<engine::SceneObject> winContainer;
  engine::Ref<engine::SceneObject> rewardPileImage;
  engine::Ref<engine::TextLabel> winLabel;
  engine::Ref<engine::TextLabel> subWinLabel;
  engine::Ref<engine::TextLabel> mustCompleteChapterLabel;
  engine::Ref<engine::TextLabel> recapLabel;
  engine::Ref<engine::TextLabel> pbLabel;  // heading of the personal bests
  engine::Ref<engine::TextLabel> pointsUnitLabel;
  engine::Ref<engine::RawImage> caseImage;
  std::vector<engine::Ref<ChainRaceEntry>> rows;
};
