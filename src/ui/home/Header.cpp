#include "ui/home/Header.h"
#include "core/pooling/VerySimpleObjectPool.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/home/HeaderBars.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/NewsPopup.h"
#include "ui/settings/SettingsPopup.h"
#include "ui/store/CurrencyPopups.h"
#include "ui/store/HomeStoreModule.h"

using namespace engine;

namespace UI {

REGISTER(Header);

Static<Header::HeaderTarget> Header::raceEndTarget{HeaderTarget::None};
static constexpr float transitionDuration = .25f;  // s

void Header::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(powerContainer);
  FIELD(powerBar);
  FIELD(powerCirclePosition);
  FIELD(currencyShowerPool);
  FIELD(cashBar);
  FIELD(goldBar);
  FIELD(landscapeContainer);
  FIELD(playerAvatar);
  FIELD(playerName);
  FIELD(newsUnreadCount);
  FIELD(newsButtonLandscape);
  FIELD(settingsButtonLandscape);
  FIELD(rewardsButton);
  FIELD(avatarHolderLandscape);
  FIELD(gradientHolder);
  CALL(PressCash);
  CALL(PressGold);
  CALL(PressRewards);
}

void Header::OnAwake() {
  newsButtonLandscape->onClick.RemoveAll();
  newsButtonLandscape->onClick.Add<&Header::OnNewsButtonPressed>(this);
  settingsButtonLandscape->onClick.RemoveAll();
  settingsButtonLandscape->onClick.Add<&Header::OnSettingsButtonPressed>(this);
  moneyPosition = goldBar->rect.ParentRect()->AnchoredPosition().x;
  UIScreenManager::ScreenOpened.Add<&Header::OnScreenOpened>(this);
  Storage::User().OnSessionStarted.Add<&Header::OnSessionStarted>(this);
  Storage::User().NewsData().OnNewsChanged.Add<&Header::OnNewsChanged>(this);
  Storage::User().InventoryData().OnCurrencyChanged.Add<&Header::OnCurrencyChanged>(this);
  Storage::User().InventoryData().OnShortage.Add<&Header::OnShortage>(this);
  Reset();
}

void Header::AtEnable() { ResponsiveOrientationTrigger::OnChanged.Add<&Header::OnOrientationChanged>(this); }
void Header::AtDisable() { ResponsiveOrientationTrigger::OnChanged.Remove<&Header::OnOrientationChanged>(this); }
void Header::OnOrientationChanged(bool isPortrait) {
  Tween::CompleteAndKillAll(goldBar->rect.ParentRect());  // the whole layout has changed
  lastRotationFrame = Clock::frame;
  TriggerResponse(isPortrait);
  RefreshAvatar();
}

void Header::TriggerResponse(bool isPortrait) {
  landscapeContainer->SetAlpha(isPortrait ? 0 : 1);
  landscapeContainer->SetBlocksTouches(!isPortrait);
  landscapeContainer->SetInteractable(!isPortrait);
}

// ---- visibility

bool Header::IsInfoPanelVisible() { return IsInstantiated() && Instance()->object->IsActive(); }

void Header::OnScreenOpened(Ref<UIScreenBase> screen) {
  if (screen->ScreenType() != UIScreenType::Loading) SetInfoPanelVisible(screen->ShowsHeader());
}

void Header::ShowButtons(bool areVisible) {
  for (const Ref<KovraButton> button : {newsButtonLandscape, settingsButtonLandscape, rewardsButton})
    button->object->SetActive(AreButtonsActive() && areVisible);
}
void Header::UpdateButtons() {
  cashBar->SetPlusButtonActive(AreButtonsActive());
  goldBar->SetPlusButtonActive(AreButtonsActive());
  ShowButtons(isFullyVisible);
}

// Shows the whole header, or only the money: the other parts fade, and the money moves to make room for the buttons.
void Header::UpdateVisibleParts(Transition transition) {
  const bool showsAll = !showsOnlyMoney || isOverGarage;
  if (isFullyVisible == showsAll) return;
  isFullyVisible = showsAll;
  const bool isAnimated = transition == Transition::Animated && object->IsActive() && lastRotationFrame != Clock::frame;
  for (const Ref<RectTransform> part : {gradientHolder, powerContainer, avatarHolderLandscape}) {
    const Ref<CanvasGroup> group = part->object->Get<CanvasGroup>();
    Tween::KillAll(group);
    if (showsAll || !isAnimated) part->object->SetActive(showsAll);
    if (!isAnimated) group->SetAlpha(showsAll);
    else
      Tween::Fade(group, showsAll, transitionDuration)->SetUnscaled()->OnComplete(To(this, [this, part] {
        part->object->SetActive(isFullyVisible);
      }));
  }
  SlideMoney(isAnimated ? Transition::Animated : Transition::Instant);
}

