// The steps after the results of a race: adverts, rewards, a retry or the next screen.
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/profile/server/ServerSettings.h"
#include "game/services/ServerAds.h"
#include "tests/HttpServer.h"
#include "tests/ui/results/ResultsScreen.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/MessagePopup.h"

using namespace engine;
using UI::GameEndScreen;

namespace {

// ---- the offer to triple the cash by watching an advert

struct TripleCashOffer : ResultsScreen {
  TripleCashOffer() { AllowAdverts(); }
  void OpenOffer() {  // the race has earned ResultsScreen::statCash
    ShowResults({.isWon = true});
    ScreenObject()->Get<GameEndScreen>()->HandleNextButton();
    world::Play(1);
  }
  bool IsOpen() const { return Part("TripleCashContainer")->IsActive(); }
};

TEST_F(TripleCashOffer, NeedsThePlayersConsent) {
  AnswerConsent(false);
  OpenOffer();
  EXPECT_FALSE(IsOpen());
}

TEST_F(TripleCashOffer, ShowsBothAmounts) {
  OpenOffer();
  ASSERT_TRUE(IsOpen());
  // Shown lists texts and pictures, each with its colour unless that is white.
  EXPECT_EQ(Shown(Part("TripleCashContainer")),
      "icon/cash | Triple cash | <sprite name=Cash>360 yellow | 120 | Continue | Watch to triple black");
}

TEST_F(TripleCashOffer, StaysOpenAfterAnAbortedAdvert) {
  OpenOffer();
  const Ref<KovraButton> watch = Button("ButtonWatchTripleCashAds");
  watch->onClick();
  world::Play(1);
  PressEscape();  // leaves the advert early
  world::Play(1);
  EXPECT_TRUE(watch->object->IsActive());
  EXPECT_TRUE(watch->IsInteractable());
}

TEST_F(TripleCashOffer, PaysWhatIsMissingToTheTripleAmount) {
  OpenOffer();
  Press({"ButtonWatchTripleCashAds"});
  const Value& sent = Data_Common::ServerCalls().profileUpdateInventory()->PassedData();
  EXPECT_EQ(sent["items"]["c_Cash"].AsInt(), 2 * statCash) << "the offer pays the earned cash a second time";
}

// The mission's dialogue has a second line, which follows after the advert.
TEST_F(TripleCashOffer, LeadsBackToTheDialogue) {
  CompleteMission();
  ShowResults({.isWon = true});
  Press({"ButtonContinue", "ButtonWatchTripleCashAds", "ButtonContinueAfterAd", /*second line*/ "ButtonContinue"});
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Home);
}

TEST_F(TripleCashOffer, ARefusedTransitionLeavesOneButtonToContinue) {
  ShowResults({.isWon = true});
  Press({"ButtonContinue", "ButtonWatchTripleCashAds"});
  // The home screen is already open, so the results can't lead there.
  Go(UIScreenType::Home, {.recordScreenHistory = false});
  Button("ButtonContinueAfterAd")->onClick();
  EXPECT_FALSE(Part("ButtonContinueAfterAd")->IsActive());
  Press({"ButtonContinue"});
  Go(UIScreenType::Game, {.recordScreenHistory = false});  // closes the home screen, so the results can lead there
  Press({"ButtonContinue"});
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Home);
}

// In chain events, the server itself triples the cash in the event's case. The server of this test refuses each request.
TEST_F(TripleCashOffer, ARefusedRewardIsRequestedAtMostTwice) {
  HttpServer server;
  std::atomic<int> requestCount = 0;
  server.Put("/.*", [&](const httplib::Request& request, httplib::Response& reply) {
    requestCount += request.path.ends_with("raceReward");
    reply.set_content(R"({"error": 700, "message": "why"})", "text/plain");
  });
  server.Start();
  SignIn();
  AllowAdverts();          // signing in has reset the player
  Go(UIScreenType::Home);  // otherwise the error would open the start screen
  ShowDistanceResults(/*checkpoints=*/1);
  Storage::ServerSettings().SetServerURL(server.Address() + "/");
  Press({"ButtonContinue", "ButtonWatchTripleCashAds"});
  for (const int requests : {1, 2}) {
    ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
    EXPECT_EQ(requestCount, requests);
    world::Play(1);
    popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
    world::Play(1);
  }
  world::Play(1);
  EXPECT_EQ(requestCount, 2);
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

// ---- other adverts

struct AdvertAfterResults : ResultsScreen {
  // Presses a button of the results, and checks that at first only an advert opens, until it closes by itself.
  void PressAndWatch(const char* button) {
    AllowAdverts();
    ServerAds::Initialize(ReadJson(R"({"id": 1, "enabled": 1, "set": {"minSecondsBetweenAds": 0, "showAdsMissions": 1}})"));
    Go(UIScreenType::GameEnd);
    ShowResults({.place = 4});
    world::Play(allAnimations);
    Button(button)->onClick();
    world::Play(1);
    const Ref<SceneObject> advert = screens->Canvas()->object->FindDescendant("AdCard");
    EXPECT_TRUE(advert);
    EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Garage_Car));
    EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::GameEnd);
    world::Play(4);
    EXPECT_FALSE(advert);
  }
};

TEST_F(AdvertAfterResults, IsFollowedByTheRetry) {
  PressAndWatch("ButtonRetry");
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car));
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::GameEnd);
}

