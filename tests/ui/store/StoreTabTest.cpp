#include "core/UnbiasedTime.h"
#include "engine/core/Assets.h"
#include "engine/core/Frame.h"
#include "game/boot/Main.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/Achievements.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/OfferPacks.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "game/services/DAchievements.h"
#include "game/services/external/CustomerSupport.h"
#include "tests/HttpServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/store/TestStore.h"
#include "toolkit/lists/ScrollRectNoMultiTouch.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/home/Header.h"
#include "ui/home/HeaderBars.h"
#include "ui/home/HomeScreen.h"
#include "ui/results/RewardCardTextures.h"
#include "ui/store/ConfirmStorePurchasePopup.h"
#include "ui/store/HomeStoreModule.h"
#include "ui/store/SalePopup.h"
#include "ui/store/StoreCardScrollItem.h"
#include "ui/store/StoreOfferPackScrollItem.h"
#include "ui/store/StoreProductItems.h"
#include "ui/store/UpgradePurchasePopup.h"

using namespace engine;
using namespace UI::Store;

namespace {

// The tab of a new player on the game's own server.
struct StoreTab : Interface {
  Ref<HomeStoreModule> tab;
  Ref<PanelScroller> list;
  StoreTab() {
    SignIn();
    Go(UIScreenType::Home);
    tab = Templates::Make("home/HomeStoreModule", screens->Canvas()->object)->Get<HomeStoreModule>();
    list = tab->object->Get<PanelScroller>();
  }
  void Open() {
    tab->SetVisible(true, Transition::Instant);
    world::Play(.5);
  }
  bool Shows(const char* part) { return tab->object->FindDescendant(part)->IsActive(); }
  Ref<SceneObject> AtHome() {  // the store tab of the real home screen, reached from the race tab
    Templates::SetText("screens/HomeScreen", ReadAsset("templates/screens/HomeScreen.json"));
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    Go(UIScreenType::Rewards);
    Go(UIScreenType::Home);
    EXPECT_TRUE(world::Await([] { return !UIScreenManager::Transitioning(); }));
    UIPopupManager::CloseAllActivePopups();
    const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
    home->SelectTab(MainNavModules::Store);
    world::Play(2);
    return home->StoreModule()->object;
  }
  static UserStoreData& Store() { return Storage::User().StoreData(); }
  static void StockCards() {  // the store sells cards for the player's cars
    AwaitAnswer([](auto answer) { Storage::User().GarageData().AddCar(Data_Cars::car().civic(), answer); });
    AwaitAnswer([](auto answer) { Store().RefreshStoreNow(answer); });
  }
};

TEST_F(StoreTab, HasASectionForEachKindOfProduct) {
  Open();
  EXPECT_EQ(list->ItemsOf<StoreCaseScrollItem>().size(), Store().Cases().size());
  EXPECT_EQ(tab->object->FindDescendant("GoldPackHolder")->Children().size(), 3u);
  EXPECT_EQ(tab->object->FindDescendant("GoldPackTwoHolder")->Children().size(), 3u);
  EXPECT_EQ(list->ItemsOf<StoreCardScrollItem>().size(), Store().Cards().empty() ? 0 : 3u);
  EXPECT_EQ(Shows("Cards"), !Store().Cards().empty());
  EXPECT_TRUE(Shows("GenericGroup"));
  EXPECT_FALSE(logged.Has("error"));
}

TEST_F(StoreTab, LeavingWithoutAPurchaseUnlocksAnAchievement) {
  const auto isUnlocked = [] { return Data_Common::Achievements().shopNoBuy()->IsUnlocked(); };
  for (const bool comesFromCase : {true, false}) {
    Go(comesFromCase ? UIScreenType::Rewards : UIScreenType::Startup);
    Go(UIScreenType::Home);
    Open();
    tab->SetVisible(false, Transition::Instant);
    EXPECT_NE(isUnlocked(), comesFromCase) << "the player has bought the case that was opened before";
  }
}

// Calls of one kind were once refused after 40 that came less than a minute apart.
TEST_F(StoreTab, ManyPurchasesInARowAreAllServed) {
  RewardData coin;
  coin.AddRewards(Data_Common::CurrencyRewards().Cash(), 1);
  int successes = 0;
  const delegateLoaded answered(tab.Get(), [&](Row<DServerCall>, int error) { successes += error == ErrorCode::SUCCESS; });
  for (int times = 1; times <= 45; ++times) {
    Storage::User().InventoryData().SendRewardsToServer(coin, answered);
    ASSERT_TRUE(world::Await([&] { return successes == times; }, 5)) << times;
    world::Frames(1, 5);  // a frame of 5 s
  }
}

TEST_F(StoreTab, AnOfferStartsWhenItIsSeenAndDisappearsWhenItEnds) {
  EXPECT_TRUE(Store().HasNewOffers());
  Open();
  ASSERT_TRUE(Shows("SpecialOfferCommon"));
  EXPECT_FALSE(Store().HasNewOffers());
  const auto offer = list->ItemsOf<StoreOfferPackScrollItem>().at(0)->OfferData();
  EXPECT_TRUE(offer->IsAvailable());
  for (auto& item : list->ItemsOf<StoreOfferPackScrollItem>()) item->OfferData()->EndTime = UnbiasedTime::Now();
  tab->RefreshOfferPacks();
  world::Frames(2);
  EXPECT_FALSE(Shows("SpecialGroupHolder")) << "the heading stays without offers";
  EXPECT_TRUE(Shows("Gold"));
}

TEST_F(StoreTab, AnOfferThatEndsWhileShownDisappears) {
  const auto offer = AtHome()->Get<StoreOfferPackScrollItem>(Scope::Descendants);
  ASSERT_TRUE(offer);
  UnbiasedTime::ApplyCustomTimeOffset(offer->OfferData()->EndTime + 1);
  EXPECT_TRUE(world::Await([&] { return !offer; }));
}

TEST_F(StoreTab, InfoButtonsOpenTheirSupportArticles) {
  struct Support : CustomerSupport {
    std::string openedArticle;
    void Open(const std::string& article, const std::string&, const Value&) override { openedArticle = article; }
  };
  const auto support = std::make_shared<Support>();
  CustomerSupport::SetInstance(support);
  AtHome()->FindDescendant("CaseDividerHolder")->FindDescendant("InfoButton")->Get<KovraButton>()->Press();
  EXPECT_EQ(support->openedArticle, "88");
  const auto sold = Store().Cases().at(1);
  UI::Popups::CaseContentPopup::ShowCaseContentPopup(sold)->object->FindDescendant("InfoButton")->Get<KovraButton>()->Press();
  EXPECT_EQ(support->openedArticle, sold->Data->supportArticle);
}

TEST_F(StoreTab, ScrollsToANewOfferOnlyAsFarAsNeeded) {
  Open();
  const auto scroll = tab->object->Get<ScrollRectNoMultiTouch>(Scope::Descendants);
  const auto offer = list->ItemsOf<StoreOfferPackScrollItem>().back();
  const auto isFullyVisible = [&] {
    const Box all = offer->rect.Rect();
    return scroll->Viewport().Covers(offer->rect.ToScreen()(all.min + Vector2(1))) &&
        scroll->Viewport().Covers(offer->rect.ToScreen()(all.max - Vector2(1)));
  };
  world::Play(3);
  const Vector2 before = scroll->Content()->AnchoredPosition();
  EXPECT_TRUE(isFullyVisible());
  list->FocusOnItem(offer);
  world::Play(3);
  EXPECT_LT(Distance(scroll->Content()->AnchoredPosition(), before), 2) << "the offer was visible already";
  scroll->SetVelocity({0, 5000});
  world::Play(3);
  EXPECT_FALSE(isFullyVisible());
  std::optional<bool> wasVisibleOnArrival;
  const Callback<> onArrived(
      tab.Get(), [&] { wasVisibleOnArrival = scroll->Viewport().Covers(offer->rect.ToScreen()(offer->rect.Rect().Center())); });
  list->FocusOnItem(offer, {.onArrived = onArrived});
  world::Play(3);
  EXPECT_TRUE(isFullyVisible());
  EXPECT_EQ(wasVisibleOnArrival, true) << "the highlight would play out of sight";
}

TEST_F(StoreTab, ShowsTheSameSectionWhenTheDeviceIsTurned) {
  Open();
  list->FocusOnItem(list->ItemsOf<StoreGoldScrollItem>().front());
  world::Play(3);
  const auto scroll = tab->object->Get<ScrollRectNoMultiTouch>(Scope::Descendants);
  for (const auto& [width, height] : {std::pair(1920, 1080), {1080, 1920}}) {
    Screen::SetDeviceSize(width, height);
    world::Play(1);
    const RectTransform& title = *RectOf(tab->object->FindDescendant("GoldDividerHolder"));
    EXPECT_TRUE(scroll->Viewport().Covers(title.ToScreen()(title.Rect().Center()))) << width;
  }
}

TEST_F(StoreTab, ThePackInTheConfirmationPopupFitsAfterARotation) {
  Screen::SetDeviceSize(1920, 1080);
  world::Play(.5);
  Open();
  const auto pack = list->ItemsOf<StoreCashScrollItem>().front();
  const auto popup = UI::Popups::ConfirmStorePurchasePopup::ShowConfirmStorePurchasePopup(pack);
  world::Play(1);
  const Vector2 landscapeSize = pack->rect.Size();
  Screen::SetDeviceSize(1080, 1920);
  world::Play(1);
  EXPECT_NE(pack->rect.Size(), landscapeSize);
  EXPECT_EQ(popup->object->Get<StoreCashScrollItem>(Scope::Descendants)->rect.Size(), pack->rect.Size());
}

TEST_F(StoreTab, TheReturnKeyAloneConfirmsNoPurchase) {
  Open();
  const int gold = Storage::User().Gold();
  UI::Popups::ConfirmStorePurchasePopup::ShowConfirmStorePurchasePopup(list->ItemsOf<StoreCashScrollItem>().front());
  world::Play(1);
  for (int i = 0; i < 3 && UIPopupManager::IsAnyPopupOpen(); ++i) PressReturn();
  EXPECT_EQ(Storage::User().Gold(), gold);
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "the Return key should close the popup";
}

TEST_F(StoreTab, APackOfCashCostsItsGold) {
  UserData& user = Storage::User();
  AwaitAnswer([&](auto answer) { user.InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, 5000, answer); });
  Open();
  const int gold = user.Gold(), cash = user.Cash();
  const auto pack = list->ItemsOf<StoreCashScrollItem>().front();
  EXPECT_TRUE(pack->object->FindDescendant("GoldCurrencyIcon")->IsActive());
  EXPECT_FALSE(pack->object->FindDescendant("CashCurrencyIcon")->IsActive());
  const auto popup = UI::Popups::ConfirmStorePurchasePopup::ShowConfirmStorePurchasePopup(pack);
  world::Play(1);
  popup->object->Get<StoreScrollItem>(Scope::Descendants)->Button()->onClick();
  EXPECT_TRUE(world::Await([&] { return !popup; }));
  EXPECT_EQ(user.Gold(), gold - pack->ItemData()->Cost.Value);
  EXPECT_EQ(user.Cash(), cash + pack->ItemData()->Value);
  tab->SetVisible(false, Transition::Instant);
  EXPECT_FALSE(Data_Common::Achievements().shopNoBuy()->IsUnlocked()) << "the achievement is for players who buy nothing";
}

