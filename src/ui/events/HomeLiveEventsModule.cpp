#include "ui/events/HomeLiveEventsModule.h"
#include "core/NonGameplayRandom.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/events/EventInfos.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/profile/AlertsManager.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/events/ChainEventPopups.h"
#include "ui/events/ChallengeEventPanel.h"
#include "ui/events/EventsBackground.h"
#include "ui/events/LiveEventScrollItem.h"
#include "ui/home/Header.h"

using namespace engine;

REGISTER(HomeLiveEventsModule);

using Kovra::DeviceScreen, Kovra::ScreenDimensions;
using UI::Popups::ConversationPopup;
using Item = Ref<LiveEventScrollItem>;

constexpr float panelFadeDuration = .35f, pressCooldown = .5f;  // s

static Row<DGameMode> DailyTakedown() { return Data_Gameplay::Challenges().Daily_Takedown(); }
static Row<DGameMode> DailyDistance() { return Data_Gameplay::Challenges().Daily_Distance(); }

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
  isInCooldown = false;
  UI::Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = !IsPortrait()});
  RefreshEventsData();
}

void HomeLiveEventsModule::OnClose() {
  HomeScreenModule::OnClose();
  StopRoutines();
  for (auto* tween : {&refreshCooldown, &delayedSelection}) Kill(std::exchange(*tween, nullptr));
  ClearScrollItems();
}

void HomeLiveEventsModule::OnScreenSlidingStarts(bool slideIn) {
  if (slideIn) return;
  // The next tab controls the header now.
  DeviceScreen::ScreenDimensionsChanged.Remove<&HomeLiveEventsModule::OnScreenDimensionsChanged>(this);
  if (activePanel) {
    activePanel->TransitionOut(panelFadeDuration);
    activePanel = nullptr;
    object->Get<EventsBackground>(Scope::Descendants, Inactive::Include)->Darken(panelFadeDuration);
    UIScreenManager::LockUIInput(false);
  }
  Kill(std::exchange(refreshCooldown, nullptr));
}

void HomeLiveEventsModule::OnScreenDimensionsChanged(ScreenDimensions, ScreenDimensions) {
  if (!IsOpen()) return;
  // The races popup needs the whole header.
  const bool isRacesPopupOpen = UIPopupManager::Instance()->IsPopupOpen(UIPopupType::Races);
  UI::Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = !IsPortrait() && !isRacesPopupOpen});
  PlaceItems();
  for (size_t i = 0; i < items.size(); ++i)
    if (items[i]->IsSelected()) BringCarouselItemInView(int(i));
}

// Keeps the screen black after a race while the tab is being built, since its cards appear before the first panel; but only until
// the deadline.
Routine HomeLiveEventsModule::CoverUntilShown(Ref<HomeLiveEventsModule> tab) {
  constexpr double maxWait = 1.74;  // s
  co_await UI::Fader::WaitFadeToBlack(.1f);
  const double deadline = Clock::realTime + maxWait;
  while (tab && tab->IsOpen() && !tab->activePanel && Clock::realTime < deadline) co_await NextFrame();
  UI::Fader::FadeToClear(.471f);
}

// Accepts a game mode or the id of an event: where the player comes from, or wants to go.
void HomeLiveEventsModule::ParseHistoryTag(const std::any& tag) {
  if (const auto fader = activePanel ? nullptr : UI::Fader::InstanceOrDefault()) fader->StartRoutine(CoverUntilShown(this));
  DisplayOfferAfterRace = true;
  if (const auto* id = std::any_cast<std::string>(&tag)) EventIdToSelectWhenLoaded = *id;
  const auto* mode = std::any_cast<Row<DGameMode>>(&tag);
  if (!mode || !*mode) return;
  const auto series = Progress().GetSpecialEventInfo(*mode);
  if (series) GotoSpecialEvent(series);
  EventIdToSelectWhenLoaded = (*mode)->id;
}

void HomeLiveEventsModule::EachFrame() {
  HomeScreenModule::EachFrame();
  // For developers: the space bar selects a random event.
  if (items.empty() || !Input::IsPressed(Key::Space) || UIPopupManager::IsAnyPopupOpen()) return;
  LogInfo("Carousel Tap Bash");
  SelectEventInCarousel(items[size_t(NonGameplayRandom().Range(0, int(items.size())))]->LiveEventData()->ID());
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
  if (error == ErrorCode::SUCCESS) ShowEvents();
  else if (items.empty()) StartRoutine(ShowKnownEvents());
}

