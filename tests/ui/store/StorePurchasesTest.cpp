// Purchases for the game's own currencies.
#include "core/UnbiasedTime.h"
#include "game/data/sheets/common/Achievements.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserInventoryData.h"
#include "tests/ui/store/StoreTab.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/store/ConfirmStorePurchasePopup.h"
#include "ui/store/StoreCardScrollItem.h"
#include "ui/store/StoreProductItems.h"
#include "ui/store/UpgradePurchasePopup.h"

using namespace engine;
using namespace world;
using namespace UI::Store;

// ---- cash

TEST_F(StoreTab, APackOfCashHasItsPriceInGold) {
  Open();
  const auto pack = list->ItemsOf<StoreCashScrollItem>().front();
  EXPECT_TRUE(pack->object->FindDescendant("GoldCurrencyIcon")->IsActive());
  EXPECT_FALSE(pack->object->FindDescendant("CashCurrencyIcon")->IsActive());
}

TEST_F(StoreTab, APackOfCashCostsItsGold) {
  Give(eCurrencyType::Gold, 5000);
  Open();
  // The reference follows the player's data, while the two numbers below keep the balances from
  // before the purchase.
  const UserData& user = Storage::User();
  const int gold = user.Gold();
  const int cash = user.Cash();
  const auto pack = list->ItemsOf<StoreCashScrollItem>().front();
  const auto popup = UI::Popups::ConfirmStorePurchasePopup::ShowConfirmStorePurchasePopup(pack);
  Play(1);
  // Presses the item inside the popup, not the entry in the list, so the purchase goes through the
  // confirmation.
  popup->object->Get<StoreScrollItem>(Scope::Descendants)->Button()->onClick();
  // The reference to the popup turns null once the popup is destroyed. The balances are compared
  // only after that, when the purchase has been answered.
  EXPECT_TRUE(Await([&] { return !popup; }));
  // Cost and contents come from the product itself, so new prices don't break the test. A pack of
  // 1,000 cash for 60 gold would take 5060 gold to 5000, and 200 cash to 1200.
  EXPECT_EQ(user.Gold(), gold - pack->ItemData()->Cost.Value);
  EXPECT_EQ(user.Cash(), cash + pack->ItemData()->Value);

  tab->SetVisible(false, Transition::Instant);  // leaving the store without a purchase unlocks an achievement
  EXPECT_FALSE(Data_Common::Achievements().shopNoBuy()->IsUnlocked()) << "the purchase wasn't counted";
}

TEST_F(StoreTab, ThePackInTheConfirmationPopupFitsAfterARotation) {
  SetPortrait(false);
  Play(.5);
  Open();
  const auto pack = list->ItemsOf<StoreCashScrollItem>().front();
  const auto popup = UI::Popups::ConfirmStorePurchasePopup::ShowConfirmStorePurchasePopup(pack);
  Play(1);
  const Vector2 landscapeSize = pack->rect.Size();
  SetPortrait(true);
  Play(1);
  // Proves that the rotation gave the pack in the list another size. If it had kept its size, the
  // next comparison would hold even for a popup that ignores rotations.
  EXPECT_NE(pack->rect.Size(), landscapeSize);
  EXPECT_EQ(popup->object->Get<StoreCashScrollItem>(Scope::Descendants)->rect.Size(), pack->rect.Size());
}

TEST_F(StoreTab, TheReturnKeyAloneConfirmsNoPurchase) {
  Open();
  const int gold = Storage::User().Gold();
  UI::Popups::ConfirmStorePurchasePopup::ShowConfirmStorePurchasePopup(list->ItemsOf<StoreCashScrollItem>().front());
  Play(1);
  // Stops after three presses, so that a popup that stays open fails the last check and doesn't
  // keep the test running forever.
  for (int i = 0; i < 3 && UIPopupManager::IsAnyPopupOpen(); ++i) PressReturn();  // the first press may only move the focus
  EXPECT_EQ(Storage::User().Gold(), gold);
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "the Return key should close the popup";
}

// The game blocks a call that it has repeated too often without a pause (ServerCallFiltering). That mustn't happen to players who
// buy something every few seconds.
TEST_F(StoreTab, ManyPurchasesInARowAreAllServed) {
  RewardData coin;
  coin.AddRewards(Data_Common::CurrencyRewards().Cash(), 1);
  int successes = 0;
  // One callback serves all the calls. An answer with an error leaves the counter as it is, so the
  // wait of that round runs out and the test reports the round's number.
  const delegateLoaded answered(tab.Get(), [&](Row<DServerCall>, int error) {
    if (error == ErrorCode::SUCCESS) ++successes;
  });
  constexpr int purchases = 45;  // more than the 40 calls that the server allows without a pause
  for (int times = 1; times <= purchases; ++times) {
    Storage::User().InventoryData().SendRewardsToServer(coin, answered);
    // The next call is sent only after this one has succeeded: in round 3 the counter has to reach
    // exactly 3. The assertion ends the test at the first call that isn't served.
    ASSERT_TRUE(Await([&] { return successes == times; }, 5)) << times;
    Frames(1, 5);  // 5 s pass before the next purchase
  }
}

