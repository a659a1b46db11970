// The offer to continue after a wreck.
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/session/GameEngine.h"
#include "game/services/AdsManager.h"
#include "tests/ServerAnswers.h"
#include "tests/race/RaceBench.h"
#include "tests/race/WholeRace.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/hud/GameHud.h"
#include "tests/ui/hud/Gauges.h"
#include "tests/ui/hud/TakedownHud.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/hud/RaceExtenderPopup.h"

using namespace engine;
using namespace world;
using UI::RaceExtenderPopup, UI::Popups::MessagePopup;

namespace {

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
  static void GiveGold(int amount) {
    AwaitAnswer([&](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, amount, answer); });
  }
  Ref<RaceExtenderPopup> Wreck() {
    whole.Player().invincible = false;
    whole.Player().ApplyDamage(100);
    Play(2);
    return popups->CurrentPopup().As<RaceExtenderPopup>();
  }
};

TEST_F(GameHud, TheOfferAfterAWreckExpires) {
  bool closed = false, extended = true;
  const auto offer = RaceExtenderPopup::ShowRaceExtenderPopup({screen.Get(), [&](Ref<UIPopupBase> popup) {
                                                                 closed = true;
                                                                 extended = popup.As<RaceExtenderPopup>()->hasExtended();
                                                               }});
  const Ref<TextLabel> count = offer->object->FindDescendant("CountLabel")->Get<TextLabel>();
  EXPECT_EQ(count->Text(), "10");
  Play(5);
  EXPECT_EQ(count->Text(), "05");
  const auto message = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_RoundEnded(), nullptr);
  Play(6);
  EXPECT_EQ(count->Text(), "05") << "another message stops the countdown";
  message->ClosePopup();
  Play(1);
  EXPECT_FALSE(closed);
  Input::SetFocusLost(true);
  Play(20);
  EXPECT_FALSE(closed) << "another window stops the countdown";
  Input::SetFocusLost(false);
  Play(6);
  EXPECT_TRUE(closed);
  EXPECT_FALSE(extended);
}

TEST_F(GameHud, TheOfferAfterAWreckIgnoresAnEarlyBackPress) {
  bool closed = false;
  const auto offer = RaceExtenderPopup::ShowRaceExtenderPopup({screen.Get(), [&](Ref<UIPopupBase>) { closed = true; }});
  Play(.1);
  offer->HandleBackButton();
  Play(1.5);
  EXPECT_FALSE(closed);
  EXPECT_LT(offer->object->FindDescendant("CountLabel")->Get<TextLabel>()->Text(), "10");
  offer->HandleBackButton();
  Play(1);
  EXPECT_TRUE(closed);
}

TEST_F(GameHud, ATouchBesideTheOfferAfterAWreckDoesNotDeclineIt) {
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();  // before that, a touch beside a popup closes none
  const auto offer = RaceExtenderPopup::ShowRaceExtenderPopup(nullptr);
  Play(1);
  Tap({40, 100});
  Play(1);
  EXPECT_TRUE(offer);
}

TEST_F(TakedownHud, AnOfferAfterAWreckDoesNotWaitForAHint) {
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  bench.Run(1);
  GameEngine::Instance()->SetEngineState(ENGINESTATE::playerDied);
  SendHudEvent(HUD_EVENT_TYPE::raceExtenderShown);
  bench.Run(2);
  const auto offer = popups->CurrentPopup().As<RaceExtenderPopup>();
  ASSERT_TRUE(offer);
  EXPECT_LT(offer->object->FindDescendant("CountLabel")->Get<TextLabel>()->Text(), "10");
  offer->OnSkipClick();
  bench.Run(1);
  EXPECT_TRUE(GameEngine::Instance()->DidPlayerCrashAndLose()) << "the offer was declined";
}

// The race tester repairs wrecks this way.
TEST_F(GameHud, ARepairedWreckBringsNoOffer) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  SendHudEvent(HUD_EVENT_TYPE::raceExtenderShown);
  EXPECT_FALSE(popups->CurrentPopup());
}

TEST_F(GameHud, AnAdvertRepairsAWreckOnlyIfWatchedToTheEnd) {
  AdsManager::Init();
  Storage::User().SettingsData().SetGDPRConsent({.hasConsentedTerms = true, .hasSeenUnderageShopMessage = true}, {});
  bool closed = false;
  const auto offer =
      RaceExtenderPopup::ShowRaceExtenderPopup({screen.Get(), [&](Ref<UIPopupBase> popup) {
                                                  closed = true;
                                                  EXPECT_TRUE(popup.As<RaceExtenderPopup>()->hasExtended());
                                                  EXPECT_EQ(popup.As<RaceExtenderPopup>()->healthRecoveryPercent(), .25f);
                                                }});
  Play(2);
  const Ref<SceneObject> button = offer->object->FindDescendant("AdPanel")->FindDescendant("Button");
  ASSERT_TRUE(button->IsActive());
  const Ref<RectTransform> gold = offer->object->FindDescendant("BuyContainer")->Get<RectTransform>();
  EXPECT_FALSE(gold->Covers(button->Transform()->Position())) << "the two offers don't overlap";
  const Ref<TextLabel> countdown = offer->object->FindDescendant("CountLabel")->Get<TextLabel>();
  const std::string before = countdown->Text();
  Tap(button->Transform()->Position());
  Play(1);
  PressEscape();  // the player may choose again
  EXPECT_EQ(countdown->Text(), before) << "the countdown stops during the advert";
  Play(1);
  EXPECT_FALSE(closed);
  Tap(button->Transform()->Position());
  Play(3);
  EXPECT_FALSE(closed);
  Play(4);
  EXPECT_TRUE(closed);
}

}  // namespace

TEST_F(Offers, GoldRepairsAWreckAtARisingPrice) {
  GiveGold(100 - Gold());
  for (const auto& [price, left] : {std::pair(" 5", 95), {" 10", 85}}) {
    const Ref<RaceExtenderPopup> offer = Wreck();
    ASSERT_TRUE(offer);
    const Ref<SceneObject> goldOffer = offer->object->FindDescendant("BuyContainer");
    EXPECT_THAT(Texts(goldOffer), testing::ElementsAre("+50%", testing::EndsWith(price)));
    // The second press has no effect.
    for (int press = 0; press < 2; ++press) goldOffer->FindDescendant("Button")->Get<KovraButton>()->onClick();
    ASSERT_TRUE(Await([&] { return !offer; }, 5));
    EXPECT_EQ(Gold(), left);
    EXPECT_EQ(whole.Player().HealthP(), .5f);
    EXPECT_EQ(whole.race->EngineState(), ENGINESTATE::running);
    Play(5);
  }
}

TEST_F(Offers, StayOpenUntilTheServerAnswers) {
  GiveGold(5 - Gold());
  const Ref<RaceExtenderPopup> offer = Wreck();
  ASSERT_TRUE(offer);
  Storage::ServerSettings().SetServerURL("http://127.0.0.1:1/");
  offer->OnBuyClick();
  ASSERT_TRUE(Await([&] { return popups->CurrentPopup() != offer; }));
  Play(20);
  ASSERT_TRUE(offer) << "the offer stays open while the server is asked";
  Storage::ServerSettings().SetServerURL("");
  popups->CurrentPopup()->ClosePopup();  // "Retry"
  EXPECT_TRUE(Await([&] { return !offer; }));
  EXPECT_EQ(whole.Player().HealthP(), .5f);
}