// Shows the events that the session has provided, once the player has closed the message about the failed refresh.
Routine HomeLiveEventsModule::ShowKnownEvents() {
  while (UIPopupManager::IsAnyPopupOpen()) co_await NextFrame();
  if (items.empty()) ShowEvents();
}

void HomeLiveEventsModule::ShowEvents() {
  if (UIScreenManager::CurrentScreen() != UIScreenType::Home) return;
  UpdateEventsUI();
  Kill(delayedSelection);
  const auto select = [this] {
    const std::string id = std::exchange(EventIdToSelectWhenLoaded, "");
    SelectEventInCarousel(id);
  };
  delayedSelection = Tween::Delay(.4f, To(this, select))->SetUnscaled();
}

void HomeLiveEventsModule::UpdateEventsUI() {
  ClearScrollItems();
  for (auto& event : SortEvents(GetAllEvents())) CreateEventItem(event);
  PlaceItems();
  AlertsManager::ForceUpdateAlertStates({AlertType::Event_Any});
  if (Tutorials().IsTutorialCompleted(Tutorial::EndlessTakedown)) ShowUnseenEvents();
  SetupTutorial();
}

// Reveals new events with an animation, except for challenges, and selects the first of them that has races. Without any, the
// carousel slides in.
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
    if (mode != eGameMode::Community && EventIdToSelectWhenLoaded.empty()) EventIdToSelectWhenLoaded = event->ID();
  }
  if (hasNewEvents) return;
  carouselScrollRect->SetNormalizedPosition({0, 0});
  Tween::CompleteAndKillAll(carousel);
  Tween::AnchorMoveX(carousel, carousel->Size().x, .5f)->From();
}

std::vector<HomeLiveEventsModule::Event> HomeLiveEventsModule::GetAllEvents() {
  std::vector<Event> events;
  const auto addEvents = [&](eGameMode mode, auto isListed) {
    for (auto& [id, info] : Progress().GetEventsOfType(mode))
      if (isListed(*info)) events.push_back(std::dynamic_pointer_cast<LiveEventInfo>(info));
  };
  addEvents(eGameMode::Challenge,
      [](EventInfo& info) { return info.TimeRemainingInSeconds() >= 1 || static_cast<ChallengeInfo&>(info).HasPrize(); });
  addEvents(eGameMode::SpecialEvent, [](EventInfo& info) {
    const auto& series = static_cast<SpecialEventInfo&>(info);
    return !series.IsCompleted() && !series.HasEnded() && !series.IsExpired();
  });
  addEvents(eGameMode::Community, [](EventInfo& info) { return static_cast<CommunityEventInfo&>(info).IsValid; });
  // A chain event with an unclaimed prize gets no card: a popup shows its prize instead.
  addEvents(eGameMode::ChainEvent, [this](EventInfo& info) {
    auto& chain = static_cast<ChainEventInfo&>(info);
    if (!chain.HasPrize())
      return chain.State() == ChainEventInfo::EventState::Open || chain.State() == ChainEventInfo::EventState::Locked;
    UI::Popups::ChainEventCompletePopup::ShowChainEventCompletePopup(
        Progress().GetChainEventInfo(chain.GameMode()), To(this, [this](auto) {
          if (!IsDestroyed() && IsOpen()) SelectEventInCarousel("");
        }));
    return false;
  });
  return events;
}

// Unclaimed prizes come first, then the daily challenges, then events that the server prioritises.
std::vector<HomeLiveEventsModule::Event> HomeLiveEventsModule::SortEvents(const std::vector<Event>& events) {
  std::vector<Event> sorted;
  const auto append = [&](auto matches) {
    for (auto& event : events)
      if (matches(*event) && std::ranges::find(sorted, event) == sorted.end()) sorted.push_back(event);
  };
  append([](LiveEventInfo& event) {
    const auto* challenge = dynamic_cast<ChallengeInfo*>(&event);
    return challenge && challenge->HasPrize();
  });
  append([](LiveEventInfo& event) { return event.GameMode() == DailyTakedown(); });
  append([](LiveEventInfo& event) { return event.GameMode() == DailyDistance(); });
  append([](LiveEventInfo& event) { return event.CarouselPriority; });
  append([](LiveEventInfo&) { return true; });
  return sorted;
}