// Moves the money to its place beside the buttons, which have just appeared or disappeared: determines that place from the final
// layout, then slides there from the old one.
void Header::SlideMoney(Transition transition) {
  RectTransform& moneyRect = *goldBar->rect.ParentRect();
  const float oldX = goldBar->rect.Position().x;  // pixels
  Tween::KillAll(&moneyRect);
  const auto finish = [this, &moneyRect] {
    ShowButtons(isFullyVisible);
    moneyRect.SetAnchoredPosition({moneyPosition, moneyRect.AnchoredPosition().y});
  };
  finish();
  if (transition == Transition::Instant) return;
  Rebuild(moneyRect);
  const float newX = goldBar->rect.Position().x;
  ShowButtons(true);  // they move out together with the money
  Rebuild(moneyRect);
  const auto anchoredXFor = [&, currentX = goldBar->rect.Position().x](
                                float targetX) { return moneyPosition + (targetX - currentX) / moneyRect.ToScreen().x.x; };
  moneyRect.SetAnchoredPosition({anchoredXFor(oldX), moneyRect.AnchoredPosition().y});
  Tween::AnchorMoveX(&moneyRect, anchoredXFor(newX), transitionDuration)->SetUnscaled()->OnComplete(To(this, finish));
}

void Header::SetOverGarage(bool isOver) {
  const Ref<Header> header = InstanceOrDefault();
  if (!header) return;
  header->isOverGarage = isOver;
  header->UpdateButtons();
  // The garage appears within one frame, and a header that fades in would show the page below.
  header->UpdateVisibleParts(Transition::Instant);
}

void Header::SetInfoPanelVisible(bool visible, InfoPanelOptions options) {
  Ref<Header> header = InstanceOrDefault();
  if (!header) return;
  header->showsOnlyMoney = options.showOnlyCashAndGold;
  header->UpdateVisibleParts(visible ? Transition::Animated : Transition::Instant);
  if (visible == header->object->IsActive()) return;
  header->object->SetActive(visible);
  if (visible) {
    InstantUpdateAllCurrencyInfo();
    UpdatePlayerInfo();
  }
}

// ---- level and money

bool Header::AllowAnimatedCurrencyUpdate() { return IsInstantiated() && Instance()->allowAnimatedCurrencyUpdate; }
void Header::SetAllowAnimatedCurrencyUpdate(bool to) {
  if (Ref<Header> header = InstanceOrDefault()) {
    header->allowAnimatedCurrencyUpdate = to;
    header->areCoinsExpected = false;
  }
}

delegateLoaded Header::HoldUpdates(Until until, const delegateLoaded& answer) {
  SetAllowAnimatedCurrencyUpdate(false);
  return Then([until, answer](Row<DServerCall> call, int error) {
    const auto resumeUpdates = [] {
      SetAllowAnimatedCurrencyUpdate(true);
      UpdateMoney();
    };
    // What the player has paid is shown at once. Only winnings wait.
    const auto showExpense = [](HeaderCurrencyBar& bar, int remaining) {
      if (remaining < bar.Amount()) bar.UpdateAnimated(remaining);
    };
    const bool endsWithAnswer = error != ErrorCode::SUCCESS || until == Until::Answered;
    if (endsWithAnswer) resumeUpdates();
    else if (const Ref<Header> header = InstanceOrDefault()) {
      showExpense(*header->cashBar, Storage::User().Cash());
      showExpense(*header->goldBar, Storage::User().Gold());
    }
    answer(call, error);
    const Ref<Header> header = InstanceOrDefault();
    if (!endsWithAnswer && until == Until::CoinsLanded && header && !header->areCoinsExpected) {  // the winnings weren't coins
      resumeUpdates();
      UpdatePower();
    }
  });
}

