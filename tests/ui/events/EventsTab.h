#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "core/UnbiasedTime.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerSettings.h"
#include "server/GameServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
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
  static constexpr int64_t day = 86400;
  server::GameServer server;
  Ref<HomeLiveEventsModule> tab;

  EventsTab() {
    server.TrustPlayers();  // so that tests can give players what they need
    server.Start(0, engine::Files::DataFolder());
    const int64_t now = std::time(nullptr);
    server.PassTime((now / (224 * day) + 1) * 224 * day + 3600 - now);  // both begin every 224 days
    Storage::ServerSettings().SetServerURL(server.Address());
    SignIn();
    Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
    Go(UIScreenType::Home);
    tab = engine::Templates::Make("home/HomeLiveEventsModule", screens->Canvas()->object)->Get<HomeLiveEventsModule>();
    Open();
  }

  // ---- events
  // Server data of an event that began some days ago and continues for 300 days.
  static Value::Map RunningEvent(Value::Map details, int daysSinceStart = 100) {
    details["startDate"] = Now() - daysSinceStart * day;
    details["endDate"] = Now() + 300 * day;
    return details;
  }
  template <class T> Shared<T> Event(const std::string& id) { return std::dynamic_pointer_cast<T>(Find(id)->LiveEventData()); }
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
  void Select(const std::string& id) {
    tab->SelectEventInCarousel(id);
    world::Play(1);
  }
  void Press(const std::string& id, const char* button = "Button") {
    if (const Card card = Find(id)) card->object->FindDescendant(button)->Get<KovraButton>()->onClick();
    world::Play(1);
  }
  static void Press(Ref<engine::SceneObject> object, const char* button) {
    object->FindDescendant(button)->Get<KovraButton>()->onClick();
    world::Play(.1);
  }
  Ref<LiveEventProgressBar> ShowPrizeBar(const std::string& id) {  // on the event's panel
    tab->SelectEventInCarousel(id);
    world::Play(2);
    const auto bar = tab->ActivePanel()->object->Get<LiveEventProgressBar>(engine::Scope::Descendants, engine::Inactive::Include);
    bar->SetupEventBar(Find(id)->LiveEventData(), LiveEventProgressBar::Style::Complex);
    return bar;
  }

  // ---- popups and the screen
  void PressInPopup(const char* button) { Press(popups->CurrentPopup()->object, button); }
  static void Close(Ref<UIPopupBase> popup) {
    popup->ClosePopup();
    world::Play(1);
  }
  static void CloseAllPopups() {
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  }
  static void SetPortrait(bool isPortrait) { engine::Screen::SetDeviceSize(isPortrait ? 1080 : 1920, isPortrait ? 1920 : 1080); }
  static std::string TextOf(Ref<engine::SceneObject> object, const char* label) {
    return object->FindDescendant(label)->Get<engine::TextLabel>()->Text();
  }

  // ---- progress
  void PassTime(int64_t seconds) {  // for the game and its server
    server.PassTime(seconds);
    engine::Clock::SetUtcTicks(engine::Clock::UtcTicks() + seconds * engine::Clock::TicksPerSecond);
  }
  static void DriveTodaysTakedowns() {  // with 5,000 points
    auto& calls = Data_Common::ServerCalls();
    AnswerTo(calls.carAdd(), {nullptr, "civic", "Car=civic", Value::Map{{"civic", Value::List{"none"}}}, 325, 1});
    const std::string car = calls.carAdd()->GetItem("carID").ToText();
    const Value race = AnswerTo(calls.raceStart_Daily(), {"Daily_Takedown_Race01", car, "L", 1});
    AnswerTo(calls.raceEnd_Daily(), {race["raceID"], 1, 0, 1, 60, 1, 0, 5000});
  }
  Shared<ChallengeInfo> OfferCards() {  // for a good result in today's takedown challenge
    const auto challenge = Event<ChallengeInfo>("Daily_Takedown");
    const Value::Map offer{
        {"gold", 50},
        {"carDetails", Value::Map{{"carType", "civic"}}},
        {"offerEnd", Now() + 299 * day},
        {"details", Value::Map{{"copy", "LeaderboardOffer_Daily_Takedown"}, {"positionRequired", 50}}},
    };
    const Value::Map round{{"eventStart", Now() - day}, {"eventEnd", Now() + 300 * day}, {"offer", offer}};
    challenge->ParseServerData(Value::Map{{"currentRound", round}});
    return challenge;
  }
};
