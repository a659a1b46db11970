/*
 * Sells gold through two buttons, each bound to one pack. Show creates the popup and chooses the
 * packs for the gold that is needed. A press takes the payment through Purchases::Buy, and only a
 * paid outcome leads on to Purchases::Claim, which adds the gold. The result of that claim is kept
 * in didPurchaseGold, which the opener can read once the popup has closed.
 */
#include "ui/store/RaceExtenderGoldPurchasePopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Graphics.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI::Popups {

REGISTER(RaceExtenderGoldPurchasePopup);

void RaceExtenderGoldPurchasePopup::GoldOfferButton::Declare(Declaration& d) {
  FIELD(header);
  FIELD(goldAmountLabel);
  FIELD(dollarPriceLabel);
  FIELD(coinImage);
}
void RaceExtenderGoldPurchasePopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(specialOffer);
  FIELD(offer2);
  CALL(OnSpecialOfferPressed);
  CALL(OnOfferPressed);
  CALL(ClosePopup);
}

// Returns null if the popup can't be created. The closed callback isn't called then.
Ref<RaceExtenderGoldPurchasePopup> RaceExtenderGoldPurchasePopup::Show(int goldRequired, ClosedCallback closed) {
  const auto popup = UIPopupManager::CreatePopup<RaceExtenderGoldPurchasePopup>(UIPopupType::Races_ExtenderGoldPurchase);
  if (!popup) return nullptr;
  popup->Initialise(goldRequired, std::move(closed));
  return popup;
}

void RaceExtenderGoldPurchasePopup::Initialise(int goldRequired, ClosedCallback closed) {
  OnInitialise(std::move(closed));
  // The sheet is sorted by size, so the smallest sufficient packs come first.
  std::vector<Row<DGoldPack>> packs;
  for (Row<DGoldPack> pack : Data_Common::GoldPacks())
    if (pack->isActive && pack->gold >= goldRequired) packs.push_back(pack);
  // For example, active packs of 100, 300, 700 and 1500 gold and a need of 250 leave 300, 700 and
  // 1500, cut to 300 and 700. A need of 1000 leaves 1500 and a null, which hides the second
  // button.
  packs.resize(2);  // exactly two packs; missing packs are null
  specialOfferPack = packs[0];
  standardOfferPack = packs[1];
  specialOffer.SetGoldPackInfo(specialOfferPack, /*icon=*/1);
  offer2.SetGoldPackInfo(standardOfferPack, /*icon=*/2);
}

void RaceExtenderGoldPurchasePopup::GoldOfferButton::SetGoldPackInfo(Row<DGoldPack> pack, int icon) const {
  const Ref<SceneObject> button = coinImage->object->Parent()->Parent();  // the coins are in the picture on the button
  // Hides the whole button, so that a missing pack can't be pressed.
  button->SetActive(bool(pack));
  if (!pack) return;
  coinImage->SetTexture(DPurchase::GetIcon("GoldPack_00" + std::to_string(icon)));
  dollarPriceLabel->SetText(pack->PriceString());
  goldAmountLabel->SetText(StringHelpers::FormatValueCommas(pack->gold));
}

void RaceExtenderGoldPurchasePopup::AtDestruction() {
  Assets::UnloadResourcesTexture(specialOffer.coinImage);
  Assets::UnloadResourcesTexture(offer2.coinImage);
  UIPopupBase::AtDestruction();
}

// ---- buying

void RaceExtenderGoldPurchasePopup::TryPurchase(Row<DGoldPack> pack) {
  Purchases::Buy(pack, To<&RaceExtenderGoldPurchasePopup::OnServerPurchaseConfirmed>(this));
}

// The payment is made at this point, but the gold isn't granted yet. After a cancelled or failed
// payment the popup stays open, so the player can try again.
void RaceExtenderGoldPurchasePopup::OnServerPurchaseConfirmed(Row<DPurchase>, Purchases::Outcome outcome) {
  if (outcome == Purchases::Outcome::Failed) return ShowUnhandledError("Purchase error", ErrorCode::UNKNOWN_ERROR);
  if (outcome != Purchases::Outcome::Paid) return;
  Purchases::Claim(To<&RaceExtenderGoldPurchasePopup::OnPurchasesClaimed>(this));
}

void RaceExtenderGoldPurchasePopup::OnPurchasesClaimed(Row<DServerCall> call, int error) {
  // Has to be set before ClosePopup, so that the closed callback sees the result. A failed claim
  // closes the popup, too: the payment stays unfinished in the platform's store.
  didPurchaseGold = error == ErrorCode::SUCCESS;
  if (!didPurchaseGold) ShowUnhandledError(call, error);
  // The server may answer after the popup has gone.
  if (!IsDestroyed()) ClosePopup();
}

}  // namespace UI::Popups
