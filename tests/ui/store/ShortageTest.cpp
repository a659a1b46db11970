/*
 * Checks what happens when a player wants to spend more cash or gold than they own. Spend() starts
 * a purchase and stores its answer in error; AwaitPopup() fetches the popup that steps in, the
 * test answers it, and AwaitResult() waits until the purchase has reported its result. On the home
 * screen, missing cash leads to an offer to pay in gold and missing gold to a message, while
 * during a race a popup sells gold through the TestStore. The balances at the end are worked out
 * from the gold that SignIn() provides. The tests of repairs and unfinished payments call their
 * popup or claim directly.
 */
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/session/GameEngine.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/store/TestStore.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/home/Header.h"
#include "ui/hud/RaceExtenderPopup.h"
#include "ui/store/CurrencyPopups.h"
#include "ui/store/GoldToCashPopup.h"
#include "ui/store/Purchases.h"
#include "ui/store/RaceExtenderGoldPurchasePopup.h"

using namespace engine;
using namespace UI::Popups;

namespace {

constexpr int unanswered = -1000;  // no error has this code
// The same code reports both refusals: not paying in gold for missing cash, and not buying missing
// gold.
constexpr int declined = ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE;
// Must equal what the server gives a new player, because the expected balances are calculated from
// it.
constexpr int startGold = 100;

// A player with the gold of a new player and no cash, on the home screen unless the test says otherwise.
struct Shortage : Interface {
  // Shared with PlatformStore, so a test can choose the outcome of the next payment and look at
  // the payments that are left.
  std::shared_ptr<TestStore> store = std::make_shared<TestStore>();
  int error = unanswered;  // the result of the last call of Spend()
  Shortage() {
    PlatformStore::SetInstance(store);
    SignIn();
    Go(UIScreenType::Home);
  }
  static UserInventoryData& Wallet() { return Storage::User().InventoryData(); }
  // Returns without waiting; the answer arrives through the callback. As error is reset for each
  // purchase, a second answer to the same one finds a code in its place and fails the test.
  void Spend(eCurrencyType currency, int cost) {
    const auto onAnswered = [this](Row<DServerCall>, int result) {
      EXPECT_EQ(error, unanswered) << "answered twice";
      error = result;
    };
    // Has to precede the purchase, which may answer before AttemptToPurchase() returns. A reset
    // after it would erase that answer.
    error = unanswered;
    Wallet().AttemptToPurchase(currency, cost, {this, onAnswered});
  }
  template <class T> Ref<T> AwaitPopup(UIPopupType type) {
    EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(type); }));
    // Gives the popup a second to finish opening before the test presses anything in it.
    world::Play(1);
    return popups->GetPopupInstance<T>(type);
  }
  // Returns false if no answer comes in time. Callers assert it, because error would then still
  // hold the placeholder.
  bool AwaitResult() {
    return world::Await([&] { return error != unanswered; });
  }
};

TEST_F(Shortage, MissingCashCanBePaidInGold) {
  constexpr int cash = 300;
  constexpr int missingCash = 700;
  Wallet().ChangeCurrencyAmount(eCurrencyType::Cash, cash, {});
  // Waits until the cash has been credited; otherwise the popup would ask for the whole price.
  ASSERT_TRUE(world::Await([] { return Storage::User().Cash() == cash; }));
  // The price is 1000 and the player has 300, so only the missing 700 may be exchanged for gold.
  Spend(eCurrencyType::Cash, cash + missingCash);
  const auto popup = AwaitPopup<GoldToCashPopup>(UIPopupType::GoldToCash);
  // The caller must not hear anything while the player is still deciding.
  EXPECT_EQ(error, unanswered);
  EXPECT_EQ(popup->object->FindDescendant("CashText")->Get<TextLabel>()->Text(), "<sprite name=Cash> 700");
  EXPECT_FALSE(popup->object->FindDescendant("RaceButton")->IsActive()) << "the popup offers a race during the tutorial";
  popup->OnConfirmPressed();
  ASSERT_TRUE(AwaitResult());
  EXPECT_EQ(error, ErrorCode::SUCCESS);
  // The 300 in hand and the 700 exchanged are both used up by the price of 1000.
  EXPECT_EQ(Storage::User().Cash(), 0);
  EXPECT_EQ(Storage::User().Gold(), startGold - CurrencyPopups::GoldFor(missingCash));
}

TEST_F(Shortage, TheReturnKeyAloneDoesNotPayInGold) {  // the player may still hold the key after the purchase
  Spend(eCurrencyType::Cash, 1000);
  AwaitPopup<GoldToCashPopup>(UIPopupType::GoldToCash);
  // The presses may close the popup, but the purchase has to end as declined and not as paid.
  for (int i = 0; i < 3; ++i) PressReturn();
  ASSERT_TRUE(AwaitResult());
  EXPECT_EQ(error, declined);
}

