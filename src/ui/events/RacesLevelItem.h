#pragma once
#include <string>
#include "engine/interface/Graphics.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "ui/events/RoadSide.h"

class KovraButton;

// The card of a race in a series. Its number stands beside it, on a RacesLevelTab.
class RacesLevelItem : public engine::RectPart {
 public:
  void Initialize(const SpecialEventInfo& series, Row<DRace> race, Row<DLadderRound> round, RoadSide side);
  Row<DRace> Race() const { return race; }
  Row<DLadderRound> Round() const { return round; }
  bool IsLocked() const { return isLocked; }
  bool IsCompleted() const { return isCompleted; }
  void ShowLocked();                 // shows an unlocked race as locked until AnimateState is called
  void AnimateState();               // unlocks the card with a flash
  void AnimateSheenBorder();         // lets light run round the border until the card is destroyed
  void ShiftContainer(float ratio);  // parallax of the picture; ratio: -1 at the lower edge of the screen, 1 at the upper one
  engine::Callback<engine::Ref<RacesLevelItem>> OnItemClick;

  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  bool isTutorialState = false;  // disables the parallax

 private:
  void ArrangeInLandscape();
  void OnLevelClick() { OnItemClick(this); }

  Row<DRace> race;
  Row<DLadderRound> round;
  RoadSide side = RoadSide::RightOrAbove;
  bool isCompleted = false;
  engine::Ref<KovraButton> button;               // the whole card
  engine::Ref<engine::RectTransform> container;  // contains the picture, and is moved by ShiftContainer
  engine::Ref<engine::RawImage> image;           // the picture
  engine::Ref<engine::TextLabel> typeLabel;
  engine::Ref<engine::TextLabel> nameLabel;

  // ---- the lock, with what the race requires: a performance index, a tier or a car
  void CheckState();  // shows whether the race is locked
  void ShowLockCondition();
  std::string GetCarRestrictionValue() const;

  bool isLocked = false;
  engine::Ref<engine::SceneObject> lockContainer;
  engine::Ref<engine::RectTransform> lockIcon;
  engine::Ref<engine::SceneObject> piLockContainer;
  engine::Ref<engine::SceneObject> tierLockContainer;
  engine::Ref<engine::SceneObject> carLockContainer;
  engine::Ref<engine::TextLabel> piLockLabel;
  engine::Ref<engine::TextLabel> tierLockLabel;
  engine::Ref<engine::TextLabel> carLockLabel;

  // ---- parts whose colour depends on the lock
  engine::Ref<engine::Graphic> background;
  engine::Ref<engine::Graphic> gradientBackground;
  engine::Ref<engine::Graphic> leftBorder;
  engine::Ref<engine::Graphic> rightBorder;
  engine::Ref<engine::Graphic> topBorder;
  engine::Ref<engine::RectTransform> bottomContainer;  // the lower edge of the card

  // ---- the animation that unlocks the card
  void FlashCard();
  engine::Ref<engine::Graphic> highlight;
  engine::Ref<engine::Graphic> highlightOver;
  engine::Ref<engine::Graphic> glow;
  engine::Ref<engine::Graphic> outerGlow;
  engine::Ref<engine::SceneObject> particlesLeft;
  engine::Ref<engine::SceneObject> particlesRight;

  void WipeBottom();  // animates the lower edge
  engine::Ref<engine::Graphic> bottomUnderlay;
  engine::Ref<engine::Graphic> bottomCover1;
  engine::Ref<engine::Graphic> bottomCover2;

  // ---- the border with a rotating light
  engine::Ref<engine::SceneObject> sheenBorderContainer;
  engine::Ref<engine::RectTransform> sheenBorder;
};
