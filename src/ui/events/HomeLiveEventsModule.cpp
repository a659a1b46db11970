#include "ui/events/HomeLiveEventsModule.h"
#include "core/NonGameplayRandom.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "game/meta/events/EventInfos.h"
#include "game/profile/AlertsManager.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/events/ChainEventPopups.h"
#include "ui/events/EventPanel.h"
#include "ui/events/EventsBackground.h"
#include "ui/events/LiveEventScrollItem.h"
#include "ui/home/Header.h"

using namespace engine;

REGISTER(HomeLiveEventsModule);

using Kovra::DeviceScreen, Kovra::ScreenDimensions;

void HomeLiveEventsModule::Declare(Declaration& d) {
  HomeScreenModule::Declare(d);
  FIELD(carousel);
  FIELD(carouselContent);
  FIELD(eventItemToClone);
  FIELD(carouselScrollRect);
  FIELD(challengeEventPanel);
  FIELD(specialEventPanel);
  FIELD(communityEventPanel);
  FIELD(chainEventPanel);
  FIELD(eventsBackground);
}

// ---- opening and closing

void HomeLiveEventsModule::AtCreation() {
  HomeScreenModule::AtCreation();
  eventItemToClone->object->SetActive(false);
  for (auto& panel : {challengeEventPanel, specialEventPanel, communityEventPanel, chainEventPanel}) {
    panel->object->SetActive(false);
    panel->object->Get<engine::CanvasGroup>()->SetAlpha(0);
  }
}
void HomeLiveEventsModule::AtEnable() {
  DeviceScreen::ScreenDimensionsChanged.Add<&HomeLiveEventsModule::OnScreenDimensionsChanged>(this);
}
void HomeLiveEventsModule::AtDisable() {
  DeviceScreen::ScreenDimensionsChanged.Remove<&HomeLiveEventsModule::OnScreenDimensionsChanged>(this);
}

void HomeLiveEventsModule::OnOpen() {
  HomeScreenModule::OnOpen();
  if (UI::Fader::IsFaderOnScreen()) UI::Fader::FadeToClear(.5f);
  isInPressCooldown = false;
  UpdateHeader();
  RefreshEventsData();
}

void HomeLiveEventsModule::OnClose() {
  HomeScreenModule::OnClose();
  StopRoutines();
  for (auto& tween : {refreshCooldown, delayedSelection}) Kill(tween);
  ClearScrollItems();
}

void HomeLiveEventsModule::OnScreenSlidingStarts(bool slideIn) {
  if (slideIn) return;
  // The next tab controls the header now. AtEnable listens again when this tab returns.
  DeviceScreen::ScreenDimensionsChanged.Remove<&HomeLiveEventsModule::OnScreenDimensionsChanged>(this);
  if (activePanel) {
    HideActivePanel();
    UIScreenManager::LockUIInput(false);  // the tutorial's pointer may have locked it
  }
  Kill(refreshCooldown);
}

void HomeLiveEventsModule::OnScreenDimensionsChanged(ScreenDimensions, ScreenDimensions) {
  if (!IsOpen()) return;
  UpdateHeader();
  PlaceItems();
  for (auto& item : items)
    if (item->IsSelected()) BringCarouselItemInView(item);
}

// In landscape, the header shows only cash and gold, unless the races popup is open, which needs all of it.
void HomeLiveEventsModule::UpdateHeader() {
  const bool isRacesPopupOpen = UIPopupManager::Instance()->IsPopupOpen(UIPopupType::Races);
  UI::Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = !IsPortrait() && !isRacesPopupOpen});
}

// ---- returning to an event

// After a race, keeps the screen black until the panel of the selected event appears, but no longer than maxWait. Otherwise, the
// cards would be visible without a panel for a moment.
Routine HomeLiveEventsModule::CoverUntilShown(Ref<HomeLiveEventsModule> tab) {
  constexpr double maxWait = 1.74;       // s; chosen by eye, like the fades
  constexpr float fadeDuration = .471f;  // s
  co_await UI::Fader::WaitFadeToBlack(.1f);
  const double deadline = Clock::realTime + maxWait;
  while (tab && tab->IsOpen() && !tab->activePanel && Clock::realTime < deadline) co_await NextFrame();
  UI::Fader::FadeToClear(fadeDuration);
}

void HomeLiveEventsModule::ParseHistoryTag(const std::any& tag) {
  const auto* announcedEventId = std::any_cast<std::string>(&tag);
  const auto* modeOfLastRace = std::any_cast<Row<DGameMode>>(&tag);

  const auto fader = UI::Fader::InstanceOrDefault();
  if (!activePanel && fader) fader->StartRoutine(CoverUntilShown(this));
  DisplayOfferAfterRace = true;  // a race may have brought an offer; without one, this has no effect

  if (announcedEventId) EventIdToSelectWhenLoaded = *announcedEventId;
  if (modeOfLastRace && *modeOfLastRace) ReturnToEvent(*modeOfLastRace);
}

