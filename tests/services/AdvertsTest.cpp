// Adverts, and the two stand-ins of this platform: the card that replaces adverts, and the sheet that replaces the platform's
// store.
#include "engine/input/Input.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/common/IAP.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/services/AdsManager.h"
#include "game/services/AdvertisingHelpers.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/services/ServerAds.h"
#include "game/services/external/PlatformStore.h"
#include "tests/EmptyAdNetwork.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;
using Kind = AdNetwork::Kind;

// An ad network that the test controls.
struct AdvertNetwork : EmptyAdNetwork {
  // Set when AdsManager starts the network. Tests report the further course of an advert through
  // it, so AdsManager::Init has to come first.
  Listener* listener = nullptr;
  bool hasAds = true;
  bool hasConsent = false;
  void Start(const std::string&, bool consent, Listener& to) override {
    listener = &to;
    hasConsent = consent;
  }
  bool IsReady(Kind) const override { return hasAds; }
  // Opens and starts the advert at once, but never ends it. Whether it is rewarded, closed or
  // fails is up to the test, which calls the listener itself.
  void Show(Kind kind, const std::string&) override {
    listener->AtAdOpened(kind);
    listener->AtAdStarted();
  }
};

struct Adverts : Interface {
  Adverts() {
    // Must precede Init, which starts the network that is set at that moment. The member network
    // is declared further down, but exists already, since members are initialized before the
    // constructor's body runs.
    AdNetwork::SetInstance(network);
    AdsManager::Init();
  }
  // Each request adds one word to results when it ends. The text thus shows which callback ran, in
  // which order, and whether one ran twice.
  void Watch() {
    AdvertisingHelpers::WatchAd(/*onRewardGiven=*/{this, [this] { results += "reward "; }}, "Case_Extra_Card",
        /*onNoReward=*/{this, [this] { results += "nothing "; }});
  }
  std::shared_ptr<AdvertNetwork> network = std::make_shared<AdvertNetwork>();
  std::string results;
};

TEST_F(Adverts, OnlyAWatchedAdvertGivesAReward) {
  Watch();
  EXPECT_EQ(results, "");
  // The reward and the closing are two events, yet they must lead to a single callback.
  network->listener->AtAdRewarded(0);
  network->listener->AtAdClosed(Kind::RewardedVideo);
  EXPECT_EQ(results, "reward ");
  // Counts the advert that was watched to its end.
  EXPECT_EQ(Analytics::Utilities::ADS.Get(), 1);

  Watch();
  network->listener->AtAdClosed(Kind::RewardedVideo);  // closed early
  EXPECT_EQ(results, "reward nothing ");

  Watch();
  network->listener->AtAdFailed(Kind::RewardedVideo, AdNetwork::NoConnection);
  EXPECT_EQ(results, "reward nothing nothing ");
  EXPECT_FALSE(UIPopupManager::Instance()->ActivePopups().empty()) << "no popup explains the error";
  EXPECT_FALSE(screens->IsInputLocked()) << "the failed advert still blocks the interface";

  // There is no event from the network in this case: Watch itself has to give the answer, or the
  // caller would wait forever.
  network->hasAds = false;
  Watch();
  EXPECT_EQ(results, "reward nothing nothing nothing ");
}

TEST_F(Adverts, TheGameContinuesAfterEachInterstitial) {
  enum Ending { Closed, Failed, NotAvailable };
  for (auto [name, ending] : {std::pair{"closed", Closed}, {"failed", Failed}, {"not available", NotAvailable}}) {
    SCOPED_TRACE(name);
    network->hasAds = ending != NotAvailable;
    // The callback has no parameter for success. It must run in all three cases, because the game
    // waits for it before it goes on.
    AdvertisingHelpers::WatchInterstitialAd({this, [this] { results += "next "; }}, "");
    if (ending == Closed) network->listener->AtAdClosed(Kind::Interstitial);
    if (ending == Failed) network->listener->AtAdFailed(Kind::Interstitial, AdNetwork::NoConnection);
    // If no advert is available, neither of the lines above runs, so "next " has to come from the
    // request itself.
    EXPECT_EQ(results, "next ");
    EXPECT_FALSE(screens->IsInputLocked());
    results.clear();
  }
}

