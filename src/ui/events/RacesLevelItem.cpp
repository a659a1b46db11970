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
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

void ShowRacePicture(Ref<RawImage> image, Row<DRace> race, const Shared<SpecialEventInfo>& series) {
  image->SetTexture(Assets::LoadTexture({"Textures/Levels/"}, race->level));
  if (const EventImages::Image serverImage = series ? series->Images().GetRaceImage(race->id) : nullptr)
    serverImage->GetTexture(To(image.Get(), [image](Ref<Texture> picture) {
      if (!image) return;
      Assets::UnloadResourcesTexture(image);
      image->SetTexture(picture);
    }));
}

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

// A series is called ladder here, and a chapter round.
void RacesLevelItem::Initialize(Row<DRace> newRace, Row<DLadderRound> newRound, RoadSide newSide) {
  race = newRace;
  round = newRound;
  side = newSide;
  const auto series = Progress().GetSpecialEventInfo(round->ladder);
  isLocked = !series || !series->IsRoundAvailable(round) || !round->IsRaceUnlocked(race);
  isCompleted = round->IsRaceCompleted(race);
  if (!IsPortrait()) ArrangeInLandscape();
  nameLabel->SetText(race->NameSplit());
  // Names of the race modes, in the order of eRaceMode.
  const std::vector<std::string> modes = UICopy::Setup_Ladder_RaceModes()->ToArray();
  typeLabel->SetText(size_t(race->raceMode) < modes.size() ? modes[size_t(race->raceMode)] : "");
  for (auto& part : {highlight, highlightOver, glow, outerGlow, bottomUnderlay, bottomCover1, bottomCover2})
    part->object->SetActive(false);
  sheenBorderContainer->SetActive(false);
  ShowRacePicture(image, race, series);
  CheckState();
}

// The template's layout suits portrait and, at a smaller scale, cards below the road in landscape. Cards above the road differ.
void RacesLevelItem::ArrangeInLandscape() {
  constexpr float landscapeScale = .7f;
  rect.SetLocalScale(landscapeScale);
  if (side == RoadSide::LeftOrBelow) return;
  // Texts at the top, and the lock below them.
  constexpr Vector2 namePosition(28, 120), typePosition(28, 193), lockPosition(0, -60);  // units
  nameLabel->rect.SetAnchoredPosition(namePosition);
  typeLabel->rect.SetAnchoredPosition(typePosition);
  lockContainer->Get<RectTransform>()->SetAnchoredPosition(lockPosition);
}

// Shows whether the race is locked.
void RacesLevelItem::CheckState() {
  constexpr Color lockedBottom = Color::Hex(0x2A3441), openBottom = Color::Hex(0x0F4F80), darkened = Color::Hex(0x6B6B6B);
  const Color color = isLocked ? UIColors::Stock : UIColors::News_Blue;
  lockContainer->SetActive(isLocked);
  button->SetReturnKey(isLocked || isCompleted ? KovraButton::ReturnKeyUse::None : KovraButton::ReturnKeyUse::Presses);
  for (auto& part : {piLockContainer, tierLockContainer, carLockContainer}) part->SetActive(false);
  background->SetColor(color);
  typeLabel->SetColor(color);
  gradientBackground->SetColor(color.Alpha(.5f));
  for (auto& border : {leftBorder, rightBorder, topBorder}) border->SetColor(color.Alpha(.35f));
  bottomContainer->object->Get<Graphic>()->SetColor(isLocked ? lockedBottom : openBottom);
  image->SetColor(isLocked ? darkened : UIColors::Font_White);
  image->SetShader(isLocked ? "Interface/Grey" : "");
  if (isLocked) ShowLockCondition();
}

void RacesLevelItem::ShowLockCondition() {
  const bool hasTier = race->restrictedCarTier != eCarTier::None;
  const bool hasCar = race->restrictedCarType != eCarType::None || !race->restrictedCar.empty();
  piLockContainer->SetActive(race->HasPIRequirement());
  tierLockContainer->SetActive(!race->HasPIRequirement() && hasTier);
  carLockContainer->SetActive(!race->HasPIRequirement() && !hasTier && hasCar);
  piLockLabel->SetText(std::to_string(race->requiredPI));
  for (auto& label : {tierLockLabel, carLockLabel}) label->SetText(GetCarRestrictionValue());  // only one of them is visible
  const bool hasCondition = race->HasPIRequirement() || hasTier || hasCar;
  constexpr float iconY = 20, iconYAboveCondition = 46;  // units
  lockIcon->SetAnchoredPosition({0, hasCondition ? iconYAboveCondition : iconY});
}