// ---- cards

void HomeLiveEventsModule::CreateEventItem(const Event& event) {
  const Item item = eventItemToClone->object->Copy(carouselContent->object)->Get<LiveEventScrollItem>();
  item->object->SetActive(true);
  item->Init(event);
  if (event->GameMode() == DailyDistance() && !UserTutorialData::IsDistanceEventUnlocked()) item->SetLockedForFTUE();
  item->OnTimerExpired = To<&HomeLiveEventsModule::OnTimerExpired>(this);
  item->OnItemClicked = To<&HomeLiveEventsModule::OnItemPressed>(this);
  items.push_back(item);
}

void HomeLiveEventsModule::ClearScrollItems() {
  for (auto& item : items)
    if (item) {
      item->OnModuleClose();
      item->object->Destroy();
    }
  items.clear();
}

// Spaces the cards so closely that the edge of the screen cuts one off if there are more.
void HomeLiveEventsModule::PlaceItems() {
  constexpr float margin = 24, gap = 8;  // units
  float x = margin;
  for (auto& item : items) {
    item->FitToOrientation(IsPortrait());
    item->rect.SetAnchoredPosition({x + item->rect.Width() / 2, item->rect.AnchoredPosition().y});
    x += item->rect.Width() + gap;
  }
  carouselContent->SetWidth(x - gap + margin);
}

Item HomeLiveEventsModule::FindItem(const DGameMode& mode) const {
  for (auto& item : items)
    if (item->LiveEventData()->GameMode() == &mode) return item;
  return nullptr;
}

// Scrolls until the card and a part of its neighbours are visible, but not beyond the scroll limits, since the list would spring
// back.
void HomeLiveEventsModule::BringCarouselItemInView(int index) {
  constexpr float neighbourWidth = 88;  // units
  const engine::RectTransform& card = items[size_t(index)]->rect;
  const float viewWidth = carouselScrollRect->Viewport().Width(), left = card.AnchoredPosition().x - card.Width() / 2;
  const float fullyVisibleX =
      Clamp(carouselContent->AnchoredPosition().x, neighbourWidth - left, viewWidth - neighbourWidth - left - card.Width());
  carouselScrollRect->StopMovement();
  const float lastX = viewWidth - carouselContent->Width();
  Tween::AnchorMoveX(carouselContent, std::min(std::max(fullyVisibleX, lastX), 0.f), .35f)->SetUnscaled();
}

void HomeLiveEventsModule::SelectEventInCarousel(const std::string& eventId) {
  if (items.empty()) return;
  const auto found = std::ranges::find_if(items, [&](auto& item) { return item->LiveEventData()->ID() == eventId; });
  const size_t index = found == items.end() ? 0 : size_t(found - items.begin());
  SelectItem(items[index]);
  BringCarouselItemInView(int(index));
}

void HomeLiveEventsModule::SelectItem(Item selectedItem) {
  for (auto& item : items)
    if (item != selectedItem) item->OnSelected(false);
  selectedItem->OnSelected(true);
  StopRoutines();
  StartRoutine(RefreshEventPanel(selectedItem->LiveEventData()));
}

void HomeLiveEventsModule::OnItemPressed(Item item) {
  Kill(std::exchange(delayedSelection, nullptr));  // the player was faster than the automatic selection
  EventIdToSelectWhenLoaded = "";
  const bool isReady = !isInCooldown;
  isInCooldown = true;
  item->SetPressable(false);
  Tween::Delay(pressCooldown, To(this, [this, item] {
    isInCooldown = false;
    if (item) item->SetPressable(true);
  }))->SetUnscaled();
  if (!item->IsSelected()) {
    BringCarouselItemInView(int(std::ranges::find(items, item) - items.begin()));  // the card may be partly off screen
    return SelectItem(item);
  }
  const Event event = item->LiveEventData();
  const bool isSeries = event->GameMode()->GameMode() == eGameMode::SpecialEvent;
  const Row<DTracking> tracking = isSeries ? Data_Common::Tracking().Hero_Escort() : Data_Common::Tracking().Event_Events();
  tracking->LogEvent({.action = {"Press"}, .label = {"Race", event->ID()}});
  if (isReady && item->CanGoToRace()) GotoItem(event);
}

