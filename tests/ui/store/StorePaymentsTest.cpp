// Purchases for money, and what happens if they fail.
#include "core/UnbiasedTime.h"
#include "game/boot/Main.h"
#include "game/data/sheets/common/OfferPacks.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/RefusingServer.h"
#include "tests/ui/store/StoreTab.h"
#include "tests/ui/store/TestStore.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/home/Header.h"
#include "ui/home/HeaderBars.h"
#include "ui/store/ConfirmStorePurchasePopup.h"
#include "ui/store/StoreOfferPackScrollItem.h"
#include "ui/store/StoreProductItems.h"

using namespace engine;
using namespace world;
using namespace UI::Store;

namespace {
// The store with a payment service that answers at once.
struct PaidGoods : StoreTab {
  std::shared_ptr<TestStore> store = std::make_shared<TestStore>();
  PaidGoods() {
    // Installed before the tab opens, so that the entries meet this store from the beginning.
    PlatformStore::SetInstance(store);
    Open();
  }
  // Waits for a message of any content, with a limit of 5 instead of the default.
  bool AwaitErrorMessage() const {
    return Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }, 5);
  }
};
}  // namespace

// Called once the tab or the home screen is open, so that only later requests are refused. Only
// the address is stored, so the test has to keep the server alive while requests are made.
static void ConnectTo(const RefusingServer& server) { Storage::ServerSettings().SetServerURL(server.Address() + "/"); }

TEST_F(PaidGoods, GoldIsDeliveredOnlyIfItIsPaid) {
  using enum PlatformStore::Outcome;
  const UserData& user = Storage::User();
  const auto pack = list->ItemsOf<StoreGoldScrollItem>().at(1);
  const int gold = user.Gold();
  // The paid outcome comes last, so the first two rounds can be compared with the unchanged gold
  // from before the loop.
  for (const auto outcome : {Cancelled, Failed, Paid}) {
    store->outcome = outcome;
    pack->Button()->onClick();
    Play(2);
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Message), outcome == Failed) << "only failures are reported, not cancellations";
    // After a cancelled or failed payment this is true at once. The two seconds played before it
    // give a wrong delivery time to show up.
    EXPECT_TRUE(Await([&] { return user.Gold() == gold + (outcome == Paid ? pack->ItemData()->Value : 0); }));
    UIPopupManager::CloseAllActivePopups();
    Play(2);  // waits until the store accepts another press
  }
  // The header may lag behind the balance, so the test waits until its figure has caught up.
  EXPECT_TRUE(Await([&] { return root->FindDescendant("Gold")->Get<UI::HeaderCurrencyBar>()->Amount() == user.Gold(); }));
  EXPECT_TRUE(store->payments.empty());
}

TEST_F(PaidGoods, RemovedAdvertsAreNotSoldAgain) {
  const auto item = list->ItemsOf<StoreRemoveAdsScrollItem>().at(0);
  item->Button()->onClick();
  Play(2);
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Conversation));
  EXPECT_TRUE(Await([&] { return list->ItemsOf<StoreRemoveAdsScrollItem>().empty(); }));
  // The list drops the entry first. This waits until the object itself is gone, too, which makes
  // the reference false.
  EXPECT_TRUE(Await([&] { return !item; })) << "the entry is still there";
}

TEST_F(PaidGoods, TheStarterPackOpensItsCaseAndDisappears) {
  const UserData& user = Storage::User();
  const auto starterPack = list->ItemsOf<StoreOfferPackCommonScrollItem>().at(0);
  // Calculated before the purchase, because the entry and its data disappear with it.
  const int expectedGold = user.Gold() + int(starterPack->OfferData()->Rewards.Gold);
  bool doCoinsFly = false;
  starterPack->Button()->onClick();
  EXPECT_TRUE(Await([&] {
    // Looks at each poll and remembers a single sighting, since coins that fly only briefly would
    // be missed by one check at the end.
    doCoinsFly |= UI::Header::AreCoinsFlying();
    return UIScreenManager::CurrentScreen() == UIScreenType::Rewards;
  }));
  EXPECT_FALSE(doCoinsFly) << "coins would only flash up before the screen changes";
  EXPECT_EQ(user.Gold(), expectedGold);
  EXPECT_TRUE(list->ItemsOf<StoreOfferPackCommonScrollItem>().empty());
  EXPECT_FALSE(starterPack) << "the entry is still there";
  EXPECT_TRUE(store->payments.empty());
}

TEST_F(PaidGoods, ARefusedPurchaseOfCashIsReported) {
  const RefusingServer refusing;
  ConnectTo(refusing);
  const auto confirmation =
      UI::Popups::ConfirmStorePurchasePopup::ShowConfirmStorePurchasePopup(list->ItemsOf<StoreCashScrollItem>().at(0));
  Play(1);
  // Presses the button of the entry inside the confirmation, not that of the entry in the list.
  confirmation->object->Get<StoreScrollItem>(Scope::Descendants)->Button()->onClick();
  EXPECT_TRUE(AwaitErrorMessage());
}