TEST_F(Adverts, ANewRequestEndsTheLastOne) {
  Watch();
  Watch();  // ends the first request without a reward
  EXPECT_EQ(results, "nothing ");
  // Ends the second request as well. Its "nothing " is dropped by the next line, so that the
  // following check sees only the interstitial.
  network->listener->AtAdClosed(Kind::RewardedVideo);
  results.clear();

  AdvertisingHelpers::WatchInterstitialAd({this, [this] { results += "next "; }}, "");
  // A request of one kind also ends a waiting one of the other kind.
  Watch();
  EXPECT_EQ(results, "next ") << "the game still waits for the end of the interstitial";
  network->listener->AtAdClosed(Kind::RewardedVideo);
}

TEST_F(Interface, TheAdNetworkKnowsWhetherThePlayerConsented) {
  for (const bool hasAgreed : {false, true}) {
    // A new network for each round, because the consent is handed over only when a network starts.
    const auto network = std::make_shared<AdvertNetwork>();
    AdNetwork::SetInstance(network);
    // The same age in both rounds, so that only the consent makes a difference.
    Storage::Set("account_age", 30);
    Storage::Set("consentedToTerms", hasAgreed);
    // Removes the manager of an earlier round, so that Init creates one that starts the new
    // network.
    if (const Ref<AdsManager> earlier = AdsManager::Instance()) earlier->object->Destroy();
    AdsManager::Init();
    EXPECT_EQ(network->hasConsent, hasAgreed);
  }
}

TEST_F(Adverts, TheMusicIsSilentDuringAnAdvert) {
  using KovraAudio::AudioManager;
  AudioManager::Initialize();
  AudioManager::PlayMainMusic();
  const Row<DAudio> music = Data_Audio::music().MusicMain();
  // The music has to return after an advert that was closed early, too. The check at the top of
  // the second round covers the end of the first one, and the check after the loop covers the
  // second.
  for (const bool isWatched : {true, false}) {
    EXPECT_TRUE(music->IsPlaying());
    Watch();
    EXPECT_FALSE(music->IsPlaying());
    if (isWatched) network->listener->AtAdRewarded(0);
    network->listener->AtAdClosed(Kind::RewardedVideo);
  }
  EXPECT_TRUE(music->IsPlaying());
}

// The server's rules for interstitials. In these tests, adverts may follow races of series events. Ladders count as such.
struct InterstitialRules : Adverts {
  // Has to match minSecondsBetweenAds in the rules below.
  static constexpr float pause = 90;   // s between two adverts, according to the rules
  static constexpr float noneYet = 0;  // elapsed time if there was no advert

  InterstitialRules() {
    ServerAds::Initialize(ReadJson(R"({"id": 1, "enabled": 1, "set": {"minSecondsBetweenAds": 90, "showAdsSeriesEvents": 1}})"));
    // Players who haven't completed this tutorial see no interstitials, so without this line each
    // expected advert would be refused.
    Storage::User().TutorialData().SetTutorialComplete(Tutorial::EndlessTakedown);
  }
};

TEST_F(InterstitialRules, RequireAPauseAfterEachAdvert) {
  // An elapsed time of 0 means that there was no advert yet, so it is allowed although 0 is less
  // than 90. After a real advert, 89 s are too few and 91 s are enough.
  EXPECT_TRUE(ServerAds::CanShowAd(eGameMode::LadderEvent, noneYet));
  EXPECT_FALSE(ServerAds::CanShowAd(eGameMode::LadderEvent, pause - 1));
  EXPECT_TRUE(ServerAds::CanShowAd(eGameMode::LadderEvent, pause + 1));
  Watch();
  network->listener->AtAdRewarded(0);
  network->listener->AtAdClosed(Kind::RewardedVideo);
  world::Frames(1, 1);
  // Takes no elapsed time, unlike ServerAds::CanShowAd, but measures it from the last advert. A
  // rewarded video starts the pause just as an interstitial does.
  EXPECT_FALSE(AdvertisingHelpers::CanShowInterstitialAd(eGameMode::LadderEvent)) << "a rewarded video has just ended";
  // Together with the second before, 91 s have passed since the video.
  world::Frames(1, pause);
  EXPECT_TRUE(AdvertisingHelpers::CanShowInterstitialAd(eGameMode::LadderEvent));
}