// ---- upgrade cards

TEST_F(StoreTab, CardsOfTheDayAreSoldOnce) {
  // The cards have to be in stock before the tab opens, as the list is filled from the store's
  // data.
  StockCards();
  Open();
  Give(eCurrencyType::Cash, 500000);
  const auto cards = list->ItemsOf<StoreCardScrollItem>().at(0);
  const auto pressCards = [&] {  // returns the popup that sells the cards; null if it doesn't open
    cards->Button()->onClick();
    Play(2);
    return popups->GetPopupInstance<UI::Popups::UpgradePurchasePopup>(UIPopupType::Store_UpgradePurchase);
  };

  const auto popup = pressCards();
  ASSERT_TRUE(popup);
  EXPECT_EQ(popup->object->FindDescendant("LevelText")->Get<TextLabel>()->Text(), UICopy::Garage_LevelX_Small()->Vars(1));
  popup->object->Get<BuyButton>(Scope::Descendants)->object->Get<KovraButton>()->onClick();
  // The purchase is complete only when the answer has arrived, so the popup mustn't be closed
  // before that.
  ASSERT_TRUE(Await([&] { return popup->HasPurchased(); }));
  // The popup is looked up by its type in pressCards. This one has to be gone by then, or the last
  // check would take it for a second sale.
  popup->ClosePopup();
  Play(2);

  EXPECT_TRUE(cards->ItemData()->IsPurchased);
  EXPECT_TRUE(cards->object->FindDescendant("PurchasedTick")->IsActive());
  EXPECT_FALSE(cards->object->Get<BuyButton>(Scope::Descendants));
  EXPECT_FALSE(pressCards()) << "the cards are sold again";
}

TEST_F(StoreTab, APlaceWithoutCardsSellsNothing) {
  StockCards();
  Open();
  const auto emptyPlace = list->ItemsOf<StoreCardScrollItem>().at(2);  // the player has too few cars to fill all three places
  EXPECT_EQ(Shown(emptyPlace->object), "icon/card | More cars, more offers");
  emptyPlace->Button()->onClick();
  // Gives a popup the time to open. Without the pause, the check could pass merely because it came
  // too early.
  Play(2);
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
}

TEST_F(StoreTab, ThePopupOfDailyCardsClosesWhenTheyAreReplaced) {
  StockCards();
  // With 3 s left until the cards are replaced, the popup still has to be open after the 2 s
  // below. The replacement then follows about 1 s later, well within the 5 s of the last wait.
  SetTime(Store().UpgradeCardsNextRefresh() - 3 * Clock::TicksPerSecond);
  const auto popup = UI::Popups::UpgradePurchasePopup::ShowUpgradePurchasePopup(Store().Cards().at(0), {});
  Play(2);
  EXPECT_TRUE(popup);
  EXPECT_TRUE(Await([&] { return !popup; }, 5));
}

// Events charge for cards themselves, and use the popup only as a confirmation.
TEST_F(StoreTab, AConfirmationPopupChargesNothing) {
  const int goldBefore = Storage::User().Gold();
  const auto card =
      MakeShared<StoreCardItemData>(/*id=*/0, Data_Cars::car().civic(), /*amount=*/10, eCurrencyType::Gold, /*price=*/50);
  for (const bool agrees : {false, true}) {
    // Stays empty until the popup reports that it closes. A plain bool that starts as false would
    // let the first round pass even if the callback never ran.
    std::optional<bool> answer;
    const auto popup = UI::Popups::UpgradePurchasePopup::ShowConfirmation(card,
        {tab.Get(),
            [&](Ref<UIPopupBase> closing) { answer = closing.As<UI::Popups::UpgradePurchasePopup>()->PurchaseConfirmed(); }});
    Play(1);
    popup->object->FindDescendant(agrees ? "BuyButton" : "CloseButton")->Get<KovraButton>()->Press();
    Play(1);
    EXPECT_EQ(answer, agrees);
  }
  // Covers both rounds: if the popup itself charged for the card, the round that agrees would
  // leave the player 50 gold poorer.
  EXPECT_EQ(Storage::User().Gold(), goldBefore);
}

// ---- cases

TEST_F(StoreTab, ACaseCostsItsGold) {
  Give(eCurrencyType::Gold, 5000);
  const int gold = Storage::User().Gold();
  const auto sold = Store().Cases().at(1);
  const auto popup = UI::Popups::CaseContentPopup::ShowCaseContentPopup(sold);
  Play(1);
  const Ref<SceneObject> button = popup->object->FindDescendant("ConfirmPurchaseButton");
  // The price is read from the product because a case can be on sale, which makes a fixed number
  // wrong on some days.
  EXPECT_EQ(button->FindDescendant("LabelCost")->Get<TextLabel>()->Text(), std::to_string(sold->Cost.Value));
  button->Get<KovraButton>()->onClick();
  // The screen with the rewards opens only after the purchase has gone through, so the balance is
  // compared after this wait.
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  EXPECT_EQ(Storage::User().Gold(), gold - sold->Cost.Value);
}
