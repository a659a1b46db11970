#pragma once
#include <any>
#include <string>
#include <vector>
#include "engine/interface/Controls.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/DeviceScreen.h"
#include "ui/home/HomeScreenModule.h"

class ChainEventInfo;
class ChallengeInfo;
class DGameMode;
class EventPanel;
class EventsBackground;
class LiveEventInfo;
class LiveEventScrollItem;
class SpecialEventInfo;
class UIPopupBase;
namespace engine {
class Tween;
}

// The Events tab: a carousel of current events, and below it the panel of the selected event. The first tap on a card selects it,
// the next one enters the event.
//   HomeLiveEventsModule.cpp          opening, closing and refreshing the tab
//   HomeLiveEventsModuleCarousel.cpp  the events in the carousel, their order, and their selection
//   HomeLiveEventsModulePanels.cpp    the panel of the selected event, and the tutorial
//   HomeLiveEventsModuleActions.cpp   entering events: races, prizes, the car of a series
class HomeLiveEventsModule : public HomeScreenModule {
 public:
  void RefreshEventsData();                                // no-op within two seconds after the last refresh
  void SelectEventInCarousel(const std::string& eventId);  // selects the first event if there is none with this id
  void ClaimPrize(const engine::Shared<ChallengeInfo>& challenge);

  std::string EventIdToSelectWhenLoaded;  // selected after the next refresh; "" for the first event
  bool DisplayOfferAfterRace = false;     // a challenge's offer opens by itself, once, as soon as the challenge is selected

  // ---- for the event panels
  engine::Ref<EventPanel> ActivePanel() const { return activePanel; }  // may be null
  engine::Ref<EventsBackground> Background() const { return eventsBackground; }

  // tag: the game mode from which the player returns, or the id of the event that a dialogue has announced
  void ParseHistoryTag(const std::any& tag) override;
  void OnScreenSlidingStarts(bool slideIn) override;
  void AtCreation() override;
  void EachFrame() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  using Event = engine::Shared<LiveEventInfo>;
  using Item = engine::Ref<LiveEventScrollItem>;  // the card of an event

  // ---- opening the tab
  void OnScreenDimensionsChanged(Kovra::ScreenDimensions, Kovra::ScreenDimensions);
  void UpdateHeader();
  void ReturnToEvent(Row<DGameMode> mode);
  static engine::Routine CoverUntilShown(engine::Ref<HomeLiveEventsModule> tab);  // run by the fader, since the tab may close

  // ---- refreshing: RefreshEventsData calls these, one after another
  void ForceRefreshEvents();  // ignores the cooldown after the last refresh
  void OnEventsRefreshed(Row<DServerCall> item, int error);
  engine::Routine ShowKnownEvents();  // after a failed refresh: shows the events that the device knows
  void ShowEventsAndSelect();         // calls UpdateEventsUI, and selects an event soon after
  void UpdateEventsUI();              // creates the cards, and shows what is new
  void ShowChainEventPrizes();        // in popups
  void ShowUnseenEvents();            // with an animation
  void SlideCarouselIn();

  engine::Ref<engine::Tween> refreshCooldown;   // no further refresh while it runs
  engine::Ref<engine::Tween> delayedSelection;  // selects an event soon after a refresh

  // ---- the carousel
  std::vector<Event> GetAllEvents();  // returns the events that have a card
  static std::vector<Event> SortEvents(std::vector<Event> events);
  void CreateEventItem(const Event& event);
  void ClearScrollItems();
  void PlaceItems();
  Item FindItem(const DGameMode& mode) const;  // null if the event has no card
  void BringCarouselItemInView(Item item);
  void SelectItem(Item item);
  void OnItemPressed(Item item);
  void StartPressCooldown(Item item);
  void OnTimerExpired(Item item);

  std::vector<Item> items;
  Item eventItemToClone;
  bool isInPressCooldown = false;  // a card was pressed less than half a second ago, so no event can be entered
  engine::Ref<engine::RectTransform> carousel;
  engine::Ref<engine::ScrollView> carouselScrollRect;
  engine::Ref<engine::RectTransform> carouselContent;  // contains the cards

  // ---- panels
  void HideActivePanel();
  engine::Routine RefreshEventPanel(Event event);  // fades out the active panel, then shows that of the event
  engine::Ref<EventPanel> PanelFor(const LiveEventInfo& event) const;

  engine::Ref<EventPanel> activePanel;  // null while no panel is shown
  engine::Ref<EventPanel> challengeEventPanel;
  engine::Ref<EventPanel> specialEventPanel;
  engine::Ref<EventPanel> communityEventPanel;
  engine::Ref<EventPanel> chainEventPanel;
  engine::Ref<EventsBackground> eventsBackground;  // behind all panels

  // ---- tutorial
  void SetupTutorial();
  void PointToTakedownEvent();
  void RevealDistanceEvent();

  // ---- entering an event
  void GotoItem(const Event& event);  // calls one of the next three; no-op for community events, which have no races
  void GotoChallenge(const engine::Shared<ChallengeInfo>& info);
  void GotoSpecialEvent(const engine::Shared<SpecialEventInfo>& info);
  void GotoChainEvent(const engine::Shared<ChainEventInfo>& info);
  void InviteToChainEvent(const engine::Shared<ChainEventInfo>& info);

  // ---- entering a series, which the code calls special event. GotoSpecialEvent borrows its car, or shows its races.
  void OnSpecialEventCarSetup(Row<DServerCall> item, int error);
  void OnSpecialEventIntroDialogueClosed(engine::Ref<UIPopupBase> popup);
  void OnRacesPopupClosed(engine::Ref<UIPopupBase> popup);
};