void HomeLiveEventsModule::ReturnToEvent(Row<DGameMode> mode) {
  if (const auto series = Progress().GetSpecialEventInfo(mode)) GotoSpecialEvent(series);  // opens the popup with its races again
  EventIdToSelectWhenLoaded = mode->id;
}

// ---- current events

void HomeLiveEventsModule::RefreshEventsData() {
  if (!refreshCooldown) ForceRefreshEvents();
}

void HomeLiveEventsModule::ForceRefreshEvents() {
  if (!IsOpen()) return;
  constexpr float minRefreshInterval = 2;  // s
  Kill(refreshCooldown);
  refreshCooldown = Tween::Delay(minRefreshInterval, {})->SetUnscaled();
  Progress().RefreshLiveEvents(To<&HomeLiveEventsModule::OnEventsRefreshed>(this));
}

void HomeLiveEventsModule::OnEventsRefreshed(Row<DServerCall>, int error) {
  if (IsDestroyed() || !IsOpen()) return;
  if (error == ErrorCode::SUCCESS) ShowEventsAndSelect();
  else if (items.empty()) StartRoutine(ShowKnownEvents());
}

// Shows the events that are known from the sign-in or an earlier refresh, once the player has closed the message about the failed
// one.
Routine HomeLiveEventsModule::ShowKnownEvents() {
  while (UIPopupManager::IsAnyPopupOpen()) co_await NextFrame();
  if (items.empty()) ShowEventsAndSelect();
}

void HomeLiveEventsModule::ShowEventsAndSelect() {
  if (UIScreenManager::CurrentScreen() != UIScreenType::Home) return;
  UpdateEventsUI();
  Kill(delayedSelection);
  const auto select = [this] { SelectEventInCarousel(std::exchange(EventIdToSelectWhenLoaded, "")); };
  delayedSelection = Tween::Delay(.4f, To(this, select))->SetUnscaled();
}

void HomeLiveEventsModule::UpdateEventsUI() {
  ClearScrollItems();
  ShowChainEventPrizes();
  for (auto& event : SortEvents(GetAllEvents())) CreateEventItem(event);
  PlaceItems();
  AlertsManager::ForceUpdateAlertStates({AlertType::Event_Any});
  // During the takedown tutorial, the player needs the takedown event, so no other event may be selected.
  if (Tutorials().IsTutorialCompleted(Tutorial::EndlessTakedown)) ShowUnseenEvents();
  SetupTutorial();
}

// Shows the prizes of completed chain events in popups, since these events have no cards.
void HomeLiveEventsModule::ShowChainEventPrizes() {
  const auto selectFirstEvent = [this](auto) {
    if (!IsDestroyed() && IsOpen()) SelectEventInCarousel("");
  };
  for (auto& [id, info] : Progress().GetEventsOfType(eGameMode::ChainEvent)) {
    const auto chain = std::dynamic_pointer_cast<ChainEventInfo>(info);
    if (chain->HasPrize()) UI::Popups::ChainEventCompletePopup::ShowChainEventCompletePopup(chain, To(this, selectFirstEvent));
  }
}

// Reveals new events with an animation, except for challenges, and selects the first of them that has races. If there are no new
// events, the carousel slides in instead.
void HomeLiveEventsModule::ShowUnseenEvents() {
  bool hasNewEvents = false;
  for (auto& item : items) {
    const Event event = item->LiveEventData();
    if (event->HasSeen()) continue;
    event->SetSeen();
    const eGameMode mode = event->GameMode()->GameMode();
    if (mode == eGameMode::Challenge) continue;
    item->PlayRevealAnimation();
    hasNewEvents = true;
    const bool hasRaces = mode != eGameMode::Community;
    if (hasRaces && EventIdToSelectWhenLoaded.empty()) EventIdToSelectWhenLoaded = event->ID();
  }
  if (!hasNewEvents) SlideCarouselIn();
}

void HomeLiveEventsModule::SlideCarouselIn() {
  carouselScrollRect->SetNormalizedPosition({0, 0});
  Tween::CompleteAndKillAll(carousel);
  Tween::AnchorMoveX(carousel, carousel->Size().x, .5f)->From();
}

// ---- for developers

// The space bar selects a random event.
void HomeLiveEventsModule::EachFrame() {
  HomeScreenModule::EachFrame();
  if (items.empty() || !Input::IsPressed(Key::Space) || UIPopupManager::IsAnyPopupOpen()) return;
  LogInfo("Carousel Tap Bash");
  const int index = NonGameplayRandom().Range(0, int(items.size()));
  SelectEventInCarousel(items[size_t(index)]->LiveEventData()->ID());
}
