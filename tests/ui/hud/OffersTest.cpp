// The offer to continue after a wreck.
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/ServerAnswers.h"
#include "tests/race/WholeRace.h"
#include "tests/ui/hud/GameHud.h"
#include "ui/hud/RaceExtenderPopup.h"

using namespace engine;
using namespace world;
using UI::RaceExtenderPopup;

namespace {

struct Offers : GameHud {
  WholeRace whole{0};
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

}  // namespace

TEST_F(Offers, GoldRepairsAWreckAtARisingPrice) {
  GiveGold(100 - Gold());
  for (const auto& [price, left] : {std::pair(" 5", 95), {" 10", 85}}) {
    const Ref<RaceExtenderPopup> offer = Wreck();
    ASSERT_TRUE(offer);
    const Ref<SceneObject> deal = offer->object->FindDescendant("BuyContainer");
    EXPECT_THAT(Texts(deal), testing::ElementsAre("+50%", testing::EndsWith(price)));
    // The second press has no effect.
    for (int press = 0; press < 2; ++press) deal->FindDescendant("Button")->Get<KovraButton>()->onClick();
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
  ASSERT_TRUE(offer) << "its time is up";
  Storage::ServerSettings().SetServerURL("");
  popups->CurrentPopup()->ClosePopup();  // "Retry"
  EXPECT_TRUE(Await([&] { return !offer; }));
  EXPECT_EQ(whole.Player().HealthP(), .5f);
}