std::string RacesLevelItem::GetCarRestrictionValue() const {
  if (race->restrictedCarTier != eCarTier::None)
    return UICopy::General_RestrictedType()->Vars(Data_Cars::CarTiers().Item(int(race->restrictedCarTier))->copy());
  if (race->restrictedCarType != eCarType::None)
    return UICopy::General_RestrictedType()->Vars(DCar::GetCategoryFilterCopy(race->restrictedCarType));
  const Row<DCar> car = Data_Cars::car().Item(race->restrictedCar).Get();
  return car ? UICopy::General_RestrictedCar()->Vars(car->NameSplit()) : UICopy::Garage_AllCars()->copy();
}

void RacesLevelItem::ShiftContainer(float ratio) {
  constexpr float maxShift = 50;  // units
  const float shift = isTutorialState ? 0 : std::nearbyint(-maxShift * ratio);
  container->SetAnchoredPosition({container->AnchoredPosition().x, shift});
}

void RacesLevelItem::AnimateSheenBorder() {
  sheenBorderContainer->SetActive(true);
  Tween::LocalRotate(sheenBorder, {0, 0, -360}, 5, RotateMode::LocalAxisAdd)->SetEase(Ease::Linear)->SetLoops(-1);
}

void RacesLevelItem::ShowLocked() {
  isLocked = true;
  CheckState();
  if (race->HasPIRequirement())
    piLockContainer->SetActive(false);  // the RacesLevelTab beside this card already shows the required index
}

// Durations in s
static void Flash(Ref<Graphic> part, Color color, float fadeInDuration, float fadeOutDuration) {
  part->object->SetActive(true);
  part->SetColor(color.Alpha(0));
  Tween::Fade(part, 1, fadeInDuration);
  Tween::Fade(part, 0, fadeOutDuration)->SetDelay(.1f)->SetEase(Ease::OutExpo);
}

// Unlocks the card.
void RacesLevelItem::AnimateState() {
  FlashCard();
  Data_Audio::sounds().UIModeUnlocked()->Play();
  const Ref<SceneObject> particles = side == RoadSide::RightOrAbove ? particlesRight : particlesLeft;
  Tween::Delay(.4f, To(this, [particles] { particles->SetActive(true); }));
  isLocked = false;
  CheckState();
  WipeBottom();
}

void RacesLevelItem::FlashCard() {
  constexpr Color lightColor = Color::Hex(0xA9D0FF);
  Flash(highlight, lightColor, .01f, 1);
  Flash(highlightOver, lightColor, .1f, .3f);
  Flash(glow, lightColor, .01f, 1);
  outerGlow->object->SetActive(true);
  constexpr Vector2 finalGlowSize(573, 695);  // units; the glow spreads while it fades
  Tween::Size(&outerGlow->rect, finalGlowSize, 2)->SetDelay(.3f)->SetEase(Ease::OutExpo);
  Tween::Fade(outerGlow, 0, 1)->SetDelay(.5f)->SetEase(Ease::OutQuint);
}

// Unlocks the lower edge of the card: the first cover slides away from a bright blue, then the second one passes over the edge and
// leaves it in its final colour.
void RacesLevelItem::WipeBottom() {
  const float hiddenX = Towards(side, rect.Width());  // x at which a cover is outside of the card
  bottomUnderlay->SetColor(UIColors::News_Blue);
  for (auto& part : {bottomUnderlay, bottomCover1, bottomCover2}) part->object->SetActive(true);
  Tween::AnchorMoveX(&bottomCover1->rect, hiddenX, .35f)->SetEase(Ease::InCubic);
  bottomCover2->rect.SetAnchoredPosition({-hiddenX, 0});
  Tween::AnchorMoveX(&bottomCover2->rect, 0, .5f)->SetEase(Ease::InQuint)->OnComplete(To(this, [this, hiddenX] {
    bottomUnderlay->object->SetActive(false);
    Tween::AnchorMoveX(&bottomCover2->rect, hiddenX, .65f)->SetEase(Ease::OutQuint);
  }));
}
