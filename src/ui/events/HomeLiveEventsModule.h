#pragma once
#include "engine/interface/Controls.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/DeviceScreen.h"
#include "ui/home/HomeScreenModule.h"

class ChainEventInfo;
class ChallengeInfo;
class DGameMode;
class EventPanel;
class LiveEventInfo;
class LiveEventScrollItem;
class SpecialEventInfo;
class UIPopupBase;
namespace engine {
class Tween;
}

// The Events tab: a carousel of everything that runs now, and below it the panel of the event that is chosen. The first tap on a
// card chooses it, the next one goes there.
//   HomeLiveEventsModule.cpp         carousel, panels, tutorial
//   HomeLiveEventsModuleActions.cpp  what a second tap does: races, prizes, the car of a series
class HomeLiveEventsModule : public HomeScreenModule {
 public:
  std::string EventIdToSelectWhenLoaded;                               // after the next answer of the server; "": the first one
  bool DisplayOfferAfterRace = false;                                  // the player has come from a race
  engine::Ref<EventPanel> ActivePanel() const { return activePanel; }  // none

  void RefreshEventsData();  // at most every two seconds, unless the player has just changed something
  void SelectEventInCarousel(const std::string& eventId);
  void ClaimPrize(const engine::Shared<ChallengeInfo>& challenge);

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
  using Item = engine::Ref<LiveEventScrollItem>;

  // ---- the carousel
  void ForceRefreshEvents();
  void OnEventsRefreshed(Row<DServerCall> item, int error);
  engine::Routine ShowKnownEvents();
  void ShowEvents();
  void UpdateEventsUI();
  std::vector<Event> GetAllEvents();
  static std::vector<Event> SortEvents(const std::vector<Event>& events);
  void CreateEventItem(const Event& event);
  void ClearScrollItems();
  void PlaceItems();
  void ShowUnseenEvents();
  Item FindItem(const DGameMode& mode) const;
  void BringCarouselItemInView(int index);
  void SelectItem(Item item);
  void OnItemPressed(Item item);
  void OnTimerExpired(Item item);
  void AtDimensions(Kovra::ScreenDimensions, Kovra::ScreenDimensions);

  // ---- panels
  static engine::Routine CoverUntilShown(engine::Ref<HomeLiveEventsModule> tab);
  engine::Routine RefreshEventPanel(Event event);
  engine::Ref<EventPanel> PanelFor(const LiveEventInfo& event) const;
  void Fill(EventPanel& panel, const Event& event);

  // ---- tutorial
  void SetupTutorial();

  // ---- on to an event
  void GotoItem(const Event& event);
  void GotoChallenge(const engine::Shared<ChallengeInfo>& info);
  void GotoSpecialEvent(const engine::Shared<SpecialEventInfo>& info);
  void GotoChainEvent(const engine::Shared<ChainEventInfo>& info);
  void SetupSpecialEventCar();
  void OnSpecialEventCarSetup(Row<DServerCall> item, int error);
  void OnSpecialEventIntroDialogueClosed(engine::Ref<UIPopupBase> popup);
  void OnRacesPopupClosed(engine::Ref<UIPopupBase> popup);

  std::vector<Item> items;
  engine::Ref<EventPanel> activePanel;
  engine::Ref<engine::Tween> refreshLock, selection;
  bool isInCooldown = false;  // a card was pressed just now

  engine::Ref<engine::RectTransform> carousel, carouselContent;
  engine::Ref<LiveEventScrollItem> eventItemToClone;
  engine::Ref<engine::ScrollView> carouselScrollRect;
  engine::Ref<EventPanel> challengeEventPanel, specialEventPanel, communityEventPanel, chainEventPanel;
};
