/*
 * Fills the widgets of a reward card from the bound item, then animates the card's reveal and, for
 * the card with a back, its flip. Binding decides between the car and the currency layout, and
 * both set their colours through ShowColors. A flip records its target side in state at the start;
 * its callbacks read that at half time, to exchange the sides and start the reveal, and again at
 * the end, to choose the event.
 */
#include "ui/results/RewardCards.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/store/DCurrency.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI {

REGISTER(RewardCardView2D);
REGISTER(RewardCardView3D);

// ---- RewardCardView2D

void RewardCardView2D::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(glow);
  FIELD(background);
  FIELD(border);
  FIELD(namePlate);
  FIELD(nameText);
  FIELD(rarityPlate);
  FIELD(rarityText);
  FIELD(carImage);
  FIELD(carTypeIcon);
  FIELD(carTypeText);
  FIELD(rarityBadge);
  FIELD(manufacturerIcon);
  FIELD(quantityText);
  FIELD(currencyImage);
}

// The item keeps its default amount of 1, so a car has an empty quantity label and a currency
// shows "1".
void RewardCardView2D::Bind(Row<DRewardable> rewardable) { Bind(MakeShared<RewardItemData>(RewardItemData{rewardable})); }

// Switches every car part and the currency image each time, because a card can be bound to a car
// first and to a currency later. For other rewards both casts give null: these parts are all
// hidden and an error is logged.
void RewardCardView2D::OnBinding(RewardItem item) {
  const Row<DCar> car = item->GetRewardableAs<DCar>();
  const Row<DCurrency> currency = item->GetRewardableAs<DCurrency>();
  for (const Ref<SceneObject> part : {carImage->object, carTypeIcon->object, carTypeText->object, rarityBadge->object,
           manufacturerIcon->object, quantityText->object})
    part->SetActive(car);
  currencyImage->object->SetActive(currency);

  if (car) ShowCar(car, item->Amount);
  else if (currency) ShowCurrency(*currency, item->Amount);
  else LogError("[RewardCardView] No content prefab returned for DRewardable data type: " + ClassName(typeid(*item->Rewardable)));
}

// Completes the tweens instead of merely stopping them, so a card that is bound again doesn't
// start with a half-unfolded plate.
void RewardCardView2D::OnUnbinding(RewardItem) {
  Tween::CompleteAndKillAll(glow);
  Tween::CompleteAndKillAll(rarityPlate);
}

void RewardCardView2D::ShowColors(Color color, float tint) {
  constexpr Color upperBackground = Color::Hex(0x1A212B);
  constexpr Color lowerBackground = Color::Hex(0x10151C);
  // The second argument is the share of the dark colour: a tint of .65 mixes in .35 of it.
  background->SetColor(color.Mix(upperBackground, 1 - tint));
  background->SetLower(lowerBackground);
  border->SetColor(color);
  // The glow gets its hue here but stays invisible until PlayReveal raises its alpha. Cards
  // rendered to textures are bound without a reveal, so they have no glow.
  glow->SetColor(color.TimesAlpha(0));
}

void RewardCardView2D::ShowCar(Row<DCar> car, int count) {
  const Color color = car->GetRarityColor();
  ShowColors(color, /*tint=*/.65f);
  nameText->SetText(car->Name());
  rarityText->SetText(car->GetRarityName());
  rarityText->SetColor(color);
  CarThumbs::ShowPlayerCar(carImage, car);
  carTypeIcon->SetSprite(car->GetCarTypeIcon());
  carTypeIcon->SetColor(color);
  carTypeText->SetText(car->GetCarTypeCopy()->copy());
  carTypeText->SetColor(color);
  rarityBadge->SetSprite(car->GetCarCardRarityBadgeImage());
  manufacturerIcon->SetSprite(car->GetManufacturerIcon());
  quantityText->SetText(count > 1 ? "x" + StringHelpers::FormatValueCommas(count) : "");
}

// Cards show only gold and cash, since cases contain no other currency.
void RewardCardView2D::ShowCurrency(const DCurrency& currency, int amount) {
  // Whatever isn't gold gets the colour, name and sprite of cash.
  const bool isGold = currency.currencyType == eCurrencyType::Gold;
  const Color color = Color::Hex(isGold ? 0xFFC21A : 0x5AC84A);
  ShowColors(color, /*tint=*/.55f);
  nameText->SetText(StringHelpers::FormatValueCommas(amount));
  rarityText->SetText((isGold ? UICopy::General_Gold() : UICopy::General_Cash())->copy());
  rarityText->SetColor(color);
  currencyImage->SetSprite(isGold ? "icon/gold" : "icon/cash");
}

