// The offer to continue after a wreck: an advert or gold repairs the car.
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/services/AdsManager.h"
#include "tests/ServerAnswers.h"
#include "tests/race/WholeRace.h"
#include "tests/ui/hud/TakedownHud.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/hud/RaceExtenderPopup.h"

using namespace engine;
using namespace world;
using UI::RaceExtenderPopup, UI::Popups::MessagePopup;

// Drives the popup that offers to continue after a wreck and checks how it ends: by timeout, by
// the back key, by an advert or by gold. SecondsLeft reads the countdown from the visible label,
// so the tests compare what the player sees. BareOffers shows the popup without a race and keeps
// its outcome from the closed callback; AdvertOffers extends it and has the offer open before each
// test begins. The takedown tests send HUD events to a race instead, and Offers wrecks a real car,
// then reads its health and the gold that is left.
static int SecondsLeft(const RaceExtenderPopup& offer) {
  return std::stoi(offer.object->FindDescendant("CountLabel")->Get<TextLabel>()->Text());
}

// ---- the offer above a race screen without a race

struct BareOffers : GameHud {
  // Tests also use this reference as a sign of life: it becomes false once the popup is gone.
  Ref<RaceExtenderPopup> offer;
  // The outcome
  bool isClosed = false;
  // Written only when the popup closes. False alone therefore doesn't mean that the offer was
  // declined; isClosed has to be checked too.
  bool hasExtended = false;
  float repairedHealth = 0;  // share of the full health

  void Show() {
    // The callback copies the results into the fixture, so that they can still be read after the
    // popup is gone.
    const UIPopupBase::ClosedCallback onClosed(screen.Get(), [&](Ref<UIPopupBase> popup) {
      isClosed = true;
      hasExtended = popup.As<RaceExtenderPopup>()->hasExtended();
      repairedHealth = popup.As<RaceExtenderPopup>()->healthRecoveryPercent();
    });
    offer = RaceExtenderPopup::ShowRaceExtenderPopup(onClosed);
  }
};

TEST_F(BareOffers, ExpireAfterTenSeconds) {
  Show();
  EXPECT_EQ(SecondsLeft(*offer), 10);
  Play(5);
  EXPECT_EQ(SecondsLeft(*offer), 5);
  EXPECT_FALSE(isClosed);
  // 5 + 6 = 11 s in all, a second more than the countdown needs.
  Play(6);
  EXPECT_TRUE(isClosed);
  EXPECT_FALSE(hasExtended);
}

TEST_F(BareOffers, WaitWhileAnotherMessageIsOpen) {
  Show();
  Play(5);
  const auto message = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_RoundEnded(), nullptr);
  // Longer than the 5 s that are left, so a countdown that ran on behind the message would have
  // closed the offer here.
  Play(6);
  EXPECT_EQ(SecondsLeft(*offer), 5);
  message->ClosePopup();
  Play(6);
  EXPECT_TRUE(isClosed);
}

TEST_F(BareOffers, WaitWhileAnotherWindowIsUsed) {
  Show();
  Play(5);
  Input::SetFocusLost(true);
  Play(20);
  EXPECT_FALSE(isClosed);
  Input::SetFocusLost(false);
  // The 5 s that were left before the focus was lost run out within these 6 s.
  Play(6);
  EXPECT_TRUE(isClosed);
}

TEST_F(BareOffers, IgnoreABackPressWhileTheyOpen) {
  Show();
  Play(.1);
  // At .1 s the popup is still opening, so this press is dropped. The same call closes the offer
  // further down, once it is open.
  offer->HandleBackButton();
  Play(1.5);
  EXPECT_FALSE(isClosed);
  EXPECT_LT(SecondsLeft(*offer), 10) << "the countdown has stopped";
  offer->HandleBackButton();
  Play(1);
  EXPECT_TRUE(isClosed);
}

TEST_F(BareOffers, AreNotDeclinedByATouchBesideThem) {
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();  // during the tutorials, a touch beside a popup doesn't close it
  Show();
  Play(1);
  Tap({40, 100});
  Play(1);
  // A closed popup would have left an empty reference.
  EXPECT_TRUE(offer);
}

// ---- an advert

struct AdvertOffers : BareOffers {
  Ref<SceneObject> advertButton;

  // The offer is shown last, when adverts are initialized and the consent is stored. The countdown
  // already runs during the 2 s in which the popup opens.
  AdvertOffers() {
    AdsManager::Init();
    Storage::User().SettingsData().SetGDPRConsent({.hasConsentedTerms = true, .hasSeenUnderageShopMessage = true}, {});
    Show();
    Play(2);
    // The search goes through the panel first, because the offer for gold has a child called
    // "Button" as well.
    advertButton = offer->object->FindDescendant("AdPanel")->FindDescendant("Button");
  }
  // Taps at the place of the button rather than calling its handler, so the touch has to reach it.
  // If seconds is less than the length of the advert, the advert is still running on return.
  void WatchAdvert(double seconds) {
    Tap(advertButton->Transform()->Position());
    Play(seconds);
  }
};

TEST_F(AdvertOffers, StandBesideTheOfferForGold) {
  EXPECT_TRUE(advertButton->IsActive());
  const RectTransform& goldOffer = RectOf(*offer->object->FindDescendant("BuyContainer"));
  EXPECT_FALSE(goldOffer.Covers(advertButton->Transform()->Position())) << "the two offers overlap";
}

