#include "ui/home/Header.h"
#include "core/pooling/VerySimpleObjectPool.h"
#include "engine/core/Clock.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/UserTutorialData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/home/HeaderBars.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/NewsPopup.h"
#include "ui/settings/SettingsPopup.h"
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
  newsButtonLandscape->onClick.Add<&Header::OnNewsButtonPressed>(this);
  settingsButtonLandscape->onClick.Add<&Header::OnSettingsButtonPressed>(this);
  moneyPosition = MoneyRect().AnchoredPosition().x;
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
  Tween::CompleteAndKillAll(&MoneyRect());  // the sliding animation of cash and gold ends at a position of the old layout
  lastRotationFrame = Clock::frame;
  TriggerResponse(isPortrait);
  RefreshAvatar();
}

// Shows name, avatar, news and settings only in landscape. In portrait, the race tab shows them instead.
void Header::TriggerResponse(bool isPortrait) {
  landscapeContainer->SetAlpha(isPortrait ? 0 : 1);
  landscapeContainer->SetBlocksTouches(!isPortrait);
  landscapeContainer->SetInteractable(!isPortrait);
}

// ---- visible parts

bool Header::IsInfoPanelVisible() { return IsInstantiated() && Instance()->object->IsActive(); }

void Header::OnScreenOpened(Ref<UIScreenBase> screen) {
  if (screen->ScreenType() != UIScreenType::Loading) SetInfoPanelVisible(screen->ShowsHeader());
}

