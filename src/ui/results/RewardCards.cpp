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

void RewardCardView2D::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(glow);
  FIELD(background);
  FIELD(border);
  FIELD(currencyImage);
  FIELD(rarityBadge);
  FIELD(manufacturerIcon);
  FIELD(rarityPlate);
  FIELD(rarityText);
  FIELD(carImage);
  FIELD(carTypeIcon);
  FIELD(carTypeText);
  FIELD(nameText);
  FIELD(quantityText);
  FIELD(namePlate);
}

void RewardCardView2D::Bind(Row<DRewardable> rewardable) { Bind(MakeShared<RewardItemData>(RewardItemData{rewardable})); }

void RewardCardView2D::OnBinding(RewardItem item) {
  const Row<DCar> car = item->GetRewardableAs<DCar>();
  const Row<DCurrency> currency = item->GetRewardableAs<DCurrency>();
  for (const Ref<SceneObject> part :
      {carImage->object, carTypeIcon->object, carTypeText->object, rarityBadge->object, manufacturerIcon->object})
    part->SetActive(car);
  rarityPlate->object->SetActive(car || currency);
  currencyImage->object->SetActive(currency);
  const bool showsQuantity = !currency && item->Amount > 1;  // a currency has its amount in place of a name
  quantityText->SetText(showsQuantity ? "x" + StringHelpers::FormatValueCommas(item->Amount) : "");
  if (car) ShowCar(car);
  else if (currency) ShowCurrency(*currency, item->Amount);
  else LogError("A card can't show a reward of this type: " + ClassName(typeid(*item->Rewardable)));
}

void RewardCardView2D::OnUnbinding(RewardItem) {
  Tween::CompleteAndKillAll(glow);
  Tween::CompleteAndKillAll(rarityPlate);
}

void RewardCardView2D::ShowColors(Color color, float strength) {
  background->SetColor(color.Mix(Color::Hex(0x1A212B), 1 - strength));
  background->SetLower(Color::Hex(0x10151C));
  border->SetColor(color);
  glow->SetColor(color.Alpha(0));
}

void RewardCardView2D::ShowCar(Row<DCar> car) {
  const Color color = car->GetRarityColor();
  ShowColors(color, .65f);
  rarityText->SetText(car->GetRarityName());
  rarityText->SetColor(color);
  manufacturerIcon->SetSprite(car->GetManufacturerIcon());
  rarityBadge->SetSprite(car->GetCarCardRarityBadgeImage());
  CarThumbs::ShowPlayerCar(carImage, car);
  carTypeIcon->SetSprite(car->GetCarTypeIcon());
  carTypeIcon->SetColor(color);
  carTypeText->SetText(car->GetCarTypeCopy()->copy());
  carTypeText->SetColor(color);
  nameText->SetText(car->Name());
}

// Cards show only gold and cash, since cases contain no other currency.
void RewardCardView2D::ShowCurrency(const DCurrency& currency, int amount) {
  const bool isGold = currency.currencyType == eCurrencyType::Gold;
  const Color color = Color::Hex(isGold ? 0xFFC21A : 0x5AC84A);
  ShowColors(color, .55f);
  currencyImage->SetSprite(isGold ? "icon/gold" : "icon/cash");
  nameText->SetText(StringHelpers::FormatValueCommas(amount));
  rarityText->SetText((isGold ? UICopy::General_Gold() : UICopy::General_Cash())->copy());
  rarityText->SetColor(color);
}

void RewardCardView2D::PlayReveal() {
  if (!HasBoundData()) return;
  const eRarity rarity = Data()->Rewardable->rarity;
  float finalAlpha = 0;  // rare cards keep glowing
  if (rarity == eRarity::Epic) finalAlpha = .35f;
  if (rarity == eRarity::Legendary) finalAlpha = .55f;
  Tween::CompleteAndKillAll(glow);
  Tween::CompleteAndKillAll(rarityPlate);
  glow->SetAlpha(1);
  Tween::Fade(glow, finalAlpha, .7f)->SetUnscaled();
  Tween::Scale(rarityPlate, {0, 1, 1}, .25f)->From()->SetEase(Ease::OutBack)->SetDelay(.2f)->SetUnscaled();
}

// ---- RewardCardView3D: a card with front and back

void RewardCardView3D::Declare(Declaration& d) {
  RewardCardView2D::Declare(d);
  FIELD(back);
  FIELD(pivot);
}

void RewardCardView3D::FlipToFront() {
  if (HasBoundData() && state == ViewState::Back) Flip(ViewState::Front, Transition::Animated);
}
void RewardCardView3D::FlipToBack() {
  if (state == ViewState::Front) Flip(ViewState::Back, Transition::Animated);
}
void RewardCardView3D::ShowFront() {
  if (HasBoundData()) Flip(ViewState::Front, Transition::Instant);
}

void RewardCardView3D::PlayReveal() {
  if (state == ViewState::Front) RewardCardView2D::PlayReveal();
  else FlipToFront();
}

void RewardCardView3D::AtPointerClick(PointerEvent& event) {
  const bool isTurning = bool(flipSequence);  // the player can't see yet what the card shows
  if (!isTurning) RewardCardView2D::AtPointerClick(event);
}

void RewardCardView3D::Flip(ViewState to, Transition transition) {
  constexpr float halfDuration = .16f;  // time in s for half of the flip, after which only the card's edge is visible
  Kill(flipSequence);
  state = to;
  pivot->SetLocalEulerAngles({0, 0, 0});
  if (transition == Transition::Instant) return ShowSide();
  flipSequence = Sequence::Create();
  flipSequence->SetUnscaled();
  flipSequence->Append(Tween::LocalRotate(pivot, {0, 90, 0}, halfDuration)->SetEase(Ease::InQuad));
  flipSequence->AppendCallback(To<&RewardCardView3D::OnHalfFlipped>(this));
  flipSequence->Append(Tween::LocalRotate(pivot, {0, 0, 0}, halfDuration)->SetEase(Ease::OutBack));
  flipSequence->OnComplete(To<&RewardCardView3D::OnFlipCompleted>(this));
}

void RewardCardView3D::OnHalfFlipped() {
  ShowSide();
  if (state == ViewState::Back) return;
  RewardCardView2D::PlayReveal();
  RevealStarted();
}

void RewardCardView3D::OnFlipCompleted() {
  if (state == ViewState::Front) FlippedToFrontComplete();
  else FlippedToBackComplete();
}

}  // namespace UI
