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

// The Events tab of a player who has completed the tutorials, on a day when a series and a chain event begin.
struct EventsTab : Interface {
  template <class T> using Ref = engine::Ref<T>;
  template <class T> using Shared = engine::Shared<T>;
  using Value = engine::Value;
  using Card = Ref<LiveEventScrollItem>;
  static constexpr int64_t day = 86400;          // s
  static constexpr int64_t farAway = 300 * day;  // s; ends of events lie so far ahead that they don't matter
  server::GameServer server;
  Ref<HomeLiveEventsModule> tab;

  EventsTab() {
    server.TrustPlayers();  // so that tests can give players what they need
    server.Start(0, engine::Files::DataFolder());
    constexpr int64_t cycle = 224 * day;  // after this time, all series and chain events begin on the same day again
    constexpr int64_t hour = 3600;        // s
    const int64_t now = std::time(nullptr);
    const int64_t nextCycle = (now / cycle + 1) * cycle;
    server.PassTime(nextCycle + hour - now);
    Storage::ServerSettings().SetServerURL(server.Address());
    SignIn();
    Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
    Go(UIScreenType::Home);
    tab = engine::Templates::Make("home/HomeLiveEventsModule", screens->Canvas()->object)->Get<HomeLiveEventsModule>();
    Open();
  }

  // ---- events
  // Server data of a running event. It began long ago, unless the test says otherwise.
  static Value::Map RunningEvent(Value::Map details, int daysSinceStart = 100) {
    details["startDate"] = Now() - daysSinceStart * day;
    details["endDate"] = Now() + farAway;
    return details;
  }
  template <class T> Shared<T> Event(const std::string& id) { return std::dynamic_pointer_cast<T>(Find(id)->LiveEventData()); }
  // s since 1970
  static int64_t Now() { return (UnbiasedTime::Now() - engine::Clock::UnixEpoch) / engine::Clock::TicksPerSecond; }

  // ---- cards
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
  // Scrolls to the card of an event and selects it, as the game does by itself, without a touch.
  void Select(const std::string& id) {
    tab->SelectEventInCarousel(id);
    world::Play(1);
  }
  // Presses the card of an event, which selects it or enters the event; or a button on the card.
  void Press(const std::string& id, const char* button = "Button") {
    if (const Card card = Find(id)) card->object->FindDescendant(button)->Get<KovraButton>()->onClick();
    world::Play(1);
  }
  static void PressButton(Ref<engine::SceneObject> in, const char* button) {
    in->FindDescendant(button)->Get<KovraButton>()->onClick();
    world::Play(.1);
  }
  Ref<LiveEventProgressBar> ShowPrizeBar(const std::string& id) {  // selects an event, and returns the prize bar on its panel
    tab->SelectEventInCarousel(id);
    world::Play(2);
    const auto bar = tab->ActivePanel()->object->Get<LiveEventProgressBar>(engine::Scope::Descendants, engine::Inactive::Include);
    bar->SetupEventBar(Find(id)->LiveEventData(), LiveEventProgressBar::Style::Complex);  // starts its animation again
    return bar;
  }

  // ---- popups
  void PressInPopup(const char* button) { PressButton(popups->CurrentPopup()->object, button); }
  static void Close(Ref<UIPopupBase> popup) {
    popup->ClosePopup();
    world::Play(1);
  }

  // ---- progress
  void PassTime(int64_t seconds) {  // advances the clocks of the game and its server
    server.PassTime(seconds);
    engine::Clock::SetUtcTicks(engine::Clock::UtcTicks() + seconds * engine::Clock::TicksPerSecond);
  }
  static void DriveTodaysTakedowns(int points) {
    auto& calls = Data_Common::ServerCalls();
    const std::string car = AddCar("civic", /*performanceIndex=*/325);
    const Value race = AnswerTo(calls.raceStart_Daily(), {"Daily_Takedown_Race01", car, /*raceLevel=*/"L", /*gridSize=*/1});
    Value::List result = WonRace(race["raceID"]);
    result.push_back(points);
    AnswerTo(calls.raceEnd_Daily(), result);
  }
  // Returns today's takedown challenge, which now offers cards for a good result.
  Shared<ChallengeInfo> ChallengeWithOffer() {
    const auto challenge = Event<ChallengeInfo>("Daily_Takedown");
    const Value::Map offer{
        {"gold", 50},
        {"carDetails", Value::Map{{"carType", "civic"}}},
        {"offerEnd", Now() + farAway - day},
        {"details", Value::Map{{"copy", "LeaderboardOffer_Daily_Takedown"}, {"positionRequired", 50}}},
    };
    const Value::Map round{{"eventStart", Now() - day}, {"eventEnd", Now() + farAway}, {"offer", offer}};
    challenge->ParseServerData(Value::Map{{"currentRound", round}});
    return challenge;
  }
};