TEST_F(Shortage, ABalanceThatTheServerDoesNotConfirmIsAnError) {
  // Changes only the game's own balance, while the server still knows of no cash. The 5000 seem
  // enough for the price of 1000, so no popup opens and the server is the one to refuse.
  Wallet().ParseItem(Data_Common::CurrencyRewards().Cash(), 5000);
  Spend(eCurrencyType::Cash, 1000);
  ASSERT_TRUE(AwaitResult());
  EXPECT_EQ(error, ErrorCode::INVENTORY_VALUE_BELOW_ZERO);
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
}

TEST_F(Shortage, DecliningToPayInGoldIsReportedToTheCaller) {
  Spend(eCurrencyType::Cash, 1000);
  AwaitPopup<GoldToCashPopup>(UIPopupType::GoldToCash)->OnClosePressed();
  ASSERT_TRUE(AwaitResult());
  EXPECT_EQ(error, declined);
}

TEST_F(Shortage, DecliningToBuyGoldIsReportedToTheCaller) {
  Spend(eCurrencyType::Gold, 1000);
  AwaitPopup<MessagePopup>(UIPopupType::Message)->OnCancelPressed();
  ASSERT_TRUE(AwaitResult());
  EXPECT_EQ(error, declined);
}

TEST_F(Shortage, GoldIsOfferedIfThereIsTooLittleToReplaceTheCash) {
  constexpr int cost = 17000;
  // The exchange rate isn't fixed in this test, so it first makes sure that this price really
  // exceeds the player's gold.
  ASSERT_GT(CurrencyPopups::GoldFor(cost), Storage::User().Gold());
  Spend(eCurrencyType::Cash, cost);
  AwaitPopup<GoldToCashPopup>(UIPopupType::GoldToCash)->OnConfirmPressed();
  // Agreeing to pay in gold leads to a second question, as the gold doesn't suffice either.
  // Refusing that one ends the whole purchase, and no gold may be gone.
  AwaitPopup<MessagePopup>(UIPopupType::Message)->OnCancelPressed();
  ASSERT_TRUE(AwaitResult());
  EXPECT_EQ(error, declined);
  EXPECT_EQ(Storage::User().Gold(), startGold);
}

TEST_F(Shortage, DuringARaceGoldIsBoughtInAPopup) {
  constexpr int cost = 300;
  constexpr int smallestSufficientPack = 500;
  Go(UIScreenType::Game);
  Spend(eCurrencyType::Gold, cost);
  AwaitPopup<RaceExtenderGoldPurchasePopup>(UIPopupType::Races_ExtenderGoldPurchase)->OnSpecialOfferPressed();
  ASSERT_TRUE(AwaitResult());
  EXPECT_EQ(error, ErrorCode::SUCCESS);
  // The player has 100 gold and needs 300. The pack adds 500 and the purchase then takes its
  // price, which leaves 300.
  EXPECT_EQ(Storage::User().Gold(), startGold + smallestSufficientPack - cost);
}

TEST_F(Shortage, DuringARaceAFailedPaymentCanBeRepeated) {
  Go(UIScreenType::Game);
  Spend(eCurrencyType::Gold, 300);
  const auto popup = AwaitPopup<RaceExtenderGoldPurchasePopup>(UIPopupType::Races_ExtenderGoldPurchase);

  store->outcome = PlatformStore::Outcome::Cancelled;
  popup->OnSpecialOfferPressed();
  // The popup's purchase button is used again below, so a cancelled payment must leave the popup
  // open too.
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Message)) << "a message about a purchase that the player has cancelled";

  store->outcome = PlatformStore::Outcome::Failed;
  popup->OnSpecialOfferPressed();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Message));
  // Removes only the message, so that the popup beneath it can be used for the next attempt.
  UIPopupManager::CloseAllActivePopupsOfType(UIPopupType::Message);
  // Neither the cancelled nor the failed payment may end the purchase; the caller is answered only
  // after the paid one.
  EXPECT_EQ(error, unanswered);

  store->outcome = PlatformStore::Outcome::Paid;
  popup->OnSpecialOfferPressed();
  ASSERT_TRUE(AwaitResult());
  EXPECT_EQ(error, ErrorCode::SUCCESS);
}

