#pragma once
#include "engine/interface/Graphics.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "ui/events/RoadSide.h"

class KovraButton;

// The reward at the end of a chapter: a case, or the car after the last chapter.
class RacesRewardItem : public engine::RectPart {
 public:
  void Initialize(Row<DLadderRound> round, int chapterIndex, bool isClaimable, RoadSide side);
  Row<DLadderRound> Round() const { return round; }
  int Index() const { return chapterIndex; }
  bool IsClaimable() const { return isClaimable; }
  void AnimateClaim();  // lets the button that claims the case pop up
  engine::Callback<engine::Ref<RacesRewardItem>> OnItemClick;

  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void ShowCar(const SpecialEventInfo& series);
  void ShowCase();
  void OnRewardClick() { OnItemClick(this); }

  Row<DLadderRound> round;
  int chapterIndex = 0;  // from 0
  RoadSide side = RoadSide::RightOrAbove;
  bool isClaimable = false;
  engine::Ref<KovraButton> button;
  engine::Ref<KovraButton> claimButton;
  engine::Ref<engine::RawImage> image;
  engine::Ref<engine::Texture> caseTexture;  // null if the reward is the car
  engine::Ref<engine::RectTransform> glow;
  engine::Ref<engine::RectTransform> particlesBack;
  engine::Ref<engine::RectTransform> particlesFront;
};
