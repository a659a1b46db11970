/*
 * Fills the store's items for cases, cash, gold and the removal of adverts from their records. For
 * the first three, InitData reads the record and passes name, picture, price, amount and sale to
 * the setters of StoreScrollItem. The removal of adverts sets its few parts directly. Cases and
 * cash show the cost in the record, while the items for real money show the price string of their
 * product.
 */
#include "ui/store/StoreProductItems.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI::Store {

REGISTER(StoreCaseScrollItem);
REGISTER(StoreCashScrollItem);
REGISTER(StoreGoldScrollItem);
REGISTER(StoreRemoveAdsScrollItem);

// The price in gold or cash. For items that cost real money, use DPurchase::PriceString.
static std::string Price(const StoreItemData& item) { return StringHelpers::FormatValueCommas(item.Cost.Value); }

// ---- cases

void StoreCaseScrollItem::Declare(Declaration& d) {
  StoreScrollItem::Declare(d);
  FIELD(rareBackground);
  FIELD(epicBackground);
  FIELD(legendaryBackground);
}

void StoreCaseScrollItem::InitData() {
  const auto item = ItemData();
  SetBaseInfo(*item->Case->GetCopy(), item->Case->GetTexture(), Price(*item), item->Cost.Type);
  SetReward(1);  // one case
  SetBackground();
  SetSale(item->Sale);
}

// Needs a record, so AtEnable checks for one before the call. It changes only the button, which
// lets a case that is shown again update its price without loading its picture anew.
void StoreCaseScrollItem::SetCaseCosts() {
  purchaseButton->SetPrice(ItemData()->Cost);
  purchaseButton->SetSale(ItemData()->Sale);
}

void StoreCaseScrollItem::SetBackground() {
  const std::string& name = ItemData()->Case->caseName->id;
  // Exactly one background is active afterwards: "Epic" and "Legendary" have their own, and every
  // other name gets the rare one.
  const bool isEpic = name == "Epic";
  const bool isLegendary = name == "Legendary";
  rareBackground->SetActive(!isEpic && !isLegendary);  // also used for cases below rare
  epicBackground->SetActive(isEpic);
  legendaryBackground->SetActive(isLegendary);
}

// ---- cash and gold

void StoreCashScrollItem::InitData() {
  const auto item = ItemData();
  SetBaseInfo(*item->Data, item->Data->GetIcon(), Price(*item), item->Cost.Type);
  SetReward(item->Value);
  SetSale(item->Sale);
}

void StoreGoldScrollItem::Declare(Declaration& d) {
  StoreScrollItem::Declare(d);
  FIELD(goldBg);
  FIELD(greyBg);
  OPTIONAL(anim);
  FIELD(animationDelay);
}

void StoreGoldScrollItem::InitData() {
  const auto item = ItemData();
  // The zeros are fixed text and not padding: index 3 gives "GoldPack_003".
  const std::string pictureName = "GoldPack_00" + std::to_string(item->ImageIndex);  // larger packs show more gold
  SetBaseInfo(*item->Data, DPurchase::GetIcon(pictureName), item->Data->PriceString(), item->Cost.Type);
  SetReward(item->Value);
  SetSale(item->Sale);
}

void StoreGoldScrollItem::SetGoldBg(bool isGold) {
  goldBg->SetActive(isGold);
  greyBg->SetActive(!isGold);
}

// Does nothing if the template has no animator. Otherwise the caller's routine waits for the delay
// first, .7 s by default, and then starts the animation without waiting for its end.
Routine StoreGoldScrollItem::HighlightPack() {
  if (!anim) co_return;
  co_await Seconds(animationDelay);
  anim->Play("GoldPackHighlight");
}

// ---- no adverts

void StoreRemoveAdsScrollItem::Declare(Declaration& d) {
  StoreGenericScrollItem::Declare(d);
  FIELD(descriptionLabel);
}

// This item has no amount and no sale, so SetReward and SetSale aren't called. The currency IAP
// goes with a price that is already a finished string.
void StoreRemoveAdsScrollItem::InitData() {
  const Row<DStoreGeneric> product = ItemData()->Data;
  SetText(nameLabel, product->NameSplit());
  SetText(descriptionLabel, product->DescriptionSplit());
  purchaseButton->SetPrice(product->PriceString(), eCurrencyType::IAP);
}

}  // namespace UI::Store
