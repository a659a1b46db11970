#include "core/pooling/VerySimpleObjectPool.h"
#include "engine/interface/Canvas.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/home/Header.h"
#include "ui/home/HeaderBars.h"
#include "ui/store/CurrencyPopups.h"

using namespace engine;

namespace UI {

// ---- updates, unless they are held back. Power: the points that lead to the player's next level.

void Header::UpdateMoney(bool updateCash, bool updateGold) {
  if (!AllowAnimatedCurrencyUpdate()) return;
  const auto update = [](HeaderCurrencyBar& bar, int to) {
    if (IsInfoPanelVisible()) bar.UpdateAnimated(to);
    else bar.UpdateImmediately(to);
  };
  if (updateCash) update(*Instance()->cashBar, Storage::User().Cash());
  if (updateGold) update(*Instance()->goldBar, Storage::User().Gold());
}

void Header::UpdatePower() {
  if (AllowAnimatedCurrencyUpdate()) Instance()->powerBar->UpdatePower(Transition::Animated);
}

void Header::InstantUpdateAllCurrencyInfo() {
  if (!IsInfoPanelVisible() || !AllowAnimatedCurrencyUpdate()) return;
  Instance()->powerBar->UpdatePower(Transition::Instant);
  UpdateMoneyImmediately();
}

void Header::OnCurrencyChanged(eCurrencyType currency) {
  if (currency == eCurrencyType::Level) UpdatePower();
  else UpdateMoney(/*updateCash=*/currency == eCurrencyType::Cash, /*updateGold=*/currency == eCurrencyType::Gold);
}

void Header::OnShortage(Row<DServerCall> call, bool& isMoreOffered) { isMoreOffered = CurrencyPopups::OfferMissingCurrency(call); }

// ---- updates in any case

void Header::UpdateMoneyImmediately() {
  const Ref<Header> header = InstanceOrDefault();
  if (!header) return;
  header->cashBar->UpdateImmediately(Storage::User().Cash());
  header->goldBar->UpdateImmediately(Storage::User().Gold());
}

static void CelebrateNewLevel() {
  const UIScreenType lastScreen = UIScreenManager::LastScreen();
  const bool comesFromRace = lastScreen == UIScreenType::Game || lastScreen == UIScreenType::GameEnd;
  Storage::User().ShowLevelUpIfPending({.recordScreenHistory = !comesFromRace});
}

void Header::UpdatePowerImmediately() {
  if (!IsInstantiated()) return;
  Instance()->powerBar->UpdatePower(Transition::Instant);
  CelebrateNewLevel();
}

// ---- holding updates back

bool Header::AllowAnimatedCurrencyUpdate() { return IsInstantiated() && Instance()->allowAnimatedCurrencyUpdate; }

void Header::SetHeld(bool isHeld) {
  allowAnimatedCurrencyUpdate = !isHeld;
  areCoinsExpected = false;
}

void Header::BeginHold() {
  if (const Ref<Header> header = InstanceOrDefault()) header->SetHeld(true);
}

void Header::EndHold() {
  if (const Ref<Header> header = InstanceOrDefault()) header->SetHeld(false);
}

// A hold ends in one of these ways:
//   here                     after a failure, or if there is nothing to wait for
//   in OnCoinHitsHeader      when the last coin lands
//   when HomeScreen opens    after the screen that has opened the case
delegateLoaded Header::HoldUpdates(Until until, const delegateLoaded& answer) {
  BeginHold();
  return Then([until, answer](Row<DServerCall> call, int error) {
    if (error != ErrorCode::SUCCESS || until == Until::Answered) {
      EndHold();
      UpdateMoney();  // leaves out the level points: those of an upgrade arrive as coins, after its animation
      return answer(call, error);
    }
    ShowExpenses();
    answer(call, error);  // may let coins fly to the bars, which sets areCoinsExpected
    const Ref<Header> header = InstanceOrDefault();
    const bool endsLater = until == Until::CaseOpened || !header || header->areCoinsExpected;
    if (endsLater) return;
    EndHold();  // the winnings weren't coins
    UpdateMoney();
    UpdatePower();
  });
}

// Updates the bars at once if the player has paid. Winnings appear later, when their coins arrive.
void Header::ShowExpenses() {
  const Ref<Header> header = InstanceOrDefault();
  if (!header) return;
  const auto showExpense = [](HeaderCurrencyBar& bar, int remaining) {
    if (remaining < bar.Amount()) bar.UpdateAnimated(remaining);
  };
  showExpense(*header->cashBar, Storage::User().Cash());
  showExpense(*header->goldBar, Storage::User().Gold());
}

// ---- coins

Ref<Transform> Header::DestinationOf(eCurrencyType currency) const {
  switch (currency) {
    case eCurrencyType::Cash: return cashBar->IconTransform();
    case eCurrencyType::Gold: return goldBar->IconTransform();
    default: return powerCirclePosition;
  }
}

Ref<CurrencyShowerController> Header::CurrencyShower(eCurrencyType currency, int amount, const ShowerOptions& options) {
  const Ref<Header> header = InstanceOrDefault();
  if (!header || amount < 1) return nullptr;
  const Ref<CurrencyShowerController> shower = GetCurrencyShower(options.showOverPopup);
  if (!shower) return nullptr;
  const Ref<Transform> start = options.start ? options.start : UIScreenManager::Instance()->Canvas()->object->Transform();
  const Ref<Transform> end = options.end ? options.end : header->DestinationOf(currency);
  if (!options.end) header->areCoinsExpected = true;
  const CoinCallback onCoinArrived =
      options.OnCoinReachedDestination ? options.OnCoinReachedDestination : To<&Header::OnCoinHitsHeader>(header.Get());
  shower->StartShower(currency, amount,
      {.startPosition = Vector2(start->Position()),
          .endPosition = Vector2(end->Position()),
          .speedMultiplier = options.speedMultiplier,
          .withTextAnimation = options.withTextAnimation,
          .OnCoinReachedDestination = onCoinArrived,
          .delay = options.delay});
  return shower;
}

Ref<CurrencyShowerController> Header::GetCurrencyShower(bool showOverPopup) {
  const Ref<Header> header = InstanceOrDefault();
  const Ref<SceneObject> shower = header ? header->currencyShowerPool->GetPooledObject() : nullptr;
  if (!shower) return nullptr;
  const Ref<UIPopupManager> popupManager = UIPopupManager::InstanceOrDefault();
  const Ref<Transform> popupContainer = showOverPopup && popupManager ? popupManager->PopupContainer() : nullptr;
  if (popupContainer && popupContainer->object->IsActive()) {
    shower->SetParent(popupContainer->object);
    shower->SetAsLastSibling();
  } else shower->SetParent(header->object);
  return shower->Get<CurrencyShowerController>();
}

void Header::ClearCurrencyShowers() {
  if (const Ref<Header> header = InstanceOrDefault()) header->currencyShowerPool->ReleaseAllPooledObjects();
}

bool Header::AreCoinsFlying() {
  const Ref<Header> header = InstanceOrDefault();
  return header && !header->currencyShowerPool->GetActiveObjects<CurrencyShowerController>().empty();
}

void Header::OnCoinHitsHeader(CurrencyShowerController::CoinData coin) {
  if (IsDestroyed()) return;
  // The last coin of each shower shows the full amounts. Coins of other showers that are still flying then add nothing.
  const auto countCoin = [&](HeaderCurrencyBar& bar, int ownedAmount) {
    bar.IncrementValueBounce(std::clamp(ownedAmount - bar.Amount(), 0, coin.coinValue));
  };
  if (coin.currencyType == eCurrencyType::Power) powerBar->IncrementPower(coin.coinValue);
  if (coin.currencyType == eCurrencyType::Gold) countCoin(*goldBar, Storage::User().Gold());
  if (coin.currencyType == eCurrencyType::Cash) countCoin(*cashBar, Storage::User().Cash());

  if (!coin.lastCoin) return;
  EndHold();
  UpdateMoneyImmediately();
  UpdatePowerImmediately();  // also celebrates a new level
}

}  // namespace UI