TEST_F(Shortage, OnlySufficientGoldPacksAreOffered) {
  Go(UIScreenType::Game);
  std::vector<int> packs;
  // Keeps the order of the sheet. The amounts chosen below rely on the active packs being sorted
  // from small to large.
  for (Row<DGoldPack> pack : Data_Common::GoldPacks())
    if (pack->isActive) packs.push_back(pack->gold);
  ASSERT_GE(packs.size(), 2u);
  // For the first amount, two packs are large enough; for the second one, only the largest.
  for (const int required : {packs[packs.size() - 2], packs.back()}) {
    const auto popup = RaceExtenderGoldPurchasePopup::Show(required, {});
    world::Play(1);
    const std::vector<std::string> texts = Texts(popup->object);
    // The comparison yields 1 or 0, so a sufficient pack has to appear exactly once and a smaller
    // one not at all. Amounts are compared as they are displayed, with commas.
    for (const int gold : packs)
      EXPECT_EQ(std::ranges::count(texts, StringHelpers::FormatValueCommas(gold)), gold >= required) << gold;
    popup->ClosePopup();
    world::Play(1);
  }
}

TEST_F(Shortage, AfterAWreckTheAdvertRemainsAvailableIfNoGoldIsBought) {
  // Uses up all the gold, so that the repair can't be paid and pressing the button leads to the
  // popup that sells gold.
  Spend(eCurrencyType::Gold, startGold);
  ASSERT_TRUE(AwaitResult());
  Go(UIScreenType::Game);
  bool isClosed = false;
  const auto offer = UI::RaceExtenderPopup::ShowRaceExtenderPopup({this, [&](Ref<UIPopupBase>) { isClosed = true; }});
  world::Play(5);
  offer->OnBuyClick();
  AwaitPopup<RaceExtenderGoldPurchasePopup>(UIPopupType::Races_ExtenderGoldPurchase)->ClosePopup();
  world::Play(3);
  // Closing the popup for gold without buying must not close the offer beneath it.
  EXPECT_FALSE(isClosed);
  // About half of the 10 s were left when the button was pressed, so "02" appears only if the
  // countdown goes on after the popup for gold has closed.
  EXPECT_EQ(offer->object->FindDescendant("CountLabel")->Get<TextLabel>()->Text(), "02") << "the countdown of 10 s has stopped";
  offer->OnSkipClick();
  world::Play(1);
  EXPECT_TRUE(isClosed);
}

TEST_F(Shortage, GoldRepairsHalfOfAWreck) {
  Go(UIScreenType::Game);
  world::Make<GameEngine>();
  float repaired = 0;
  // The callback runs when the offer closes and reads the result from the popup itself, so
  // repaired stays 0 until then.
  const auto offer = UI::RaceExtenderPopup::ShowRaceExtenderPopup(
      {this, [&](Ref<UIPopupBase> popup) { repaired = popup.As<UI::RaceExtenderPopup>()->healthRecoveryPercent(); }});
  world::Play(1);
  const Ref<CanvasGroup> hud = UIScreenManager::GetCurrentScreenInstance()->object->Get<CanvasGroup>();
  // The race display is hidden while the offer is open and has to be visible again once the repair
  // is paid.
  EXPECT_EQ(hud->Alpha(), 0);
  offer->OnBuyClick();
  EXPECT_TRUE(world::Await([&] { return repaired > 0; }));
  EXPECT_EQ(hud->Alpha(), 1);
  EXPECT_EQ(repaired, .5f);
  constexpr int repairPrice = 5;
  EXPECT_EQ(Storage::User().Gold(), startGold - repairPrice);
}

TEST_F(Shortage, TheReturnKeyAlonePaysForNoRepair) {
  Go(UIScreenType::Game);
  bool isClosed = false;
  UI::RaceExtenderPopup::ShowRaceExtenderPopup({this, [&](Ref<UIPopupBase>) { isClosed = true; }});
  world::Play(1);
  // Stops as soon as the offer has closed, so that no further press reaches whatever lies behind
  // it.
  for (int i = 0; i < 3 && !isClosed; ++i) PressReturn();
  EXPECT_EQ(Storage::User().Gold(), startGold);
  EXPECT_TRUE(isClosed);
}

TEST_F(Shortage, AnUnfinishedPaymentIsDeliveredOnce) {
  const Row<DGoldPack> pack = Data_Common::GoldPacks().Item("GoldPack_005");
  // Buys from the store directly, past the game, so the payment stays there as if the game had
  // been interrupted before delivery.
  store->Buy(pack->iap->SKU(), /*buyer=*/"", {});
  // The first claim delivers the pack. The second finds no payment, but still has to report
  // success, and the gold must be the same as after the first.
  for (int claims = 1; claims <= 2; ++claims) {
    error = unanswered;
    Purchases::Claim({this, [this](Row<DServerCall>, int result) { error = result; }});
    ASSERT_TRUE(AwaitResult());
    EXPECT_EQ(error, ErrorCode::SUCCESS);
    EXPECT_EQ(Storage::User().Gold(), startGold + pack->gold);
    EXPECT_TRUE(store->payments.empty());
  }
}

}  // namespace
