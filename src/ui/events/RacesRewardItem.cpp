#include "ui/events/RacesRewardItem.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/store/DCase.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

REGISTER(RacesRewardItem);

void RacesRewardItem::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(button);
  FIELD(claimButton);
  FIELD(image);
  FIELD(glow);
  FIELD(particlesBack);
  FIELD(particlesFront);
}
void RacesRewardItem::AtCreation() {
  for (auto& pressed : {button, claimButton}) pressed->onClick.Add<&RacesRewardItem::OnRewardClick>(this);
}
void RacesRewardItem::AtDestruction() { Assets::UnloadResourcesTexture(caseTexture); }

void RacesRewardItem::Initialize(Row<DLadderRound> newRound, int newChapterIndex, bool canClaim, RoadSide newSide) {
  constexpr float buttonBelowY = -138, buttonAboveY = 143;  // units; the button faces the road
  round = newRound;
  chapterIndex = newChapterIndex;
  isClaimable = canClaim;
  side = newSide;
  claimButton->object->SetActive(false);  // AnimateClaim shows it
  glow->object->SetActive(isClaimable);
  if (!IsPortrait()) claimButton->rect.SetAnchoredPosition({0, side == RoadSide::RightOrAbove ? buttonBelowY : buttonAboveY});
  const auto series = Progress().GetSpecialEventInfo(round->ladder);
  const bool isLast = round->ladder->rounds.back() == round;
  if (isLast && series) ShowCar(*series);
  else ShowCase();
}

void RacesRewardItem::ShowCar(const SpecialEventInfo& series) {
  CarThumbs::ShowPlayerCar(image, series.SpecialEvent()->EventCar());
  image->rect.SetSize({680, 680});  // units
  button->SetInteractable(false);
}

void RacesRewardItem::ShowCase() {
  const Row<DCase> prize = round->GetRoundReward();
  if (!prize) return LogError("The reward of the chapter " + round->id + " is missing, or an unknown case");
  caseTexture = prize->GetTexture();
  image->SetTexture(caseTexture);
  if (!isClaimable) return;
  // Moves the picture away from the claim button.
  constexpr float portraitX = 168, aboveRoadY = 10, belowRoadY = -19;  // units
  const Vector2 landscapeOffset(0, side == RoadSide::RightOrAbove ? aboveRoadY : belowRoadY);
  const Vector2 offset = IsPortrait() ? Vector2(portraitX, 0) : landscapeOffset;
  image->rect.SetAnchoredPosition(offset);
  for (auto& effect : {glow, particlesBack, particlesFront}) effect->SetAnchoredPosition(offset);
}

void RacesRewardItem::AnimateClaim() {
  for (auto& particles : {particlesBack, particlesFront}) particles->object->SetActive(true);
  claimButton->object->SetActive(true);
  claimButton->rect.SetLocalScale(0.f);
  Tween::Scale(&claimButton->rect, 1, .35f)->SetEase(Ease::OutBack);
}
