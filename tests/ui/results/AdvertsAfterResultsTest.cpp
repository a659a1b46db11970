// Adverts between the results of a race and the next screen, and the offer to triple the earned cash by watching one.
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/server/ServerSettings.h"
#include "game/services/ServerAds.h"
#include "tests/HttpServer.h"
#include "tests/ui/results/ResultsScreen.h"
#include "toolkit/framework/MessagePopup.h"

using namespace engine;

namespace {

// ---- the offer

struct TripleCashOffer : ResultsScreen {
  TripleCashOffer() { AllowAdverts(); }
  void OpenOffer() {  // the race has earned ResultsScreen::statCash
    ShowResults({.isWon = true});
    ScreenObject()->Get<UI::GameEndScreen>()->HandleNextButton();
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

  Go(UIScreenType::Home, {.recordScreenHistory = false});
  Button("ButtonContinueAfterAd")->onClick();  // refused: the next screen would be the home screen, which is open already
  EXPECT_FALSE(Part("ButtonContinueAfterAd")->IsActive());
  Press({"ButtonContinue"});

  Go(UIScreenType::Game, {.recordScreenHistory = false});  // closes the home screen
  Press({"ButtonContinue"});
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Home);
}

// ---- the offer in chain events, where the server itself triples the cash in the event's case

// The server refuses all requests.
struct RefusedTripleCash : TripleCashOffer {
  std::atomic<int> rewardRequests = 0;
  HttpServer server;

  RefusedTripleCash() {
    server.Put("/.*", [this](const httplib::Request& request, httplib::Response& reply) {
      rewardRequests += request.path.ends_with("raceReward");
      reply.set_content(R"({"error": 700, "message": "why"})", "text/plain");
    });
    server.Start();
    SignIn();                // with the game's own server
    AllowAdverts();          // again, since signing in has reset the player
    Go(UIScreenType::Home);  // otherwise the error would open the start screen
    ShowDistanceResults(/*checkpoints=*/1);
    Storage::ServerSettings().SetServerURL(server.Address() + "/");
  }
  void CloseErrorMessage() {
    ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
    world::Play(1);
    popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
    world::Play(2);
  }
};

TEST_F(RefusedTripleCash, IsRequestedOnceMore) {
  Press({"ButtonContinue", "ButtonWatchTripleCashAds"});
  CloseErrorMessage();
  CloseErrorMessage();
  EXPECT_EQ(rewardRequests, 2);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Message));
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

// ---- adverts without an offer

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

// ---- no advert is available, although the player agrees to adverts

TEST_F(ResultsScreen, WithoutAnAdvertContinueLeavesTheResults) {
  SignIn();
  SkipTutorials();
  AnswerConsent(true);
  ChooseRace(*race, race->gameMode);  // again, since signing in has reset the player's progress
  Go(UIScreenType::Game);
  EndRace({.isWon = true});
  world::Play(allAnimations);
  ASSERT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::GameEnd);
  const Ref<SceneObject> screen = UIScreenManager::GetCurrentScreenInstance()->object;
  EXPECT_EQ(screen->Get<UI::EndResultsModule>(Scope::Descendants)->EarnedCashTotal(), statCash);
  screen->FindDescendant("ButtonContinue")->Get<KovraButton>()->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() != UIScreenType::GameEnd; }));
}

}  // namespace