void HomeLiveEventsModule::OnTimerExpired(Item item) {
  if (UIScreenManager::CurrentScreen() != UIScreenType::Home || !IsOpen()) return;
  if (const auto series = std::dynamic_pointer_cast<SpecialEventInfo>(item->LiveEventData())) {
    series->onEventRemoved.Remove<&HomeLiveEventsModule::ForceRefreshEvents>(this);  // a second expiry would add it twice
    series->onEventRemoved.Add<&HomeLiveEventsModule::ForceRefreshEvents>(this);
    series->CheckEndEventConditions();
  }
  for (auto& other : items)  // keeps the selection after the refresh
    if (other->IsSelected() && EventIdToSelectWhenLoaded.empty()) EventIdToSelectWhenLoaded = other->LiveEventData()->ID();
  RefreshEventsData();
}

// ---- the panel of the selected event

Ref<EventPanel> HomeLiveEventsModule::PanelFor(const LiveEventInfo& event) const {
  switch (event.GameMode()->GameMode()) {
    case eGameMode::Challenge: return challengeEventPanel;
    case eGameMode::SpecialEvent: return specialEventPanel;
    case eGameMode::Community: return communityEventPanel;
    case eGameMode::ChainEvent: return chainEventPanel;
    default: return nullptr;
  }
}

Routine HomeLiveEventsModule::RefreshEventPanel(Event event) {
  const auto background = object->Get<EventsBackground>(Scope::Descendants, Inactive::Include);
  if (activePanel) {
    activePanel->TransitionOut(panelFadeDuration);
    activePanel = nullptr;
    background->Darken(panelFadeDuration);
  }
  co_await RealSeconds(panelFadeDuration);
  activePanel = PanelFor(*event);
  if (!activePanel) co_return;
  activePanel->FadeIn(panelFadeDuration);
  background->Brighten(panelFadeDuration);
  ShowInPanel(*activePanel, event);
}

void HomeLiveEventsModule::ShowInPanel(EventPanel& panel, const Event& event) {
  if (event->GameMode() != DailyDistance()) return panel.Init(event);
  if (!UserTutorialData::IsDistanceEventUnlocked()) return static_cast<ChallengeEventPanel&>(panel).InitForFTUE(event);
  panel.Init(event);
  // The introduction is still due, whether or not the race tab has announced the event before.
  const bool isNew = Tutorials().GetTutorialProgress(Tutorial::DailyDistance) < DailyDistanceStep::DriveRace;
  if (!isNew || Tutorials().IsInRestrictedTutorial()) return;
  if (ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_DailyDistance_Start_02()))
    Tutorials().SetTutorialProgress(Tutorial::DailyDistance, DailyDistanceStep::DriveRace);
}

// ---- tutorial: a new player's first event

void HomeLiveEventsModule::SetupTutorial() {
  const int step = Tutorials().GetTutorialProgress(Tutorial::EndlessTakedown);
  const Item takedown = FindItem(*DailyTakedown()), distance = FindItem(*DailyDistance());
  if (step == EndlessTakedownStep::DriveRace && takedown)
    UIPopupManager::DelayPopupShow(ConversationPopup::ShowFingerPopup(&takedown->rect), ConversationPopup::PopupShortDelay);
  if (step != EndlessTakedownStep::ReturnToEvents) return;
  if (distance) distance->object->SetActive(false);
  else LogError("The Events tab has no card for the daily distance event");
  ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_FinishedMid(), To(this, [distance](auto) {
    if (distance) {
      distance->object->SetActive(true);
      distance->PlayRevealAnimation();
    }
  }));
  FTUETracker::CompleteObjective("Tutorial_Complete");
  Tutorials().SetTutorialComplete(Tutorial::EndlessTakedown);
  Tutorials().SetTutorialProgress(Tutorial::MissionsPanel, 1);
}