void Header::Reset() {
  Ref<Header> header = InstanceOrDefault();
  if (!header || !Storage::User().IsLoggedIn()) return;
  UpdateMoneyImmediately();
  UpdatePower();
  UpdatePlayerInfo();
}

void Header::OnCurrencyChanged(eCurrencyType currency) {
  if (currency == eCurrencyType::Level) UpdatePower();
  else if (currency == eCurrencyType::Cash || currency == eCurrencyType::Gold)
    UpdateMoney(currency == eCurrencyType::Cash, currency == eCurrencyType::Gold);
}

void Header::OnShortage(Row<DServerCall> call, bool& isMoreOffered) { isMoreOffered = CurrencyPopups::OfferMissingCurrency(call); }

void Header::UpdateMoneyImmediately() {
  Ref<Header> header = InstanceOrDefault();
  if (!header) return;
  header->cashBar->UpdateImmediately(Storage::User().Cash());
  header->goldBar->UpdateImmediately(Storage::User().Gold());
}

void Header::UpdateMoney(bool updateCash, bool updateGold) {
  if (!AllowAnimatedCurrencyUpdate()) return;
  auto update = [](HeaderCurrencyBar& bar, int to) {
    if (IsInfoPanelVisible()) bar.UpdateAnimated(to);
    else bar.UpdateImmediately(to);
  };
  if (updateCash) update(*Instance()->cashBar, Storage::User().Cash());
  if (updateGold) update(*Instance()->goldBar, Storage::User().Gold());
}

void Header::UpdatePower() {
  if (AllowAnimatedCurrencyUpdate()) Instance()->powerBar->UpdatePower(Transition::Animated);
}

void Header::UpdatePowerImmediately() {
  if (!IsInstantiated()) return;
  Instance()->powerBar->UpdatePower(Transition::Instant);
  const UIScreenType lastScreen = UIScreenManager::LastScreen();
  Storage::User().ShowLevelUpIfPending(
      {.recordScreenHistory = lastScreen != UIScreenType::Game && lastScreen != UIScreenType::GameEnd});
}

void Header::InstantUpdateAllCurrencyInfo() {
  if (!IsInfoPanelVisible() || !AllowAnimatedCurrencyUpdate()) return;
  Instance()->powerBar->UpdatePower(Transition::Instant);
  UpdateMoneyImmediately();
}

void Header::SetCashAndGoldButtonsActive(bool active) {
  Ref<Header> header = InstanceOrDefault();
  if (!header) return;
  header->areButtonsAllowed = active;
  header->UpdateButtons();
}

// ---- player info

void Header::UpdatePlayerInfo() {
  Ref<Header> header = InstanceOrDefault();
  if (!header) return;
  header->TriggerResponse(Canvas::shape == eShape::Portrait);
  header->OnNewsChanged();
  header->playerName->SetText(Storage::User().DisplayName());
  RefreshAvatar();
}

void Header::OnNewsChanged() { Popups::ShowUnreadNews(newsUnreadCount); }

void Header::RefreshAvatar() {
  Ref<Header> header = InstanceOrDefault();
  if (header)
    Storage::User().GetProfileAvatar(To(header.Get(), [image = header->playerAvatar](Ref<Texture> texture, bool) {
      if (image) image->SetTexture(texture ? texture : Assets::avatarMissingTexture());
    }));
}

Ref<Texture> Header::GetLoadedAvatar() { return IsInstantiated() ? Instance()->playerAvatar->GetTexture() : nullptr; }

// ---- coins

Ref<CurrencyShowerController> Header::CurrencyShower(eCurrencyType currency, int amount, const ShowerOptions& options) {
  Ref<Header> header = InstanceOrDefault();
  if (!header || amount < 1) return nullptr;
  Ref<Transform> bar = header->powerCirclePosition;
  if (currency == eCurrencyType::Cash) bar = header->cashBar->IconTransform();
  if (currency == eCurrencyType::Gold) bar = header->goldBar->IconTransform();
  const Ref<Transform> start = options.start ? options.start : UIScreenManager::Instance()->Canvas()->object->Transform();
  const Ref<Transform> end = options.end ? options.end : bar;
  Ref<CurrencyShowerController> shower = GetCurrencyShower(options.showOverPopup);
  if (!shower) return nullptr;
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
  Ref<Header> header = InstanceOrDefault();
  if (!header) return nullptr;
  Ref<SceneObject> shower = header->currencyShowerPool->GetPooledObject();
  if (!shower) return nullptr;
  const Ref<UIPopupManager> popupManager = UIPopupManager::InstanceOrDefault();
  const Ref<Transform> container = showOverPopup && popupManager ? popupManager->PopupContainer() : nullptr;
  if (container && container->object->IsActive()) {
    shower->SetParent(container->object);
    shower->SetAsLastSibling();
  } else if (!showOverPopup || popupManager) shower->SetParent(header->object);
  return shower->Get<CurrencyShowerController>();
}