TEST_F(StoreTab, CardsOfTheDayAreSoldOnce) {
  UserData& user = Storage::User();
  StockCards();
  Open();
  AwaitAnswer([&](auto answer) { user.InventoryData().ChangeCurrencyAmount(eCurrencyType::Cash, 500000, answer); });
  list->ItemsOf<StoreCardScrollItem>().at(2)->Button()->onClick();
  world::Play(2);
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "an empty place can't be bought";
  EXPECT_EQ(Shown(list->ItemsOf<StoreCardScrollItem>().at(2)->object), "icon/card | More cars, more offers");
  const auto cards = list->ItemsOf<StoreCardScrollItem>().at(0);
  for (const bool isSold : {false, true}) {
    cards->Button()->onClick();
    world::Play(2);
    const auto popup = popups->GetPopupInstance<UI::Popups::UpgradePurchasePopup>(UIPopupType::Store_UpgradePurchase);
    ASSERT_EQ(bool(popup), !isSold);
    if (isSold) break;
    EXPECT_EQ(popup->object->FindDescendant("LevelText")->Get<TextLabel>()->Text(), UICopy::Garage_LevelX_Small()->Vars(1));
    popup->object->Get<BuyButton>(Scope::Descendants)->object->Get<KovraButton>()->onClick();
    ASSERT_TRUE(world::Await([&] { return popup->HasPurchased(); }));
    popup->ClosePopup();
    world::Play(2);
    EXPECT_TRUE(cards->ItemData()->IsPurchased);
    EXPECT_TRUE(cards->object->FindDescendant("PurchasedTick")->IsActive());
    EXPECT_FALSE(cards->object->Get<BuyButton>(Scope::Descendants));
  }
}

