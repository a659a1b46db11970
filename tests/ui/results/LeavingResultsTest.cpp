// What follows the results: adverts, rewards, a retry or the next screen.
#include <set>
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/session/GameEngine.h"
#include "game/services/AdsManager.h"
#include "game/services/ServerAds.h"
#include "tests/HttpServer.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/results/Results.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/results/GameEndScreen.h"

using namespace engine;
using UI::GameEndScreen;

namespace {

TEST_F(Results, TripleCashIsOfferedOnlyWithConsent) {
  AdsManager::Init();
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  for (const bool hasAgreed : {false, true}) {
    Storage::User().SettingsData().SetGDPRConsent({.hasConsentedTerms = hasAgreed, .hasSeenUnderageShopMessage = true}, {});
    Finish({.isWon = true});
    const Ref<GameEndScreen> screen = module->object->Parent()->Get<GameEndScreen>();
    screen->HandleNextButton();
    const Ref<SceneObject> offer = screen->object->FindDescendant("TripleCashContainer");
    EXPECT_EQ(offer->IsActive(), hasAgreed);
    if (!hasAgreed) {
      screen->object->Destroy();
      continue;
    }
    world::Play(1);
    EXPECT_EQ(Shown(offer), "icon/cash | Triple cash | <sprite name=Cash>360 yellow | 120 | Continue | Watch to triple black");
    const Ref<KovraButton> watch = offer->FindDescendant("ButtonWatchTripleCashAds")->Get<KovraButton>();
    watch->onClick();
    world::Play(1);
    PressEscape();  // leaves the advert early
    world::Play(1);
    EXPECT_TRUE(watch->object->IsActive()) << "the offer stays open after an aborted advert";
    EXPECT_TRUE(watch->IsInteractable()) << "the offer stays open after an aborted advert";
    watch->onClick();
    world::Play(7);
    const Value& sent = Data_Common::ServerCalls().profileUpdateInventory()->PassedData();
    EXPECT_EQ(sent["items"]["c_Cash"].AsInt(), 240) << "the other 120 have been paid already";
  }
}

TEST_F(Results, WithoutAnAdvertContinueLeavesAtOnce) {
  SignIn();
  race->SetAsCurrentRace(1);
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  Storage::User().SettingsData().SetGDPRConsent({.hasConsentedTerms = true, .hasSeenUnderageShopMessage = true}, {});
  Go(UIScreenType::Game);
  EndRace({.isWon = true});
  world::Play(7);
  ASSERT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::GameEnd);
  const Ref<SceneObject> screen = UIScreenManager::GetCurrentScreenInstance()->object;
  EXPECT_EQ(screen->Get<UI::EndResultsModule>(Scope::Descendants)->EarnedCashTotal(), 120);
  screen->FindDescendant("ButtonContinue")->Get<KovraButton>()->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() != UIScreenType::GameEnd; }));
}

// The mission's dialogue has a second line, which follows after the advert.
TEST_F(Results, ContinueWorksAfterATripleCashAdvert) {
  AllowAdverts();
  CompleteMission();
  Finish({.isWon = true});
  Press({"ButtonContinue", "ButtonWatchTripleCashAds", "ButtonContinueAfterAd", "ButtonContinue"});
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Home);
}

TEST_F(Results, ARefusedTransitionLeavesOneButtonToContinue) {
  AllowAdverts();
  Finish({.isWon = true});
  Press({"ButtonContinue", "ButtonWatchTripleCashAds"});
  Go(UIScreenType::Home, {.recordScreenHistory = false});  // no transition to the home screen is possible from there
  const Ref<SceneObject> continueAfterAd = module->object->Parent()->FindDescendant("ButtonContinueAfterAd");
  continueAfterAd->Get<KovraButton>()->onClick();
  EXPECT_FALSE(continueAfterAd->IsActive());
  Press({"ButtonContinue"});
  Go(UIScreenType::Game, {.recordScreenHistory = false});  // now it is possible
  Press({"ButtonContinue"});
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Home);
}

TEST_F(Results, PendingRewardsFollowTheResults) {
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  RaceInVersus();
  for (const bool hasNewLevel : {false, true}) {
    bool isNew = false;
    const std::string car = R"({"name": "civic", "display": "Car=civic", "upgrade": )" + std::to_string(hasNewLevel * 10000) + "}";
    Storage::User().GarageData().ParseCar("own civic", ReadJson(car), isNew);
    Storage::User().CalculateUserLevel();
    Finish({.isWon = true});
    module->object->Parent()->Get<GameEndScreen>()->HandleNextButton();
    EXPECT_EQ(UI::Fader::IsFaderOnScreen(), hasNewLevel);  // the loading screen doesn't cover this transition
    world::Play(2);
    EXPECT_EQ(UIScreenManager::CurrentScreen() == UIScreenType::Rewards, hasNewLevel);
    module->object->Parent()->Destroy();
  }
}