void Header::ClearCurrencyShowers() {
  if (Ref<Header> header = InstanceOrDefault()) header->currencyShowerPool->ReleaseAllPooledObjects();
}

bool Header::AreCoinsFlying() {
  const Ref<Header> header = InstanceOrDefault();
  return header && !header->currencyShowerPool->GetActiveObjects<CurrencyShowerController>().empty();
}

void Header::OnCoinHitsHeader(CurrencyShowerController::CoinData coin) {
  if (IsDestroyed()) return;
  const auto countCoin = [&](HeaderCurrencyBar& bar, int ownedAmount) {  // another shower may have ended, and shown the full amount
    bar.IncrementValueBounce(std::clamp(ownedAmount - bar.Amount(), 0, coin.coinValue));
  };
  if (coin.currencyType == eCurrencyType::Power) powerBar->IncrementPower(coin.coinValue);
  if (coin.currencyType == eCurrencyType::Gold) countCoin(*goldBar, Storage::User().Gold());
  if (coin.currencyType == eCurrencyType::Cash) countCoin(*cashBar, Storage::User().Cash());
  if (!coin.lastCoin) return;
  SetAllowAnimatedCurrencyUpdate(true);
  UpdateMoneyImmediately();
  UpdatePowerImmediately();
}

// ---- buttons

void Header::OnPressGoToStore(StoreRequest request) {
  if (Storage::User().TutorialData().IsInRestrictedTutorial()) return;
  Data_Common::Tracking().Event_Header()->LogEvent({.action = {"Press"}, .label = {"Store", request.cashPack ? "Cash" : "Gold"}});
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) {
    using Target = HomeStoreModule::StoreScrollerTarget;
    Target target = request.cashPack ? Target::CashDivider : Target::GoldDivider;
    if (request.requestFromMissingGold) target = Target::GoldPack;
    home->StoreModule()->currencyTypeRedirection = target;
    home->SelectTab(MainNavModules::Store);
    home->ParseHistoryTag(HomeScreen::StoreTag(request.cashPack));
  } else if (UIScreenManager::CurrentScreen() == UIScreenType::GameEnd) {
    raceEndTarget = request.cashPack ? HeaderTarget::Store_Cash : HeaderTarget::Store_Gold;
    UIScreenManager::GetCurrentScreenInstance()->HandleBackButton();
  } else
    UIScreenManager::SwitchScreen(UIScreenType::Home,
        {.recordScreenHistory = UIScreenManager::CurrentScreen() != UIScreenType::Rewards,
            .customHistoryTag = MainNavModules::Store});
}

void Header::OnPressGoToRewards() {
  if (Storage::User().TutorialData().IsInRestrictedTutorial()) return;
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) home->SelectTab(MainNavModules::Race);
  else if (UIScreenManager::CurrentScreen() == UIScreenType::GameEnd) {
    raceEndTarget = HeaderTarget::Cases;
    UIScreenManager::GetCurrentScreenInstance()->HandleBackButton();
  } else UIScreenManager::SwitchScreen(UIScreenType::Home, {.customHistoryTag = MainNavModules::Race});
}

void Header::OnSettingsButtonPressed() {
  if (UIScreenManager::CurrentScreen() == UIScreenType::Home)
    Popups::SettingsPopup::ShowSettingsPopup(To(this, [](Ref<UIPopupBase>) { Reset(); }));
}

void Header::OnNewsButtonPressed() {
  if (UIScreenManager::CurrentScreen() == UIScreenType::Home)
    Popups::NewsPopup::RefreshAndShow(To(this, [](Ref<UIPopupBase>) { Reset(); }));
}

}  // namespace UI