TEST_F(StoreTab, ThePopupOfDailyCardsClosesWhenTheyAreReplaced) {
  StockCards();
  UnbiasedTime::ApplyCustomTimeOffset(Store().UpgradeCardsNextRefresh() - 3 * Clock::TicksPerSecond);
  const auto popup = UI::Popups::UpgradePurchasePopup::ShowUpgradePurchasePopup(Store().Cards().at(0), {});
  world::Play(2);
  EXPECT_TRUE(popup);
  EXPECT_TRUE(world::Await([&] { return !popup; }, 5));
}

TEST_F(StoreTab, DoesNotScrollIfOnlyTheBorderOfAnOfferIsCutOff) {
  Screen::SetDeviceSize(1280, 720);
  world::Play(.5);
  Open();
  const auto scroll = tab->object->Get<ScrollRectNoMultiTouch>(Scope::Descendants);
  list->FocusOnItem(list->ItemsOf<StoreOfferPackScrollItem>().back());
  world::Play(3);
  EXPECT_NEAR(scroll->Content()->AnchoredPosition().x, 0, 1);
}

TEST_F(StoreTab, ASaleThatEndsWhileShownRestoresThePrice) {
  const auto pack = Store().Cash().at(0);
  pack->Cost = {eCurrencyType::Gold, 80};
  pack->Sale = StoreSaleData{20, 100, 0, UnbiasedTime::Now() + 2 * Clock::TicksPerSecond};
  Open();
  const Ref<SceneObject> entry = list->ItemsOf<StoreCashScrollItem>().at(0)->object;
  const auto price = [&] { return entry->FindDescendant("LabelCost")->Get<TextLabel>()->Text(); };
  EXPECT_EQ(price(), "80");
  EXPECT_TRUE(entry->FindDescendant("SaleContainer")->IsActive());
  EXPECT_EQ(entry->FindDescendant("SaleOriginalCost")->Get<TextLabel>()->Text(), "100");
  EXPECT_TRUE(world::Await([&] { return price() == "100"; }));
  EXPECT_FALSE(entry->FindDescendant("SaleContainer")->IsActive());
  EXPECT_FALSE(pack->HasSale());
  EXPECT_EQ(pack->Cost.Value, 100);
}