void Header::SetInfoPanelVisible(bool visible, InfoPanelOptions options) {
  const Ref<Header> header = InstanceOrDefault();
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

void Header::SetOverGarage(bool isOver) {
  const Ref<Header> header = InstanceOrDefault();
  if (!header) return;
  header->isOverGarage = isOver;
  header->UpdateButtons();
  // The garage appears within one frame, and a header that fades in would show the page below.
  header->UpdateVisibleParts(Transition::Instant);
}

static void ShowPart(Ref<RectTransform> part, bool isVisible, Transition transition) {
  const Ref<CanvasGroup> group = part->object->Get<CanvasGroup>();
  const float alpha = isVisible ? 1 : 0;
  Tween::KillAll(group);
  if (transition == Transition::Instant) {
    part->object->SetActive(isVisible);
    group->SetAlpha(alpha);
    return;
  }
  if (isVisible) part->object->SetActive(true);
  Tween::Fade(group, alpha, transitionDuration)->SetUnscaled()->OnComplete(To(group.Get(), [part, isVisible] {
    part->object->SetActive(isVisible);
  }));
}

// Shows the whole header, or only cash and gold. The other parts fade in or out, and cash and gold slide, since the buttons beside
// them appear or disappear.
void Header::UpdateVisibleParts(Transition transition) {
  const bool showsAll = !showsOnlyMoney || isOverGarage;
  if (isFullyVisible == showsAll) return;
  isFullyVisible = showsAll;
  const bool wasJustRotated = lastRotationFrame == Clock::frame;  // the new layout replaces the old one without animation
  if (!object->IsActive() || wasJustRotated) transition = Transition::Instant;
  for (const Ref<RectTransform> part : {gradientHolder, powerContainer, avatarHolderLandscape})
    ShowPart(part, showsAll, transition);
  SlideMoney(transition);
}

RectTransform& Header::MoneyRect() const { return *goldBar->rect.ParentRect(); }

// Shows the buttons of the current state, and moves the money to its place beside them.
void Header::PlaceMoney() {
  ShowButtonsIfActive(isFullyVisible);
  MoneyRect().SetAnchoredPosition({moneyPosition, MoneyRect().AnchoredPosition().y});
}

// Shows or hides the buttons, and lets cash and gold slide to the place that this leaves them. The layout determines that place, so
// the slide's start and end are measured on the screen.
void Header::SlideMoney(Transition transition) {
  RectTransform& moneyRect = MoneyRect();
  const auto measureX = [&] { return goldBar->rect.Position().x; };  // pixels
  const float xBefore = measureX();
  Tween::KillAll(&moneyRect);
  PlaceMoney();
  if (transition == Transition::Instant) return;
  LayOutAll(moneyRect);
  const float xAfter = measureX();

  // During the slide, the buttons are visible and move together with cash and gold.
  ShowButtonsIfActive(true);
  LayOutAll(moneyRect);
  const float xWithButtons = measureX();
  const float pixelsPerUnit = moneyRect.ToScreen().x.x;
  const auto positionAt = [&](float x) { return moneyPosition + (x - xWithButtons) / pixelsPerUnit; };
  moneyRect.SetAnchoredPosition({positionAt(xBefore), moneyRect.AnchoredPosition().y});
  Tween::AnchorMoveX(&moneyRect, positionAt(xAfter), transitionDuration)->SetUnscaled()->OnComplete(To<&Header::PlaceMoney>(this));
}

// ---- visible buttons

void Header::SetCashAndGoldButtonsActive(bool active) {
  const Ref<Header> header = InstanceOrDefault();
  if (!header) return;
  header->areButtonsAllowed = active;
  header->UpdateButtons();
}

void Header::UpdateButtons() {
  cashBar->SetPlusButtonActive(AreButtonsActive());
  goldBar->SetPlusButtonActive(AreButtonsActive());
  ShowButtonsIfActive(isFullyVisible);
}

// Shows or hides the buttons beside cash and gold. Inactive buttons stay hidden.
void Header::ShowButtonsIfActive(bool areVisible) {
  for (const Ref<KovraButton> button : {newsButtonLandscape, settingsButtonLandscape, rewardsButton})
    button->object->SetActive(AreButtonsActive() && areVisible);
}

// ---- player info

void Header::Reset() {
  if (!IsInstantiated() || !Storage::User().IsLoggedIn()) return;
  UpdateMoneyImmediately();
  UpdatePower();
  UpdatePlayerInfo();
}

void Header::UpdatePlayerInfo() {
  const Ref<Header> header = InstanceOrDefault();
  if (!header) return;
  header->TriggerResponse(Canvas::shape == eShape::Portrait);
  header->OnNewsChanged();
  header->playerName->SetText(Storage::User().DisplayName());
  RefreshAvatar();
}

void Header::OnNewsChanged() { Popups::ShowUnreadCount(newsUnreadCount); }

void Header::RefreshAvatar() {
  const Ref<Header> header = InstanceOrDefault();
  if (!header) return;
  Storage::User().GetProfileAvatar(To(header.Get(), [image = header->playerAvatar](Ref<Texture> texture, bool) {
    if (image) image->SetTexture(texture ? texture : Assets::avatarMissingTexture());
  }));
}

Ref<Texture> Header::GetLoadedAvatar() { return IsInstantiated() ? Instance()->playerAvatar->GetTexture() : nullptr; }

// ---- pressed buttons

// Leaves the results of a race. The home screen then opens at the target.
static void LeaveRaceEnd(Header::HeaderTarget target) {
  Header::raceEndTarget = target;
  UIScreenManager::GetCurrentScreenInstance()->HandleBackButton();
}

// Opens the store's tab at the offers for cash or gold, which the store then highlights.
static void ShowOffers(HomeScreen& home, Header::StoreRequest request) {
  using Target = HomeStoreModule::StoreScrollerTarget;
  Target target = request.cashPack ? Target::CashDivider : Target::GoldDivider;
  if (request.requestFromMissingGold) target = Target::GoldPack;
  home.StoreModule()->currencyTypeRedirection = target;
  home.SelectTab(MainNavModules::Store);
  home.ParseHistoryTag(HomeScreen::StoreTag(request.cashPack ? eCurrencyType::Cash : eCurrencyType::Gold));  // scrolls there
}

void Header::OnPressGoToStore(StoreRequest request) {
  if (Storage::User().TutorialData().IsInRestrictedTutorial()) return;
  Data_Common::Tracking().Event_Header()->LogEvent({.action = {"Press"}, .label = {"Store", request.cashPack ? "Cash" : "Gold"}});
  if (const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) {
    ShowOffers(*home, request);
  } else if (UIScreenManager::CurrentScreen() == UIScreenType::GameEnd) {
    LeaveRaceEnd(request.cashPack ? HeaderTarget::Store_Cash : HeaderTarget::Store_Gold);
  } else {
    const bool canReturn = UIScreenManager::CurrentScreen() != UIScreenType::Rewards;  // rewards are shown only once
    UIScreenManager::SwitchScreen(
        UIScreenType::Home, {.recordScreenHistory = canReturn, .customHistoryTag = MainNavModules::Store});
  }
}

void Header::OnPressGoToRewards() {
  if (Storage::User().TutorialData().IsInRestrictedTutorial()) return;
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (home) home->SelectTab(MainNavModules::Race);
  else if (UIScreenManager::CurrentScreen() == UIScreenType::GameEnd) LeaveRaceEnd(HeaderTarget::Cases);
  else UIScreenManager::SwitchScreen(UIScreenType::Home, {.customHistoryTag = MainNavModules::Race});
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
