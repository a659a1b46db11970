#include "ui/events/RacesLevelItem.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/cars/CarTiers.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/events/RacePicture.h"

using namespace engine;

REGISTER(RacesLevelItem);

void RacesLevelItem::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(button);
  FIELD(container);
  FIELD(bottomContainer);
  FIELD(lockIcon);
  FIELD(sheenBorder);
  FIELD(background);
  FIELD(leftBorder);
  FIELD(rightBorder);
  FIELD(topBorder);
  FIELD(gradientBackground);
  FIELD(highlight);
  FIELD(highlightOver);
  FIELD(glow);
  FIELD(outerGlow);
  FIELD(bottomUnderlay);
  FIELD(bottomCover1);
  FIELD(bottomCover2);
  FIELD(image);
  FIELD(typeLabel);
  FIELD(nameLabel);
  FIELD(piLockLabel);
  FIELD(tierLockLabel);
  FIELD(carLockLabel);
  FIELD(lockContainer);
  FIELD(piLockContainer);
  FIELD(tierLockContainer);
  FIELD(carLockContainer);
  FIELD(sheenBorderContainer);
  FIELD(particlesLeft);
  FIELD(particlesRight);
}

void RacesLevelItem::AtCreation() { button->onClick.Add<&RacesLevelItem::OnLevelClick>(this); }
void RacesLevelItem::AtDestruction() { Assets::UnloadResourcesTexture(image); }

void RacesLevelItem::Initialize(const SpecialEventInfo& series, Row<DRace> newRace, Row<DLadderRound> newRound, RoadSide newSide) {
  race = newRace;
  round = newRound;
  side = newSide;
  isLocked = !series.IsRoundAvailable(round) || !round->IsRaceUnlocked(race);
  isCompleted = round->IsRaceCompleted(race);

  if (!IsPortrait()) ArrangeInLandscape();
  nameLabel->SetText(race->NameSplit());
  const std::vector<std::string> modes = UICopy::Setup_Ladder_RaceModes()->ToArray();  // in the order of eRaceMode
  typeLabel->SetText(size_t(race->raceMode) < modes.size() ? modes[size_t(race->raceMode)] : "");
  ShowRacePicture(image, race, series);
  CheckState();

  // Hides the parts that only animations show.
  for (auto& part : {highlight, highlightOver, glow, outerGlow, bottomUnderlay, bottomCover1, bottomCover2})
    part->object->SetActive(false);
  sheenBorderContainer->SetActive(false);
}

// The template's layout suits portrait and, at a smaller scale, cards below the road in landscape. Cards above the road have their
// texts at the top, and the lock below them.
void RacesLevelItem::ArrangeInLandscape() {
  constexpr float landscapeScale = .7f;
  constexpr Vector2 namePosition(28, 120), typePosition(28, 193), lockPosition(0, -60);  // units
  rect.SetLocalScale(landscapeScale);
  if (side == RoadSide::LeftOrBelow) return;
  nameLabel->rect.SetAnchoredPosition(namePosition);
  typeLabel->rect.SetAnchoredPosition(typePosition);
  lockContainer->Get<RectTransform>()->SetAnchoredPosition(lockPosition);
}

void RacesLevelItem::ShiftContainer(float ratio) {
  constexpr float maxShift = 50;  // units
  const float shift = isTutorialState ? 0 : std::nearbyint(-maxShift * ratio);
  container->SetAnchoredPosition({container->AnchoredPosition().x, shift});
}

// ---- the lock

void RacesLevelItem::CheckState() {
  constexpr Color lockedBottom = Color::Hex(0x2A3441), openBottom = Color::Hex(0x0F4F80);
  constexpr Color darkened = Color::Hex(0x6B6B6B);  // multiplies the colours of the picture
  const Color color = isLocked ? UIColors::Stock : UIColors::News_Blue;
  background->SetColor(color);
  typeLabel->SetColor(color);
  gradientBackground->SetColor(color.TimesAlpha(.5f));
  for (auto& border : {leftBorder, rightBorder, topBorder}) border->SetColor(color.TimesAlpha(.35f));
  bottomContainer->object->Get<Graphic>()->SetColor(isLocked ? lockedBottom : openBottom);
  image->SetColor(isLocked ? darkened : UIColors::Font_White);
  image->SetShader(isLocked ? "Interface/Grey" : "");

  const bool isNextRace = !isLocked && !isCompleted;
  button->SetReturnKey(isNextRace ? KovraButton::ReturnKeyUse::Presses : KovraButton::ReturnKeyUse::None);
  lockContainer->SetActive(isLocked);
  if (isLocked) ShowLockCondition();
}

