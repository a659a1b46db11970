#include "engine/animation/Tween.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/EventInfos.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/events/HomeLiveEventsModule.h"
#include "ui/events/LiveEventScrollItem.h"

using namespace engine;

// ---- which events have a card, and in which order

static bool IsListed(const LiveEventInfo& event) {
  if (const auto* challenge = dynamic_cast<const ChallengeInfo*>(&event))
    return challenge->TimeRemainingInSeconds() >= 1 || challenge->HasPrize();
  if (const auto* series = dynamic_cast<const SpecialEventInfo*>(&event))
    return !series->IsCompleted() && !series->HasEnded() && !series->IsExpired();
  if (const auto* community = dynamic_cast<const CommunityEventInfo*>(&event)) return community->IsValid;
  if (const auto* chain = dynamic_cast<const ChainEventInfo*>(&event))
    return chain->State() == ChainEventInfo::EventState::Open || chain->State() == ChainEventInfo::EventState::Locked;
  return false;
}

std::vector<HomeLiveEventsModule::Event> HomeLiveEventsModule::GetAllEvents() {
  std::vector<Event> events;
  for (const eGameMode mode : {eGameMode::Challenge, eGameMode::SpecialEvent, eGameMode::Community, eGameMode::ChainEvent})
    for (auto& [id, info] : Progress().GetEventsOfType(mode)) {
      const Event event = std::dynamic_pointer_cast<LiveEventInfo>(info);
      if (IsListed(*event)) events.push_back(event);
    }
  return events;
}

// Returns the event's rank in the carousel; lower ranks come first: unclaimed prizes, then daily challenges, then events that the
// server prioritises.
static int CarouselRank(const Shared<LiveEventInfo>& event) {
  if (event->HasPrize()) return 0;
  if (event->GameMode() == Data_Gameplay::Challenges().Daily_Takedown()) return 1;
  if (event->GameMode() == Data_Gameplay::Challenges().Daily_Distance()) return 2;
  return event->CarouselPriority ? 3 : 4;
}

std::vector<HomeLiveEventsModule::Event> HomeLiveEventsModule::SortEvents(std::vector<Event> events) {
  std::ranges::stable_sort(events, {}, &CarouselRank);
  return events;
}

// ---- the cards

void HomeLiveEventsModule::CreateEventItem(const Event& event) {
  const Item item = eventItemToClone->object->Copy(carouselContent->object)->Get<LiveEventScrollItem>();
  item->object->SetActive(true);
  item->Init(event);
  item->OnTimerExpired = To<&HomeLiveEventsModule::OnTimerExpired>(this);
  item->OnItemClicked = To<&HomeLiveEventsModule::OnItemPressed>(this);
  items.push_back(item);
}

void HomeLiveEventsModule::ClearScrollItems() {
  for (auto& item : items) {
    if (!item) continue;
    item->OnModuleClose();
    item->object->Destroy();
  }
  items.clear();
}

// Places the cards side by side. The gaps are so narrow that the edge of the screen cuts a card off: the list visibly continues.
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

Ref<LiveEventScrollItem> HomeLiveEventsModule::FindItem(const DGameMode& mode) const {
  for (auto& item : items)
    if (item->LiveEventData()->GameMode() == &mode) return item;
  return nullptr;
}

// Scrolls until the card and a part of its neighbours are visible, but not beyond the ends of the list, since it would spring back.
void HomeLiveEventsModule::BringCarouselItemInView(Item item) {
  constexpr float neighborWidth = 88;  // units; visible width of the cards at both sides
  const float viewWidth = carouselScrollRect->Viewport().Width();
  const float cardLeft = item->rect.AnchoredPosition().x - item->rect.Width() / 2;  // from the start of the list
  const float cardRight = cardLeft + item->rect.Width();

  // Positions of the list: 0 shows its start, and lower values show what is further to the right.
  const float currentX = carouselContent->AnchoredPosition().x;
  const float endX = viewWidth - carouselContent->Width();
  const float xWithCardAtLeft = neighborWidth - cardLeft;
  const float xWithCardAtRight = viewWidth - neighborWidth - cardRight;
  const float visibleX = Clamp(currentX, xWithCardAtLeft, xWithCardAtRight);
  const float limitedX = std::min(std::max(visibleX, endX), 0.f);
  carouselScrollRect->StopMovement();
  Tween::AnchorMoveX(carouselContent, limitedX, .35f)->SetUnscaled();
}

void HomeLiveEventsModule::SelectEventInCarousel(const std::string& eventId) {
  if (items.empty()) return;
  const auto found = std::ranges::find_if(items, [&](auto& item) { return item->LiveEventData()->ID() == eventId; });
  const Item item = found == items.end() ? items.front() : *found;
  SelectItem(item);
  BringCarouselItemInView(item);
}

void HomeLiveEventsModule::SelectItem(Item selectedItem) {
  for (auto& item : items)
    if (item != selectedItem) item->OnSelected(false);
  selectedItem->OnSelected(true);
  StopRoutines();  // the panel of the last selection may still be fading in
  StartRoutine(RefreshEventPanel(selectedItem->LiveEventData()));
}

static void TrackPress(const LiveEventInfo& event) {
  // Presses on series are counted by a tracking event of their own, named after the first series.
  const bool isSeries = event.GameMode()->GameMode() == eGameMode::SpecialEvent;
  const Row<DTracking> tracking = isSeries ? Data_Common::Tracking().Hero_Escort() : Data_Common::Tracking().Event_Events();
  tracking->LogEvent({.action = {"Press"}, .label = {"Race", event.ID()}});
}

void HomeLiveEventsModule::OnItemPressed(Item item) {
  Kill(std::exchange(delayedSelection, nullptr));  // the player was faster than the automatic selection
  EventIdToSelectWhenLoaded = "";
  const bool mayEnter = !isInPressCooldown;
  StartPressCooldown(item);
  if (!item->IsSelected()) {
    BringCarouselItemInView(item);  // the card may be partly off screen
    return SelectItem(item);
  }
  const Event event = item->LiveEventData();
  TrackPress(*event);
  if (mayEnter && item->CanGoToRace()) GotoItem(event);
}

// For half a second, the pressed card ignores further presses, and other cards can only be selected. So a double tap selects a
// card, but doesn't enter its event.
void HomeLiveEventsModule::StartPressCooldown(Item item) {
  constexpr float pressCooldown = .5f;  // s
  isInPressCooldown = true;
  item->SetPressable(false);
  Tween::Delay(pressCooldown, To(this, [this, item] {
    isInPressCooldown = false;
    if (item) item->SetPressable(true);
  }))->SetUnscaled();
}

void HomeLiveEventsModule::OnTimerExpired(Item item) {
  if (UIScreenManager::CurrentScreen() != UIScreenType::Home || !IsOpen()) return;
  if (const auto series = std::dynamic_pointer_cast<SpecialEventInfo>(item->LiveEventData())) {
    // The timer may expire more than once, so the listener is removed before it is added.
    series->onEventRemoved.Remove<&HomeLiveEventsModule::ForceRefreshEvents>(this);
    series->onEventRemoved.Add<&HomeLiveEventsModule::ForceRefreshEvents>(this);
    series->CheckEndEventConditions();
  }

  // The refresh replaces the cards. Afterwards, the same event is selected, unless another event has been requested.
  for (auto& other : items)
    if (other->IsSelected() && EventIdToSelectWhenLoaded.empty()) EventIdToSelectWhenLoaded = other->LiveEventData()->ID();
  RefreshEventsData();
}