TEST_F(StoreTab, ASaleThatEndsDuringAPurchaseRestoresThePriceInThePopup) {
  using namespace UI::Popups;
  Open();
  for (const bool isCase : {true, false}) {
    const auto sell = [](StoreItemData& sold) {
      sold.Cost = {eCurrencyType::Gold, 80};
      sold.Sale = StoreSaleData{20, 100, 0, UnbiasedTime::Now() + 3 * Clock::TicksPerSecond};
    };
    if (isCase) sell(*Store().Cases().at(0));
    else sell(*Store().Cash().at(0));
    list->ForceRefreshData();
    if (isCase) CaseContentPopup::ShowCaseContentPopup(Store().Cases().at(0));
    else ConfirmStorePurchasePopup::ShowConfirmStorePurchasePopup(list->ItemsOf<StoreCashScrollItem>().at(0));
    world::Play(1);
    const Ref<SceneObject> popup = popups->CurrentPopup()->object;
    const auto price = [&] { return popup->FindDescendant("LabelCost")->Get<TextLabel>()->Text(); };
    EXPECT_EQ(price(), "80");
    EXPECT_TRUE(world::Await([&] { return price() == "100"; })) << (isCase ? "case" : "cash");
    EXPECT_FALSE(popup->FindDescendant("SaleContainer")->IsActive());
    popups->CurrentPopup()->ClosePopup();
    world::Play(1);
  }
}

TEST_F(StoreTab, ProductsCanBeBoughtFromTheSalePopup) {
  const auto sold = Store().Cases().at(0);
  sold->Sale = StoreSaleData{20, 1250, 0, UnbiasedTime::Now() + 3600 * Clock::TicksPerSecond};
  const auto popup = UI::Popups::SalePopup::ShowSalePopup({sold}, {});
  world::Play(1);
  popup->object->Get<StoreScrollItem>(Scope::Descendants)->Button()->onClick();
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::CaseContent));
  const Ref<SceneObject> price = popups->CurrentPopup()->object->FindDescendant("ConfirmPurchaseButton");
  for (const auto& [label, text] : {std::pair("SaleOriginalCost", "1,250"), {"SaleBannerLabel", "20%"}}) {
    const Ref<TextLabel> saleLabel = price->FindDescendant(label)->Get<TextLabel>();
    EXPECT_TRUE(saleLabel->object->IsActive()) << label;
    EXPECT_THAT(saleLabel->Text(), testing::HasSubstr(text));
  }
}

