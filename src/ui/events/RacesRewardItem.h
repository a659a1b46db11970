#pragma once
#include "engine/interface/Graphics.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "ui/events/RoadSide.h"

class KovraButton;

// The reward at the end of a chapter: a case, or the car after the last chapter.
class RacesRewardItem : public engine::RectPart {
 public:
  void Initialize(const SpecialEventInfo& series, Row<DLadderRound> round, int chapterIndex, RoadSide side);
  Row<DLadderRound> Round() const { return round; }
  int Index() const { return chapterIndex; }  // from 0
  bool IsClaimable() const { return isClaimable; }
  void AnimateClaim();  // shows the button that claims the case
  engine::Callback<engine::Ref<RacesRewardItem>> OnItemClick;

  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void ShowCar(Row<DCar> car);
  void ShowCase();
  void PlaceClaimButton(RoadSide side);
  void MovePicture(engine::Vector2 position);  // with its effects
  void OnRewardClick() { OnItemClick(this); }

  Row<DLadderRound> round;
  int chapterIndex = 0;
  bool isClaimable = false;

  engine::Ref<KovraButton> button;
  engine::Ref<KovraButton> claimButton;
  engine::Ref<engine::RawImage> image;
  engine::Ref<engine::Texture> caseTexture;  // null if the reward is the car
  engine::Ref<engine::RectTransform> glow;
  engine::Ref<engine::RectTransform> particlesBack;
  engine::Ref<engine::RectTransform> particlesFront;
};
