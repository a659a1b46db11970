#pragma once
#include "engine/interface/Graphics.h"
#include "game/race/modes/DLadderRound.h"
#include "ui/events/RoadSide.h"

class KovraButton;
class UIPopupBase;

// A tab on the road that RacesChaptersModule draws: the number of a race, the performance index that it requires, and the button to
// skip it. The race's card, a RacesLevelItem, stands beside the tab.
class RacesLevelTab : public engine::RectPart {
 public:
  void Initialize(Row<DRace> race, Row<DLadderRound> round, RoadSide side);
  Row<DRace> Race() const { return race; }

  // ---- unlocks the race with an animation
  void StartAnimateTab();        // shows the tab as locked
  void AnimateTab(float delay);  // then wipes the colours of an open race over it; delay: s

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void FaceRoad(RoadSide side);
  void ShowOpen();
  void ShowLocked();
  void OnSkipClick();
  void OnSkipReturned(engine::Ref<UIPopupBase> popup);

  Row<DRace> race;
  // The number exists twice: the mask contains a copy in the colours of an open race, and grows in AnimateTab.
  engine::Ref<engine::RectTransform> numberContainer;
  engine::Ref<engine::TextLabel> numberLabel;
  engine::Ref<engine::RectTransform> numberMaskContainer;
  engine::Ref<engine::TextLabel> numberMaskLabel;
  engine::Ref<engine::Image> numberOverlay;  // the coloured background of the number
  engine::Ref<engine::RectTransform> piContainer;
  engine::Ref<engine::TextLabel> piLabel;
  engine::Ref<KovraButton> skipButton;
};
