/*
 * Shows the reward of a chapter as a picture: the event car for the last round of the ladder, a
 * case for the others. Initialize picks between them and, for a claimable case, also positions the
 * claim button, which stays hidden until AnimateClaim. Taps on the picture's button and on the
 * claim button both end in OnItemClick, so the listener decides what a tap does.
 */
#include "ui/events/RacesRewardItem.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/store/DCase.h"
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

// Only a case's texture is kept in caseTexture; ShowCar leaves the field unset.
void RacesRewardItem::AtDestruction() { Assets::UnloadResourcesTexture(caseTexture); }

void RacesRewardItem::Initialize(const SpecialEventInfo& series, Row<DLadderRound> newRound, int newChapterIndex, RoadSide side) {
  round = newRound;
  chapterIndex = newChapterIndex;
  isClaimable = series.IsCaseClaimable(round);
  glow->object->SetActive(isClaimable);
  claimButton->object->SetActive(false);  // AnimateClaim shows it

  const Row<DSpecialEvent> ladder = series.SpecialEvent();
  const bool isLastChapter = ladder->rounds.back() == round;
  // Returns early, so the car gets no claim button position and its picture isn't moved.
  if (isLastChapter) return ShowCar(ladder->EventCar());
  ShowCase();
  if (isClaimable) PlaceClaimButton(side);
}

void RacesRewardItem::ShowCar(Row<DCar> car) {
  CarThumbs::ShowPlayerCar(image, car);
  image->rect.SetSize({680, 680});  // units
  // A tap on the car therefore doesn't reach OnItemClick through this button.
  button->SetInteractable(false);
}

void RacesRewardItem::ShowCase() {
  const Row<DCase> prize = round->GetRoundReward();
  // The case belongs to the chapter's last race, hence its ID in the message. This leaves only
  // ShowCase: Initialize still goes on to place the claim button.
  if (!prize) return LogError("Couldn't load the case reward for case " + round->races.back()->rewardCaseID);
  caseTexture = prize->GetTexture();
  image->SetTexture(caseTexture);
}

// Places the button on the side that faces the road, and moves the picture away from it. All positions are chosen by eye, in units.
void RacesRewardItem::PlaceClaimButton(RoadSide side) {
  if (IsPortrait()) return MovePicture({168, 0});  // the template has the button on the left
  const bool isAboveRoad = side == RoadSide::RightOrAbove;
  // Above the road, the button sits at y = -138, down towards the road, and the picture moves up
  // by 10. Below the road, the button is at 143 and the picture moves down by 19.
  claimButton->rect.SetAnchoredPosition({0, isAboveRoad ? -138 : 143});
  MovePicture({0, isAboveRoad ? 10 : -19});
}

void RacesRewardItem::MovePicture(Vector2 position) {
  image->rect.SetAnchoredPosition(position);
  // The glow and both particle effects share the picture's position, so they must move with it.
  for (auto& effect : {glow, particlesBack, particlesFront}) effect->SetAnchoredPosition(position);
}

void RacesRewardItem::AnimateClaim() {
  for (auto& particles : {particlesBack, particlesFront}) particles->object->SetActive(true);
  claimButton->object->SetActive(true);
  // Starts from nothing, so that the button pops up: OutBack carries the scale slightly past 1
  // before it settles there.
  claimButton->rect.SetLocalScale(0.f);
  Tween::Scale(&claimButton->rect, 1, .35f)->SetEase(Ease::OutBack);
}