TEST_F(StoreTab, RefreshingTheCardsAlsoUpdatesPrices) {
  StockCards();
  const auto pack = Store().Cash().at(0);
  const int price = std::exchange(pack->Cost.Value, 9999);
  Open();
  const auto shownPrice = [&] { return list->ItemsOf<StoreCashScrollItem>().at(0)->ItemData()->Cost.Value; };
  EXPECT_EQ(shownPrice(), 9999);
  tab->OnCardsRefreshNow();
  EXPECT_TRUE(world::Await([&] { return shownPrice() == price; }));
  EXPECT_EQ(list->ItemsOf<StoreCardScrollItem>().at(0)->ItemData(), Store().Cards().at(0));
}

TEST_F(StoreTab, FollowsAChangeOfLanguageAtOnce) {
  Open();
  const Ref<TextLabel> title = tab->object->FindDescendant("CaseDividerHolder")->Get<TextLabel>(Scope::Descendants);
  const Row<DRewardable> car = Data_Cars::car().civic().Get();
  const Ref<Texture> card = UI::RewardCardTextures::Load(car);
  const std::string before = title->Text();
  DCopy::SetLanguage(DCopy::eLanguage::de);
  UIScreenManager::Instance()->ChangeOfLanguage();
  EXPECT_NE(title->Text(), before);
  UI::RewardCardTextures::Load(car);
  EXPECT_FALSE(card) << "the card's picture contains text in the old language";
}

TEST_F(StoreTab, EachEntryShowsItsContentsAndPrice) {
  StockCards();
  Open();
  std::map<std::string, std::vector<std::string>> first;  // the texts of the first entry of each kind
  for (auto& item : list->ItemsOf<StoreScrollItem>()) first.emplace(item->object->name, Texts(item->object));
  EXPECT_THAT(first["OfferPackCommon(Clone)"],
      testing::IsSupersetOf({"Starter Pack", "500", "5,000", "Rare Case", "x3 VALUE", "23H 59M", "$4.99"}));
  EXPECT_THAT(first["RemoveAds(Clone)"], testing::IsSupersetOf({"Remove Ads", "$2.99"}));
  EXPECT_THAT(first["StoreCard(Clone)"], testing::IsSupersetOf({"CIVIC EJ1", "x5", "0/5"}));
  EXPECT_THAT(first["StoreCase(Clone)"], testing::IsSupersetOf({"Rare Case", "200"}));  // on some days it is on sale
  for (auto& sold : list->ItemsOf<StoreCaseScrollItem>()) {
    const std::string& kind = sold->ItemData()->Case->caseName->id;
    for (const std::string color : {"Rare", "Epic", "Legendary"})
      EXPECT_EQ(sold->object->FindDescendant(color + "Background")->IsActive(), color == kind) << kind;
  }
  EXPECT_THAT(first["GoldPack(Clone)"], testing::ElementsAre("Loose Change", "80", "$0.99"));
  EXPECT_THAT(first["CashPack(Clone)"], testing::IsSupersetOf({"Stash", "1,000", "60"}));
}

// The store with a payment service that answers at once.
struct PaidGoods : StoreTab {
  std::shared_ptr<TestStore> payments = std::make_shared<TestStore>();
  PaidGoods() {
    PlatformStore::SetInstance(payments);
    Open();
  }
};

TEST_F(PaidGoods, GoldIsDeliveredOnlyIfItIsPaid) {
  using enum PlatformStore::Outcome;
  const UserData& user = Storage::User();
  const auto pack = list->ItemsOf<StoreGoldScrollItem>().at(1);
  const int gold = user.Gold();
  for (const auto outcome : {Cancelled, Failed, Paid}) {
    payments->outcome = outcome;
    pack->Button()->onClick();
    world::Play(2);
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Message), outcome == Failed) << "only failures are reported, not cancellations";
    EXPECT_TRUE(world::Await([&] { return user.Gold() == gold + (outcome == Paid ? pack->ItemData()->Value : 0); }));
    UIPopupManager::CloseAllActivePopups();
    world::Play(2);  // until another press counts
  }
  EXPECT_TRUE(world::Await([&] { return root->FindDescendant("Gold")->Get<UI::HeaderCurrencyBar>()->Amount() == user.Gold(); }));
  EXPECT_TRUE(payments->payments.empty());
}