// Shows what the race requires. There is room for one requirement, the first of these: a performance index, a tier, a type or model
// of car.
void RacesLevelItem::ShowLockCondition() {
  const bool needsPI = race->HasPIRequirement();
  const bool needsTier = !needsPI && race->restrictedCarTier != eCarTier::None;
  const bool needsCar = !needsPI && !needsTier && (race->restrictedCarType != eCarType::None || !race->restrictedCar.empty());
  piLockContainer->SetActive(needsPI);
  tierLockContainer->SetActive(needsTier);
  carLockContainer->SetActive(needsCar);
  piLockLabel->SetText(std::to_string(race->requiredPI));
  for (auto& label : {tierLockLabel, carLockLabel}) label->SetText(GetCarRestrictionValue());  // at most one of them is visible

  constexpr float iconY = 20, iconYAboveCondition = 46;  // units
  lockIcon->SetAnchoredPosition({0, needsPI || needsTier || needsCar ? iconYAboveCondition : iconY});
}

std::string RacesLevelItem::GetCarRestrictionValue() const {
  if (race->restrictedCarTier != eCarTier::None)
    return UICopy::General_RestrictedType()->Vars(Data_Cars::CarTiers().Item(int(race->restrictedCarTier))->copy());
  if (race->restrictedCarType != eCarType::None)
    return UICopy::General_RestrictedType()->Vars(DCar::GetCategoryFilterCopy(race->restrictedCarType));
  const Row<DCar> car = Data_Cars::car().Item(race->restrictedCar).Get();
  return car ? UICopy::General_RestrictedCar()->Vars(car->NameSplit()) : UICopy::Garage_AllCars()->copy();
}

void RacesLevelItem::ShowLocked() {
  isLocked = true;
  CheckState();
  piLockContainer->SetActive(false);  // the RacesLevelTab beside this card already shows the required index
}

// ---- animations

void RacesLevelItem::AnimateSheenBorder() {
  constexpr float turnDuration = 5;  // s
  sheenBorderContainer->SetActive(true);
  Tween::LocalRotate(sheenBorder, {0, 0, -360}, turnDuration, RotateMode::LocalAxisAdd)->SetEase(Ease::Linear)->SetLoops(-1);
}

void RacesLevelItem::AnimateState() {
  FlashCard();
  Data_Audio::sounds().UIModeUnlocked()->Play();
  const Ref<SceneObject> particles = side == RoadSide::RightOrAbove ? particlesRight : particlesLeft;
  Tween::Delay(.4f, To(this, [particles] { particles->SetActive(true); }));
  isLocked = false;
  CheckState();
  WipeBottom();
}

// Lets a part of the card light up and fade out again.
static void Flash(Ref<Graphic> part, float fadeInDuration, float fadeOutDuration) {
  constexpr Color lightBlue = Color::Hex(0xA9D0FF);
  constexpr float fadeOutDelay = .1f;  // s from the start of the flash
  part->object->SetActive(true);
  part->SetColor(lightBlue.TimesAlpha(0));
  Tween::Fade(part, 1, fadeInDuration);
  Tween::Fade(part, 0, fadeOutDuration)->SetDelay(fadeOutDelay)->SetEase(Ease::OutExpo);
}

void RacesLevelItem::FlashCard() {
  Flash(highlight, /*fadeInDuration=*/.01f, /*fadeOutDuration=*/1);
  Flash(glow, /*fadeInDuration=*/.01f, /*fadeOutDuration=*/1);
  Flash(highlightOver, /*fadeInDuration=*/.1f, /*fadeOutDuration=*/.3f);

  // The outer glow spreads while it fades.
  constexpr Vector2 finalGlowSize(573, 695);  // units
  outerGlow->object->SetActive(true);
  Tween::Size(&outerGlow->rect, finalGlowSize, /*duration=*/2)->SetDelay(.3f)->SetEase(Ease::OutExpo);
  Tween::Fade(outerGlow, 0, /*duration=*/1)->SetDelay(.5f)->SetEase(Ease::OutQuint);
}

// Wipes the lower edge of the card twice: first from grey to a bright blue, then from the bright blue to its final colour.
void RacesLevelItem::WipeBottom() {
  const Ref<RectTransform> greyCover = &bottomCover1->rect;
  const Ref<RectTransform> blueCover = &bottomCover2->rect;
  const float outsideX = Towards(side, rect.Width());  // x at which a cover is outside of the card
  for (auto& part : {bottomUnderlay, bottomCover1, bottomCover2}) part->object->SetActive(true);

  bottomUnderlay->SetColor(UIColors::News_Blue);  // appears behind the grey cover
  Tween::AnchorMoveX(greyCover, outsideX, .35f)->SetEase(Ease::InCubic);

  blueCover->SetAnchoredPosition({-outsideX, 0});
  Tween::AnchorMoveX(blueCover, 0, .5f)->SetEase(Ease::InQuint)->OnComplete(To(this, [this, blueCover, outsideX] {
    bottomUnderlay->object->SetActive(false);  // now the blue cover hides the final colour
    Tween::AnchorMoveX(blueCover, outsideX, .65f)->SetEase(Ease::OutQuint);
  }));
}
