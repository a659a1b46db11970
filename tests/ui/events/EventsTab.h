#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "core/UnbiasedTime.h"
#include "engine/storage/Files.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerSettings.h"
#include "server/GameServer.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ServerRaces.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/events/EventPanel.h"
#include "ui/events/HomeLiveEventsModule.h"
#include "ui/events/LiveEventProgressBar.h"
#include "ui/events/LiveEventScrollItem.h"

// The Events tab of a player who has completed the tutorials, an hour after a series and a chain event have begun.
struct EventsTab : Interface {
  template <class T> using Ref = engine::Ref<T>;
  template <class T> using Shared = engine::Shared<T>;
  using Value = engine::Value;
  using Card = Ref<LiveEventScrollItem>;
  static constexpr int64_t hour = 3600;  // s
  static constexpr int64_t day = 24 * hour;

  server::GameServer server;
  Ref<HomeLiveEventsModule> tab;

  EventsTab() {
    server.TrustPlayers();  // so that tests can give players what they need
    server.Start(/*port=*/0, engine::Files::DataFolder());
    server.PassTime(TimeUntilNewEvents());
    Storage::ServerSettings().SetServerURL(server.Address());
    SignIn();
    Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
    Go(UIScreenType::Home);
    tab = engine::Templates::Make("home/HomeLiveEventsModule", screens->Canvas()->object)->Get<HomeLiveEventsModule>();
    Open();
  }

  // Returns the time in s until an hour after the next day on which a series and a chain event begin.
  static int64_t TimeUntilNewEvents() {
    constexpr int64_t cycle = 224 * day;  // after this time, the same series and chain events begin on the same day again
    const int64_t now = std::time(nullptr);
    const int64_t nextCycle = (now / cycle + 1) * cycle;
    return nextCycle + hour - now;
  }

  // Advances the clocks of the game and its server.
  void PassTime(int64_t seconds) {
    server.PassTime(seconds);
    engine::Clock::SetUtcTicks(engine::Clock::UtcTicks() + seconds * engine::Clock::TicksPerSecond);
  }

  // Opens the tab again and waits until all animations have ended.
  void Open() {
    if (tab->IsOpen()) {
      tab->SetVisible(false, Transition::Instant);
      world::Play(3);
    }
    tab->SetVisible(true, Transition::Instant);
    EXPECT_TRUE(world::Await([&] { return !SelectedId().empty(); }));
    world::Play(2);
  }

  // ---- the cards of the events

  std::vector<Card> Cards() { return tab->object->All<LiveEventScrollItem>(engine::Scope::Descendants); }

  Card Find(const std::string& id) {
    for (const Card& card : Cards())
      if (card->LiveEventData()->ID() == id) return card;
    ADD_FAILURE() << "there is no card for " << id;
    return nullptr;
  }

  std::string SelectedId() {
    for (const Card& card : Cards())
      if (card->IsSelected()) return card->LiveEventData()->ID();
    return "";
  }

  // Scrolls to the card of an event and selects it, as the game does by itself, without a touch.
  void Select(const std::string& id) {
    tab->SelectEventInCarousel(id);
    world::Play(1);
  }

  // Presses the card of an event, which selects it or, if it is selected already, enters the event.
  void Press(const std::string& id) {
    if (const Card card = Find(id)) card->object->FindDescendant("Button")->Get<KovraButton>()->onClick();
    world::Play(1);
  }

  // ---- panels and popups

  static void PressButton(Ref<engine::SceneObject> in, const char* button) {
    in->FindDescendant(button)->Get<KovraButton>()->onClick();
    world::Play(.1);
  }
  void PressInPopup(const char* button) { PressButton(popups->CurrentPopup()->object, button); }

  static void Close(Ref<UIPopupBase> popup) {
    popup->ClosePopup();
    world::Play(1);
  }

  // Selects an event, and returns the bar with its prizes, which begins to fill.
  Ref<LiveEventProgressBar> ShowPrizeBar(const std::string& id) {
    tab->SelectEventInCarousel(id);
    world::Play(2);
    const auto bar = tab->ActivePanel()->object->Get<LiveEventProgressBar>(engine::Scope::Descendants, engine::Inactive::Include);
    bar->SetupEventBar(Find(id)->LiveEventData(), LiveEventProgressBar::Style::Complex);
    return bar;
  }

  // ---- the player's data about events, which tests change as the server would

  template <class T> Shared<T> Event(const std::string& id) { return std::dynamic_pointer_cast<T>(Find(id)->LiveEventData()); }

  // Returns a date of the server, in s since 1970.
  static int64_t DaysFromNow(int days) {
    return (UnbiasedTime::Now() - engine::Clock::UnixEpoch) / engine::Clock::TicksPerSecond + days * day;
  }

  // Returns server data of a running event: these details, and dates so far away that they don't matter to the test.
  static Value::Map RunningEvent(Value::Map details, int daysSinceStart = 100) {
    details["startDate"] = DaysFromNow(-daysSinceStart);
    details["endDate"] = DaysFromNow(300);
    return details;
  }

  // Returns today's takedown challenge, which now offers cards for a good result.
  Shared<ChallengeInfo> ChallengeWithOffer() {
    const Value::Map offer{
        {"gold", 50},
        {"carDetails", Value::Map{{"carType", "civic"}}},
        {"offerEnd", DaysFromNow(300)},
        {"details", Value::Map{{"copy", "LeaderboardOffer_Daily_Takedown"}, {"positionRequired", 50}}},
    };
    const Value::Map round{{"eventStart", DaysFromNow(-1)}, {"eventEnd", DaysFromNow(300)}, {"offer", offer}};
    const auto challenge = Event<ChallengeInfo>("Daily_Takedown");
    challenge->ParseServerData(Value::Map{{"currentRound", round}});
    return challenge;
  }

  // Sends the server a result of today's takedown challenge.
  static void DriveTodaysTakedowns(int points) {
    auto& calls = Data_Common::ServerCalls();
    const std::string car = AddCar("civic", /*performanceIndex=*/325);
    const Value race = AnswerTo(calls.raceStart_Daily(), {"Daily_Takedown_Race01", car, /*raceLevel=*/"L", /*gridSize=*/1});
    Value::List result = WonRace(race["raceID"]);
    result.push_back(points);
    AnswerTo(calls.raceEnd_Daily(), result);
  }
};