TEST_F(PaidGoods, APaymentIsKeptIfTheServerRefusesIt) {
  const RefusingServer refusing;
  ConnectTo(refusing);
  list->ItemsOf<StoreGoldScrollItem>().at(0)->Button()->onClick();
  EXPECT_TRUE(AwaitErrorMessage());
  // The player has paid but received nothing, so the payment has to stay in the store for a later
  // claim.
  EXPECT_EQ(store->payments.size(), 1u);
}

TEST_F(StoreTab, FailedRequestsForNewCardsAreRetriedAfterAPause) {
  StockCards();
  GoToRealHome();
  const RefusingServer refusing;
  ConnectTo(refusing);
  // Moves the clock one second past the time of the next refresh, so that new cards are due and
  // the game asks the refusing server.
  SetTime(Store().UpgradeCardsNextRefresh() + Clock::TicksPerSecond);
  Play(10);
  // In ten seconds a game that retried at each frame would have sent many requests. The second one
  // has to follow within the next 60.
  EXPECT_EQ(refusing.CallCount(), 1) << "the next request follows after a pause";
  EXPECT_TRUE(Await([&] { return refusing.CallCount() == 2; }, 60));
}

TEST_F(StoreTab, ALatePaymentIsDeliveredOnTheNextVisitToTheHomeScreen) {
  struct SlowStore : TestStore {
    std::function<void()> finishPayment;
    void Buy(const std::string& sku, const std::string& buyer, Callback<Outcome> answered) override {
      // Copies the arguments, because the references may no longer be valid when the payment is
      // finished after Buy() has returned. Until then the store has neither a payment nor an
      // answer for the game.
      finishPayment = [=, this] { TestStore::Buy(sku, buyer, answered); };
    }
  };
  const auto store = std::make_shared<SlowStore>();
  PlatformStore::SetInstance(store);
  Make<Main>();
  const auto gold = GoToRealHome()->Get<StoreGoldScrollItem>(Scope::Descendants);
  // Calculated while the home screen is still open, as the entry belongs to that screen.
  const int expectedGold = Storage::User().Gold() + gold->ItemData()->Value;
  gold->Button()->onClick();
  Go(UIScreenType::Game);
  // Makes sure that the purchase has reached the store; calling an empty std::function would
  // throw.
  ASSERT_TRUE(store->finishPayment);
  // The answer comes while the race screen is open. The return to the home screen below has to
  // lead to the delivery.
  store->finishPayment();
  Go(UIScreenType::Home);
  EXPECT_TRUE(Await([&] { return Storage::User().Gold() == expectedGold; }));
  EXPECT_TRUE(store->payments.empty());
}

TEST_F(PaidGoods, PressingSeveralTimesPaysOnce) {
  const auto gold = list->ItemsOf<StoreGoldScrollItem>().at(0);
  const int goldBefore = Storage::User().Gold();
  // The presses are ten frames apart, so they can't count as one simply because they fall into the
  // same frame.
  for (int i = 0; i < 3; ++i) {
    gold->Button()->onClick();
    Frames(10);
  }
  EXPECT_EQ(store->purchaseCount, 1);
  EXPECT_TRUE(Await([&] { return Storage::User().Gold() == goldBefore + gold->ItemData()->Value; }));
}

// Currently no case costs real money, so the test sells one at the price of the starter pack, which also contains a case.
TEST_F(PaidGoods, ACaseCanCostMoney) {
  const auto sold = Store().Cases().at(0);
  // The amount of 0 isn't what the player sees: with this currency the label has to show the price
  // of the product assigned in the next line.
  sold->Cost = {eCurrencyType::IAP, 0};
  sold->Data->iap = Data_Common::OfferPacks().promoOffer1()->iap;
  const auto popup = UI::Popups::CaseContentPopup::ShowCaseContentPopup(sold);
  Play(1);
  const Ref<SceneObject> button = popup->object->FindDescendant("ConfirmPurchaseButton");
  EXPECT_EQ(button->Get<BuyButton>()->object->FindDescendant("LabelCost")->Get<TextLabel>()->Text(), "$4.99");

  // The cancelled payment comes first, so that no message from the failed one is open when its
  // absence is checked.
  for (const auto outcome : {PlatformStore::Outcome::Cancelled, PlatformStore::Outcome::Failed}) {
    store->outcome = outcome;
    button->Get<KovraButton>()->onClick();
    Play(.5);
    EXPECT_TRUE(popup);
    EXPECT_TRUE(button->Get<KovraButton>()->IsInteractable()) << "the player can't try again";
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Message), outcome == PlatformStore::Outcome::Failed)
        << "only failures are reported, not cancellations";
  }
  UIPopupManager::HandleBackButton();  // closes the message about the failure
  store->outcome = PlatformStore::Outcome::Paid;
  button->Get<KovraButton>()->onClick();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  EXPECT_TRUE(store->payments.empty());
  // The popup stayed open after both unpaid attempts and may close only now that the case is paid.
  EXPECT_FALSE(popup);
}