TEST_F(PaidGoods, RemovedAdvertsAreNotSoldAgain) {
  const auto item = list->ItemsOf<StoreRemoveAdsScrollItem>().at(0);
  item->Button()->onClick();
  world::Play(2);
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Conversation));
  EXPECT_TRUE(world::Await([&] { return list->ItemsOf<StoreRemoveAdsScrollItem>().empty(); }));
  EXPECT_TRUE(world::Await([&] { return !item; }));
}

TEST_F(PaidGoods, TheStarterPackOpensItsCaseAndDisappears) {
  const UserData& user = Storage::User();
  const auto starterPack = list->ItemsOf<StoreOfferPackCommonScrollItem>().at(0);
  const int expectedGold = user.Gold() + int(starterPack->OfferData()->Rewards.Gold);
  bool doCoinsFly = false;
  starterPack->Button()->onClick();
  EXPECT_TRUE(world::Await([&] {
    doCoinsFly |= UI::Header::AreCoinsFlying();
    return UIScreenManager::CurrentScreen() == UIScreenType::Rewards;
  }));
  EXPECT_FALSE(doCoinsFly) << "coins would only flash up before the screen changes";
  EXPECT_EQ(user.Gold(), expectedGold);
  EXPECT_TRUE(list->ItemsOf<StoreOfferPackCommonScrollItem>().empty());
  EXPECT_FALSE(starterPack);
  EXPECT_TRUE(payments->payments.empty());
}

TEST_F(StoreTab, ErrorsOfTheServerAreShownAndPaymentsKept) {
  const auto store = std::make_shared<TestStore>();
  PlatformStore::SetInstance(store);
  HttpServer refusing;
  refusing.Put("/.*", [](const httplib::Request&, httplib::Response& reply) {
    reply.set_content(R"({"error": 700, "message": "why"})", "text/plain");
  });
  refusing.Start();
  Open();
  Storage::ServerSettings().SetServerURL(refusing.Address() + "/");
  const auto isErrorShown = [&] { return world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }, 5); };
  const auto pack =
      UI::Popups::ConfirmStorePurchasePopup::ShowConfirmStorePurchasePopup(list->ItemsOf<StoreCashScrollItem>().at(0));
  world::Play(1);
  pack->object->Get<StoreScrollItem>(Scope::Descendants)->Button()->onClick();
  EXPECT_TRUE(isErrorShown());
  UIPopupManager::CloseAllActivePopups();
  world::Play(2);
  list->ItemsOf<StoreGoldScrollItem>().at(0)->Button()->onClick();
  EXPECT_TRUE(isErrorShown());
  EXPECT_EQ(store->payments.size(), 1u);
}

TEST_F(StoreTab, FailedRequestsForNewCardsAreRetriedAfterAPause) {
  StockCards();
  AtHome();
  std::atomic<int> requestCount = 0;
  HttpServer refusing;
  refusing.Put("/.*", [&](const httplib::Request&, httplib::Response& reply) {
    ++requestCount;
    reply.set_content(R"({"error": 700, "message": "why"})", "text/plain");
  });
  refusing.Start();
  Storage::ServerSettings().SetServerURL(refusing.Address() + "/");
  UnbiasedTime::ApplyCustomTimeOffset(Store().UpgradeCardsNextRefresh() + Clock::TicksPerSecond);
  world::Play(10);
  EXPECT_EQ(requestCount, 1) << "the request is repeated without a pause";
  EXPECT_TRUE(world::Await([&] { return requestCount == 2; }, 60));
}