TEST_F(AdvertAfterResults, IsFollowedByTheNextScreen) {
  PressAndWatch("ButtonContinue");
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Garage_Car));
  EXPECT_NE(UIScreenManager::CurrentScreen(), UIScreenType::GameEnd);
}

TEST_F(ResultsScreen, WithoutAnAdvertContinueLeavesTheResults) {
  SignIn();
  SkipTutorials();
  AnswerConsent(true);
  ChooseRace(*race, race->gameMode);  // signing in has reset the player's progress
  Go(UIScreenType::Game);
  EndRace({.isWon = true});
  world::Play(allAnimations);
  ASSERT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::GameEnd);
  const Ref<SceneObject> screen = UIScreenManager::GetCurrentScreenInstance()->object;
  EXPECT_EQ(screen->Get<UI::EndResultsModule>(Scope::Descendants)->EarnedCashTotal(), statCash);
  screen->FindDescendant("ButtonContinue")->Get<KovraButton>()->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() != UIScreenType::GameEnd; }));
}

// ---- rewards

struct RewardsAfterResults : ResultsScreen {
  RewardsAfterResults() {
    SkipTutorials();
    ChooseVersus();
  }
  void OwnCar(int upgradePoints) {  // the points of all cars determine the player's level
    const std::string car = R"({"name": "civic", "display": "Car=civic", "upgrade": )" + std::to_string(upgradePoints) + "}";
    Storage::User().GarageData().ParseCar("own civic", ReadJson(car));
    Storage::User().CalculateUserLevel();
  }
  void WinAndContinue() {
    ShowResults({.isWon = true});
    ScreenObject()->Get<GameEndScreen>()->HandleNextButton();
  }
  static constexpr int pointsForNewLevel = 10000;
};

TEST_F(RewardsAfterResults, AreSkippedIfThereAreNone) {
  OwnCar(/*upgradePoints=*/0);
  WinAndContinue();
  EXPECT_FALSE(UI::Fader::IsFaderOnScreen());
  world::Play(2);
  EXPECT_NE(UIScreenManager::CurrentScreen(), UIScreenType::Rewards);
}

TEST_F(RewardsAfterResults, ShowANewLevel) {
  OwnCar(pointsForNewLevel);
  WinAndContinue();
  EXPECT_TRUE(UI::Fader::IsFaderOnScreen()) << "the loading screen doesn't cover this transition";
  world::Play(2);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Rewards);
}

TEST_F(RewardsAfterResults, AreCoveredAlsoIfAnAdvertWasPossible) {
  EarnNothing();  // otherwise an offer to triple the cash would come first
  AllowAdverts();
  OwnCar(pointsForNewLevel);
  WinAndContinue();
  ASSERT_TRUE(UIScreenManager::Transitioning());
  EXPECT_TRUE(UI::Fader::HidesAll());
  world::Frames(2);
  EXPECT_TRUE(UI::Fader::HidesAll() || !UIScreenManager::Transitioning()) << "the transition becomes visible";
}

// ---- retry

TEST_F(ResultsScreen, RetryOpensTheCarSelection) {
  SkipTutorials();
  race->carOverrideUpgrade = 9;
  ShowResults({.place = 5});
  Press({"ButtonRetry"});
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car));
  const Row<DCar> lentCar = Data_Cars::car().mini();  // lent by ResultsScreen::ChooseRace
  const int performanceIndex = DUpgradeData::GetUpgradeData(lentCar)->CalculatePI(/*upgrade=*/9);
  EXPECT_EQ(popups->CurrentPopup()->object->FindDescendant("ValueText")->Get<TextLabel>()->Text(), std::to_string(performanceIndex))
      << "the lent car is shown without its upgrades";
}

TEST_F(ResultsScreen, AVersusRematchStartsWithTheCarSelection) {
  SkipTutorials();
  const auto versus = ChooseVersus();
  versus->SetInitialVersusRace();
  ShowResults({.place = 4, .racers = 4});
  // The rematch may use the same race. Removes the race's lent car: versus races have none, and the player couldn't choose a car.
  Data_Gameplay::VersusRaces().Item(0)->carOverride.clear();
  Press({"ButtonRetry"});
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_CarsGrid));
}

static void EndRound(ChallengeInfo& challenge) {
  constexpr int64_t minute = 60;
  const int64_t now = (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond;
  const Value::Map round{{"eventStart", now - 100 * minute}, {"eventEnd", now - 10 * minute}, {"nextRound", now + 100 * minute}};
  challenge.ParseServerData(Value::Map{{"currentRound", round}});
}

TEST_F(ResultsScreen, RetryAfterTheEndOfTheRoundLeavesTheResults) {
  EarnNothing();  // there is no server that could receive the cash
  const auto challenge = ChooseChallenge(Data_Gameplay::Challenges().Daily_Distance());
  Go(UIScreenType::Game);
  EndRace({.racers = 1});
  ASSERT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::GameEnd; }));
  world::Play(5);
  EndRound(*challenge);
  UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("ButtonRetry")->Get<KovraButton>()->onClick();
  const auto roundEndedMessage = popups->CurrentPopup().As<UI::Popups::MessagePopup>();
  ASSERT_TRUE(roundEndedMessage);
  ASSERT_FALSE(popups->IsPopupOpen(UIPopupType::Garage_Car));
  roundEndedMessage->OnConfirmPressed();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() != UIScreenType::GameEnd; }));
}

}  // namespace
