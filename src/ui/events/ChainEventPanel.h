#pragma once
#include <vector>
#include "ui/events/EventPanel.h"

class ChainEventInfo;
class ChainRaceEntry;
class HelpShiftInfoButton;

// The panel of a chain event: shows the prizes, the next race and the scores so far. The total score of the races wins the prizes.
class ChainEventPanel : public EventPanel {
 public:
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void ShowEvent() override;
  void ResetUI() override;

 private:
  void ShowProgress();  // the bar with the prizes

  // ---- before the player enters, for the first time or again
  void ShowLocked(const ChainEventInfo& chain);      // while another event has to be completed first
  void ShowInvitation(const ChainEventInfo& chain);  // while the player can enter
  void ShowPossiblePrizes(const ChainEventInfo& chain);
  void SetupWinLabel(const ChainEventInfo& chain);
  void ShowRecap(const ChainEventInfo& chain);  // total of the best scores, and the prize case

  engine::Ref<engine::SceneObject> lockedContainer;               // a padlock that the game doesn't show yet
  engine::Ref<engine::SceneObject> mustCompleteChapterContainer;  // says which chain event has to be completed first
  engine::Ref<engine::TextLabel> mustCompleteChapterLabel;
  engine::Ref<engine::SceneObject> rewardPileImage;
  engine::Ref<engine::SceneObject> winContainer;
  engine::Ref<engine::TextLabel> winLabel;
  engine::Ref<engine::TextLabel> subWinLabel;
  engine::Ref<HelpShiftInfoButton> winInfoButton;
  engine::Ref<engine::SceneObject> recapContainer;
  engine::Ref<engine::TextLabel> recapLabel;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<HelpShiftInfoButton> caseInfoButton;

  // ---- the races, once the player has entered
  void SetupRacesContainer(const ChainEventInfo& chain);

  engine::Ref<engine::SceneObject> racesContainer;
  engine::Ref<ChainRaceEntry> raceEntryToClone;
  std::vector<engine::Ref<ChainRaceEntry>> rows;
  engine::Ref<engine::TextLabel> pbLabel;          // heading of the improvements: "New PB"
  engine::Ref<engine::TextLabel> pointsUnitLabel;  // heading of the scores
};