TEST_F(StoreTab, ALatePaymentIsDeliveredOnTheNextVisitToTheHomeScreen) {
  struct Slow : TestStore {
    std::function<void()> finishPayment;
    void Buy(const std::string& sku, const std::string& buyer, Callback<Outcome> answered) override {
      finishPayment = [=, this] { TestStore::Buy(sku, buyer, answered); };
    }
  };
  const auto store = std::make_shared<Slow>();
  PlatformStore::SetInstance(store);
  world::Make<Main>();
  const auto gold = AtHome()->Get<StoreGoldScrollItem>(Scope::Descendants);
  const int expectedGold = Storage::User().Gold() + gold->ItemData()->Value;
  gold->Button()->onClick();
  Go(UIScreenType::Game);
  ASSERT_TRUE(store->finishPayment);
  store->finishPayment();
  Go(UIScreenType::Home);
  EXPECT_TRUE(world::Await([&] { return Storage::User().Gold() == expectedGold; }));
  EXPECT_TRUE(store->payments.empty());
}

TEST_F(StoreTab, PressingTwicePaysOnce) {
  const auto store = std::make_shared<TestStore>();
  PlatformStore::SetInstance(store);
  Open();
  const auto gold = list->ItemsOf<StoreGoldScrollItem>().at(0);
  const int before = Storage::User().Gold();
  for (int i = 0; i < 3; ++i) {
    gold->Button()->onClick();
    world::Frames(10);
  }
  EXPECT_EQ(store->purchaseCount, 1);
  EXPECT_TRUE(world::Await([&] { return Storage::User().Gold() == before + gold->ItemData()->Value; }));
}

// Events charge for cards themselves, and use the popup only as a confirmation.
TEST_F(StoreTab, AConfirmationPopupChargesNothing) {
  const auto card = MakeShared<StoreCardItemData>(0, Data_Cars::car().civic(), 10, eCurrencyType::Gold, 50);
  for (const bool agrees : {false, true}) {
    std::optional<bool> answer;
    const auto popup = UI::Popups::UpgradePurchasePopup::ShowConfirmation(card,
        {tab.Get(),
            [&](Ref<UIPopupBase> closing) { answer = closing.As<UI::Popups::UpgradePurchasePopup>()->PurchaseConfirmed(); }});
    world::Play(1);
    popup->object->FindDescendant(agrees ? "BuyButton" : "CloseButton")->Get<KovraButton>()->Press();
    world::Play(1);
    EXPECT_EQ(answer, agrees);
  }
  EXPECT_EQ(Storage::User().Gold(), 100);
}

TEST_F(StoreTab, ACaseCostsItsGold) {
  UserData& user = Storage::User();
  AwaitAnswer([&](auto answer) { user.InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, 5000, answer); });
  const int gold = user.Gold();
  const auto sold = Store().Cases().at(1);
  const auto popup = UI::Popups::CaseContentPopup::ShowCaseContentPopup(sold);
  world::Play(1);
  const Ref<SceneObject> button = popup->object->FindDescendant("ConfirmPurchaseButton");
  EXPECT_EQ(button->FindDescendant("LabelCost")->Get<TextLabel>()->Text(), std::to_string(sold->Cost.Value));
  button->Get<KovraButton>()->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  EXPECT_EQ(user.Gold(), gold - sold->Cost.Value);
}

// No case costs money today. The product of the starter pack, which also brings a case, stands in.
TEST_F(StoreTab, ACaseCanCostMoney) {
  const auto store = std::make_shared<TestStore>();
  PlatformStore::SetInstance(store);
  const auto sold = Store().Cases().at(0);
  sold->Cost = {eCurrencyType::IAP, 0};
  sold->Data->iap = Data_Common::OfferPacks().promoOffer1()->iap;
  const auto popup = UI::Popups::CaseContentPopup::ShowCaseContentPopup(sold);
  world::Play(1);
  const Ref<SceneObject> button = popup->object->FindDescendant("ConfirmPurchaseButton");
  EXPECT_EQ(button->Get<BuyButton>()->object->FindDescendant("LabelCost")->Get<TextLabel>()->Text(), "$4.99");

  for (const auto outcome : {PlatformStore::Outcome::Cancelled, PlatformStore::Outcome::Failed}) {
    store->outcome = outcome;
    button->Get<KovraButton>()->onClick();
    world::Play(.5);
    EXPECT_TRUE(popup);
    EXPECT_TRUE(button->Get<KovraButton>()->IsInteractable()) << "the player can't try again";
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Message), outcome == PlatformStore::Outcome::Failed)
        << "only failures are reported, not cancellations";
  }
  UIPopupManager::HandleBackButton();
  store->outcome = PlatformStore::Outcome::Paid;
  button->Get<KovraButton>()->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  EXPECT_TRUE(store->payments.empty());
  EXPECT_FALSE(popup);
}

}  // namespace