TEST_F(AdvertOffers, RepairTheCarAfterTheWholeAdvert) {
  constexpr double advertDuration = 5;  // s
  WatchAdvert(advertDuration - 2);
  EXPECT_FALSE(isClosed);
  // 3 + 4 = 7 s, which is 2 s more than the advert lasts.
  Play(4);
  EXPECT_TRUE(isClosed);
  EXPECT_TRUE(hasExtended);
  // An advert restores a quarter of the health, gold restores half.
  EXPECT_EQ(repairedHealth, .25f);
}

TEST_F(AdvertOffers, RemainAfterACancelledAdvert) {
  const int secondsBefore = SecondsLeft(*offer);
  WatchAdvert(1);
  PressEscape();
  EXPECT_EQ(SecondsLeft(*offer), secondsBefore) << "the countdown runs during the advert";
  // A cancelled advert neither repairs the car nor declines the offer.
  Play(1);
  EXPECT_FALSE(isClosed);
}

// ---- the offer in a takedown race

TEST_F(TakedownHud, AnOfferAfterAWreckDoesNotWaitForAHint) {
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  bench.Run(1);
  // The state has to change before the event is sent: while the race is running, the event brings
  // no offer, as the next test shows.
  bench.race->SetEngineState(ENGINESTATE::playerDied);
  SendHudEvent(HUD_EVENT_TYPE::raceExtenderShown);
  bench.Run(2);
  const auto offer = popups->CurrentPopup().As<RaceExtenderPopup>();
  ASSERT_TRUE(offer);
  EXPECT_LT(SecondsLeft(*offer), 10);
  offer->OnSkipClick();
  bench.Run(1);
  EXPECT_TRUE(bench.race->DidPlayerCrashAndLose()) << "the race goes on although the offer was declined";
}

// The track tester, a developer tool, repairs wrecks at once. So the race is running again when the HUD hears of the wreck.
TEST_F(TakedownHud, ARepairedWreckBringsNoOffer) {
  // The same event as in the test above, but the engine state was not set to playerDied.
  SendHudEvent(HUD_EVENT_TYPE::raceExtenderShown);
  EXPECT_FALSE(popups->CurrentPopup());
}

// ---- offers in a whole race, in which the player is signed in

struct Offers : GameHud {
  WholeRace whole{{.rivals = 0}};

  Offers() {
    SignIn();
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    Storage::User().ProgressData().currentRace = Row<DRace>(&whole.rules);
    whole.Start();
    Begin(whole.rules);
    Play(3);
  }
  static int Gold() { return Storage::User().InventoryData().GetCurrencyAmount(eCurrencyType::Gold); }
  static void SetGold(int amount) {
    AwaitSuccess([&](auto onAnswer) {
      // The inventory takes a difference, not a total: with 30 gold, SetGold(100) asks for +70.
      // The call returns once the change has been answered.
      Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, amount - Gold(), onAnswer);
    });
  }
  // Wrecks the player's car, and returns the offer that follows.
  Ref<RaceExtenderPopup> Wreck() {
    // A car that has just been repaired is invincible for a while and would survive the damage.
    whole.Player().invincible = false;
    whole.Player().ApplyDamage(100);
    Play(2);
    return popups->CurrentPopup().As<RaceExtenderPopup>();
  }
};

TEST_F(Offers, GoldRepairsAWreckAtARisingPrice) {
  // The prices add up over the loop: 100 - 5 = 95, then 95 - 10 = 85. The space before each price
  // keeps " 5" from matching a text that ends in "15".
  const struct {
    const char* price;
    int goldLeft;
  } wrecks[] = {
      {.price = " 5", .goldLeft = 95},
      {.price = " 10", .goldLeft = 85},
  };
  SetGold(100);
  for (const auto& [price, goldLeft] : wrecks) {
    const Ref<RaceExtenderPopup> offer = Wreck();
    ASSERT_TRUE(offer);
    const Ref<SceneObject> goldOffer = offer->object->FindDescendant("BuyContainer");
    EXPECT_THAT(Texts(goldOffer), testing::ElementsAre("+50%", testing::EndsWith(price)));
    for (int press = 0; press < 2; ++press)  // the second press has no effect
      goldOffer->FindDescendant("Button")->Get<KovraButton>()->onClick();
    ASSERT_TRUE(Await([&] { return !offer; }, 5));
    // If the second press were charged too, the first round would leave less than 95.
    EXPECT_EQ(Gold(), goldLeft);
    EXPECT_EQ(whole.Player().HealthP(), .5f);
    EXPECT_EQ(whole.race->EngineState(), ENGINESTATE::running);
    Play(5);  // the repaired car is invincible for 4 s
  }
}

TEST_F(Offers, StayOpenUntilTheServerAnswers) {
  // Exactly the price of the first repair, so the purchase can't fail for lack of gold.
  SetGold(5);
  const Ref<RaceExtenderPopup> offer = Wreck();
  ASSERT_TRUE(offer);
  Storage::ServerSettings().SetServerURL("http://127.0.0.1:1/");  // where nobody answers
  offer->OnBuyClick();
  ASSERT_TRUE(Await([&] { return popups->CurrentPopup() != offer; }));
  // Twice the length of the whole countdown, which must not close the offer while the purchase is
  // undecided.
  Play(20);
  ASSERT_TRUE(offer) << "the offer closes before the server has answered";
  // Has to come before the message is closed, since closing it repeats the call at once.
  Storage::ServerSettings().SetServerURL("");
  popups->CurrentPopup()->ClosePopup();  // closing the message repeats the call, like its button "Retry"
  EXPECT_TRUE(Await([&] { return !offer; }));
  EXPECT_EQ(whole.Player().HealthP(), .5f);
}