// Rare cards keep glowing after their reveal.
static float FinalGlow(eRarity rarity) {
  if (rarity == eRarity::Legendary) return .55f;
  if (rarity == eRarity::Epic) return .35f;
  return 0;
}

void RewardCardView2D::PlayReveal() {
  if (!HasBoundData()) return;
  // Earlier tweens have to finish first: the plate unfolds to the scale it has when its new tween
  // is created, so a replay in mid-animation would otherwise end with a narrow plate.
  Tween::CompleteAndKillAll(glow);
  Tween::CompleteAndKillAll(rarityPlate);
  glow->SetAlpha(1);
  Tween::Fade(glow, FinalGlow(Data()->Rewardable->rarity), .7f)->SetUnscaled();
  // Only x starts at 0, so the plate unfolds sideways, from .2 s to .45 s, while the glow is still
  // fading.
  Tween::Scale(rarityPlate, {0, 1, 1}, .25f)->From()->SetEase(Ease::OutBack)->SetDelay(.2f)->SetUnscaled();
}

// ---- RewardCardView3D

void RewardCardView3D::Declare(Declaration& d) {
  RewardCardView2D::Declare(d);
  FIELD(back);
  FIELD(pivot);
}

// The state changes as soon as a flip starts, so a second call during the turn does nothing and
// can't restart it.
void RewardCardView3D::FlipToFront() {
  if (HasBoundData() && state == ViewState::Back) Flip(ViewState::Front);
}

// For a card that lies face down, OnHalfFlipped plays the effect later, when the front can be
// seen.
void RewardCardView3D::PlayReveal() {
  if (state == ViewState::Front) RewardCardView2D::PlayReveal();
  else FlipToFront();
}

void RewardCardView3D::AtPointerClick(PointerEvent& event) {
  const bool isTurning = bool(flipSequence);  // the player can't see yet what the card shows
  if (!isTurning) RewardCardView2D::AtPointerClick(event);
}

// Stopping in mid-turn would leave the pivot at an angle, so it is set straight. The caller has to
// set state, and the back if it must change at once.
void RewardCardView3D::StopFlip() {
  Kill(flipSequence);
  pivot->SetLocalEulerAngles({0, 0, 0});
}

// Raises none of the flip events and plays no reveal.
void RewardCardView3D::Show(ViewState side) {
  StopFlip();
  state = side;
  back->SetActive(side == ViewState::Back);
}

void RewardCardView3D::Flip(ViewState to) {
  constexpr float halfDuration = .16f;  // s
  constexpr Vector3 edgeOn{0, 90, 0};   // degrees; only the card's edge is visible, so the sides can be exchanged
  StopFlip();
  // Has to be set before the sequence runs, as both callbacks read it.
  state = to;
  flipSequence = Sequence::Create();
  flipSequence->SetUnscaled();
  flipSequence->Append(Tween::LocalRotate(pivot, edgeOn, halfDuration)->SetEase(Ease::InQuad));
  flipSequence->AppendCallback(To<&RewardCardView3D::OnHalfFlipped>(this));
  // Turns back from 90 to 0 degrees instead of on to 180, so the front isn't mirrored. The whole
  // flip takes .32 s.
  flipSequence->Append(Tween::LocalRotate(pivot, {0, 0, 0}, halfDuration)->SetEase(Ease::OutBack));
  flipSequence->OnComplete(To<&RewardCardView3D::OnFlipCompleted>(this));
}

void RewardCardView3D::OnHalfFlipped() {
  back->SetActive(state == ViewState::Back);
  if (state == ViewState::Back) return;
  // The reveal starts before the event is raised, so listeners find the glow already lit.
  RewardCardView2D::PlayReveal();
  RevealStarted();
}

void RewardCardView3D::OnFlipCompleted() {
  if (state == ViewState::Front) FlippedToFrontComplete();
  else FlippedToBackComplete();
}

// ---- not called by the game yet

void RewardCardView3D::ShowFront() {
  if (HasBoundData()) Show(ViewState::Front);
}
void RewardCardView3D::FlipToBack() {
  if (state == ViewState::Front) Flip(ViewState::Back);
}

}  // namespace UI
