#include "engine/core/Assets.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/EmptyAdNetwork.h"
#include "tests/HttpServer.h"
#include "tests/RefusingServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"

using namespace engine;

// Interface replaces all screens by empty ones, so each fixture loads the real template of its screen.
struct Startup : Interface {
  Startup() : Interface(Start::BeforeFirstFrame) {  // the interface opens this screen by itself in its first frame
    Templates::SetText("screens/StartupScreen", ReadAsset("templates/screens/StartupScreen.json"));
  }
};

// The start of a player who has completed the tutorials.
struct UserStart : Interface {
  UserStart() {
    Templates::SetText("screens/UserStartScreen", ReadAsset("templates/screens/UserStartScreen.json"));
    SignIn();
    Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  }
  static void Open() {
    UIScreenManager::SwitchScreen(UIScreenType::UserStart, {.forceIfTransitioning = true, .recordScreenHistory = false});
  }
};

static void RetryWithOwnServer() {  // confirms the message about an error
  Storage::ServerSettings().SetServerURL("");
  UIPopupManager::Instance()->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
}

// Counts how often adverts are initialised.
struct CountingNetwork : EmptyAdNetwork {
  int starts = 0;
  void Start(const std::string&, bool, Listener&) override { ++starts; }
};

TEST_F(UserStart, StartsAdvertsOnlyWithConsent) {
  const auto adverts = std::make_shared<CountingNetwork>();
  AdNetwork::SetInstance(adverts);
  for (const bool agrees : {false, true}) {
    AwaitSuccess([=](auto answer) {
      Storage::User().SettingsData().SetGDPRConsent({.hasConsentedTerms = agrees, .hasSeenUnderageShopMessage = false}, answer);
    });
    Open();
    world::Play(1);
    EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Home; }));
    EXPECT_EQ(adverts->starts, int(agrees));
  }
}

TEST_F(Startup, AFailedStartShowsAMessageAndRetries) {
  const RefusingServer refusing;
  Storage::ServerSettings().SetServerURL(refusing.Address() + "/");
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  world::Play(1);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Startup);
  RetryWithOwnServer();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::UpdatingContent; }));
}

TEST_F(UserStart, WaitsUntilTheServerResponds) {
  HttpServer busy;
  busy.Put("/.*", [](const httplib::Request&, httplib::Response& reply) { reply.status = 503; });
  busy.Start();
  world::Frames(1, /*elapsed=*/3600);  // a frame of an hour, since a recent latency check would be reused
  Storage::ServerSettings().SetServerURL(busy.Address() + "/");
  Open();
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  world::Play(1);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::UserStart);
  RetryWithOwnServer();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Home; }));
}