TEST_F(Results, RetryOpensTheCarSelection) {
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  race->carOverrideUpgrade = 9;
  Finish({.place = 4});
  Press({"ButtonRetry"});
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car));
  const int lentCarPI = DUpgradeData::GetUpgradeData(Data_Cars::car().mini())->CalculatePI(9);
  EXPECT_EQ(popups->CurrentPopup()->object->FindDescendant("ValueText")->Get<TextLabel>()->Text(), std::to_string(lentCarPI));
}

TEST_F(Results, AVersusRematchStartsWithTheCarSelection) {
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  const auto versus = MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p());
  Storage::User().ProgressData().AddEventInfo(versus);
  RaceInVersus();
  versus->SetInitialVersusRace();
  Finish({.place = 3, .racers = 4});
  race->carOverride.clear();  // the next race may be the same, and versus lends no cars
  Press({"ButtonRetry"});
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_CarsGrid));
}

TEST_F(Results, RetryAfterTheEndOfTheRoundLeavesTheResults) {
  auto& statistics = Data_Gameplay::StatsTracking();
  for (const Row<DStatsTracking> paid : {statistics.DriftTime(), statistics.CloseCalls()}) stats.SetStat(paid, 0);
  const auto challenge = StartDailyRun(Data_Gameplay::Challenges().Daily_Distance());
  Go(UIScreenType::Game);
  EndRace({.racers = 1});
  ASSERT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::GameEnd; }));
  world::Play(5);
  const int64_t now = (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond;
  challenge->ParseServerData(
      Value::Map{{"currentRound", Value::Map{{"eventStart", now - 6000}, {"eventEnd", now - 600}, {"nextRound", now + 6000}}}});
  UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("ButtonRetry")->Get<KovraButton>()->onClick();
  const auto roundEndedMessage = popups->CurrentPopup().As<UI::Popups::MessagePopup>();
  ASSERT_TRUE(roundEndedMessage);
  ASSERT_FALSE(popups->IsPopupOpen(UIPopupType::Garage_Car));
  roundEndedMessage->OnConfirmPressed();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() != UIScreenType::GameEnd; }));
}

// In chain events, the server triples the cash in the case. A refused request is repeated once.
TEST_F(Results, AnAdvertRewardInAChainEventIsRequestedAtMostTwice) {
  HttpServer server;
  std::atomic<int> requestCount = 0;
  server.Put("/.*", [&](const httplib::Request& request, httplib::Response& reply) {
    requestCount += request.path.ends_with("raceReward");
    reply.set_content(R"({"error": 700, "message": "why"})", "text/plain");
  });
  server.Start();
  SignIn();
  AllowAdverts();
  Go(UIScreenType::Home);  // otherwise the error would lead back to the start
  FinishDistanceRun(1);
  Storage::ServerSettings().SetServerURL(server.Address() + "/");
  Press({"ButtonContinue", "ButtonWatchTripleCashAds"});
  for (const int times : {1, 2}) {
    ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
    EXPECT_EQ(requestCount, times);
    world::Play(1);
    popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
    world::Play(1);
  }
  world::Play(1);
  EXPECT_EQ(requestCount, 2);
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

// Both retrying and continuing may show an advert first.
TEST_F(Results, AnAdvertMayFollowTheResults) {
  AllowAdverts();
  ServerAds::Initialize(ReadJson(R"({"id": 1, "enabled": 1, "set": {"minSecondsBetweenAds": 0, "showAdsMissions": 1}})"));
  for (const char* button : {"ButtonRetry", "ButtonContinue"}) {
    SCOPED_TRACE(button);
    Go(UIScreenType::GameEnd);
    Finish({.place = 3});
    world::Play(7);
    module->object->Parent()->FindDescendant(button)->Get<KovraButton>()->onClick();
    world::Play(1);
    const Ref<SceneObject> advert = screens->Canvas()->object->FindDescendant("AdCard");
    EXPECT_TRUE(advert);
    EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Garage_Car));
    world::Play(4);
    EXPECT_FALSE(advert);
    EXPECT_NE(popups->IsPopupOpen(UIPopupType::Garage_Car), UIScreenManager::CurrentScreen() != UIScreenType::GameEnd);
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  }
}

}  // namespace