TEST_F(InterstitialRules, ExcludeOtherModesAndNewPlayers) {
  EXPECT_FALSE(ServerAds::CanShowAd(eGameMode::Versus, noneYet));
  EXPECT_FALSE(ServerAds::CanShowAd(eGameMode::HighStakes, noneYet));
  // forceIfLess is needed because the fixture has completed the tutorial, and this progress is
  // lower.
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::EndlessTakedown, 0, {.forceIfLess = true});
  EXPECT_FALSE(ServerAds::CanShowAd(eGameMode::LadderEvent, noneYet)) << "the tutorial isn't complete yet";
}

TEST_F(InterstitialRules, CanBeChangedWhileTheGameRuns) {
  // A plain text instead of a map of rules. It is ignored, and the rules of the fixture stay in
  // force.
  ServerAds::Initialize("damaged");
  EXPECT_TRUE(ServerAds::CanShowAd(eGameMode::LadderEvent, noneYet)) << "damaged rules have replaced the previous ones";
  // These rules are readable, so they replace the previous ones. The main switch "enabled" wins
  // over the permission for series events.
  ServerAds::Initialize(ReadJson(R"({"id": 1, "enabled": 0, "set": {"showAdsSeriesEvents": 1}})"));
  EXPECT_FALSE(ServerAds::CanShowAd(eGameMode::LadderEvent, noneYet)) << "the server has switched adverts off";
}

// Tests the card that replaces adverts on this platform.
TEST_F(Interface, TheCardGivesARewardUnlessItIsClosedEarly) {
  // Sets no network of its own, so the adverts here are the cards of this platform.
  AdsManager::Init();
  std::string results;
  const auto watch = [&] {
    AdvertisingHelpers::WatchAd({this, [&] { results += "reward "; }}, "", {this, [&] { results += "nothing "; }});
    // Long enough for the card to appear, but too short for it to end.
    world::Play(.1);
  };
  watch();
  EXPECT_FALSE(AdsManager::IsSupersonicRewardReady());  // only one advert at a time
  // Lets the card run to its end, which gives the reward without any action by the player.
  world::Play(6);
  EXPECT_EQ(results, "reward ");

  watch();
  const Ref<SceneObject> close = screens->Canvas()->object->FindDescendant("AdCard")->FindDescendant("CloseButton");
  // Both coordinates go down by 40: to the left and downwards from the corner, as y grows upwards.
  const Vector2 fromCornerToMiddle(-40);  // the position is that of the button's upper right corner
  Tap(Vector2(close->Transform()->Position()) + fromCornerToMiddle);
  EXPECT_EQ(results, "reward nothing ");
  EXPECT_TRUE(AdsManager::IsSupersonicRewardReady());

  // Opens a popup first, so that the card lies above it. The back key may close only the card.
  const auto message = UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Droid_QuitApp(), {});
  world::Play(1);
  watch();
  Input::KeyDown(Key::Escape);
  // The key stays down while the game runs for a moment, so that it can notice the press before
  // the release.
  world::Play(.1);
  Input::KeyUp(Key::Escape);
  world::Play(1);
  EXPECT_EQ(results, "reward nothing nothing ");
  // The reference turns false when its popup is destroyed.
  EXPECT_TRUE(message) << "the back key has also closed the popup below the advert";
}

// Tests the sheet that replaces the platform's store.
TEST_F(Interface, APurchaseNeedsAConfirmation) {
  using Outcome = PlatformStore::Outcome;
  PlatformStore& store = PlatformStore::Instance();
  // Refuses first, then agrees. The paid purchase is never finished here, so in the other order it
  // would still be in the list when the refusal expects none.
  for (const bool agrees : {false, true}) {
    // Stays empty until the store answers, so a missing answer can't pass for Cancelled.
    std::optional<Outcome> outcome;
    store.Buy(Data_Common::IAP().Item(0)->SKU(), "", {this, [&](Outcome result) { outcome = result; }});
    world::Play(1);
    popups->GetPopupInstance(UIPopupType::StorePractice)
        ->object->FindDescendant(agrees ? "ConfirmButton" : "CloseButton")
        ->Get<KovraButton>()
        ->Press();
    world::Play(1);
    EXPECT_EQ(outcome, agrees ? Outcome::Paid : Outcome::Cancelled);
    // A paid purchase stays unfinished until it is delivered, while a cancelled one leaves nothing
    // behind: 1 or 0 entries.
    EXPECT_EQ(store.Unfinished().size(), size_t(agrees));
  }
}
