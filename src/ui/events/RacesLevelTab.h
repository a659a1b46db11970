#pragma once
#include "engine/interface/Graphics.h"
#include "game/race/modes/DLadderRound.h"
#include "ui/events/RoadSide.h"

class KovraButton;
class UIPopupBase;

// The number of a race on the road between the cards, with its performance requirement and the button to skip it.
class RacesLevelTab : public engine::RectPart {
 public:
  void Initialize(Row<DRace> race, Row<DLadderRound> round, RoadSide side);
  Row<DRace> Race() const { return race; }
  void StartAnimateTab();        // shows the state before AnimateTab: the locked look
  void AnimateTab(float delay);  // wipes the open look over it; delay: s
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnSkipClick();
  void OnSkipReturned(engine::Ref<UIPopupBase> popup);
  void ShowOpen();
  void ShowLocked();

  Row<DRace> race;
  engine::Ref<engine::RectTransform> numberContainer;
  engine::Ref<engine::RectTransform> numberMaskContainer;  // the open look, whose width grows in AnimateTab
  engine::Ref<engine::RectTransform> piContainer;
  engine::Ref<engine::Image> numberOverlay;  // the colour behind the number
  engine::Ref<engine::TextLabel> numberLabel;
  engine::Ref<engine::TextLabel> numberMaskLabel;
  engine::Ref<engine::TextLabel> piLabel;
  engine::Ref<KovraButton> skipButton;
};
