#include "core/UnbiasedTime.h"
#include "engine/animation/Animator.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Tooltip.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/events/LiveEventInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/DMission.h"
#include "game/race/modes/RaceSettlement.h"
#include "tests/ServerAnswers.h"
#include "tests/VisibleGraphics.h"
#include "tests/ui/home/WholeHome.h"
#include "tests/ui/store/TestStore.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "ui/events/HomeLiveEventsModule.h"
#include "ui/events/LiveEventScrollItem.h"
#include "ui/garage/GaragePurchasePopup.h"
#include "ui/home/CriticalNewsPopup.h"
#include "ui/home/Header.h"
#include "ui/home/HeaderBars.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/HomeScreenModule.h"
#include "ui/home/MainNav.h"
#include "ui/home/NewsPopup.h"
#include "ui/home/NewsWidgets.h"
#include "ui/missions/MissionItem.h"
#include "ui/missions/RaceListMissionsButton.h"
#include "ui/results/GameEndScreen.h"
#include "ui/store/HomeStoreModule.h"
#include "ui/store/StoreProductItems.h"
#include "ui/versus/RaceListVersusPanel.h"
#include "ui/versus/VersusPopup.h"

using namespace engine;
using testing::ElementsAre;

// ---- header

struct HeaderTest : Interface {
  Ref<UI::HeaderCurrencyBar> bar = root->FindDescendant("Cash")->Get<UI::HeaderCurrencyBar>();
  std::string Shown() { return bar->object->FindDescendant("Amount")->Get<TextLabel>()->Text(); }
};

TEST_F(HeaderTest, CountsWhileVisibleAndWaitsForCoins) {
  bar->UpdateImmediately(5000);  // the profile has no cash
  UI::Header::SetAllowAnimatedCurrencyUpdate(false);
  UI::Header::UpdateMoney();
  world::Play(1.5);
  EXPECT_EQ(Shown(), "5,000");  // waits for the coins to arrive
  bar->IncrementValueBounce(250);
  EXPECT_EQ(Shown(), "5,250");

  UI::Header::SetAllowAnimatedCurrencyUpdate(true);
  UI::Header::SetInfoPanelVisible(false);
  UI::Header::UpdateMoney();
  EXPECT_EQ(Shown(), "0");  // updates at once while it is hidden
  UI::Header::SetInfoPanelVisible(true);
  bar->UpdateImmediately(5000);
  UI::Header::UpdateMoney();
  world::Play(.3);
  EXPECT_THAT(Shown(), testing::AllOf(testing::Ne("0"), testing::Ne("5,000")));
  world::Play(1);
  EXPECT_EQ(Shown(), "0");
}

TEST_F(HeaderTest, MoneySlidesAsideWhileTheRestFades) {
  Screen::SetDeviceSize(1920, 1080);
  const Ref<SceneObject> level = bar->object->Get<UI::Header>(Scope::Ancestors)->object->FindDescendant("Power");
  const auto seen = [&] { return level->IsSwitchedOn() ? level->Get<CanvasGroup>()->Alpha() : 0; };
  UI::Header::SetInfoPanelVisible(true);
  world::Play(.5);
  const float defaultX = bar->rect.Position().x;
  for (const bool alone : {true, false}) {
    UI::Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = alone});
    float last = bar->rect.Position().x, lastSeen = alone ? 1 : 0;
    for (int i = 0; i < 30; ++i) {
      world::Frames();
      EXPECT_LT(std::abs(bar->rect.Position().x - last), 60);
      EXPECT_LT(std::abs(seen() - lastSeen), .3f);
      last = bar->rect.Position().x;
      lastSeen = seen();
    }
    EXPECT_NEAR(last, alone ? defaultX + 272 : defaultX, 1);
    EXPECT_EQ(lastSeen, alone ? 0 : 1);
  }
}

TEST_F(HeaderTest, MoneyIsPlacedWithoutAnimationWhenTheDeviceRotates) {
  const Subscription turned = ResponsiveOrientationTrigger::OnChanged.Add([](bool isPortrait) {
    UI::Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = !isPortrait});
  });  // as the events tab does
  for (const auto& [width, height] : {std::pair(1920, 1080), {1080, 1920}, {1920, 1080}}) {
    Screen::SetDeviceSize(width, height);
    world::Frames(3);
    const float place = bar->rect.Position().x;
    world::Play(.5);
    EXPECT_EQ(bar->rect.Position().x, place) << width;
  }
}

TEST_F(HeaderTest, ClaimedMoneyIsCountedWhenThePlayerSeesIt) {
  using enum UI::Header::Until;
  constexpr int success = ErrorCode::SUCCESS, failure = ErrorCode::UNKNOWN_ERROR;
  int cash = 0;
  // Claims 100 cash, and returns whether the header follows the profile afterwards.
  const auto claim = [&](UI::Header::Until until, int error, bool doCoinsFly) {
    const delegateLoaded answer = UI::Header::HoldUpdates(until, {this, [=](Row<DServerCall>, int) {
                                                                    if (doCoinsFly)
                                                                      UI::Header::CurrencyShower(eCurrencyType::Cash, 100, {});
                                                                  }});
    cash += 100;
    Storage::User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Cash().Get(), cash);
    EXPECT_FALSE(UI::Header::AllowAnimatedCurrencyUpdate());
    answer(nullptr, error);
    return UI::Header::AllowAnimatedCurrencyUpdate();
  };
  EXPECT_TRUE(claim(Answered, success, false));
  EXPECT_TRUE(claim(CoinsLanded, success, false));  // the reward was a card, so no coins fly
  EXPECT_FALSE(claim(CaseOpened, success, false));
  EXPECT_TRUE(claim(CaseOpened, failure, false));
  EXPECT_FALSE(claim(CoinsLanded, success, true));
  std::set<std::string> seen;
  for (int frame = 0; frame < 250; ++frame) {
    seen.insert(Shown());
    world::Frames();
  }
  EXPECT_GT(seen.size(), 5u) << "each coin adds to it";
  EXPECT_TRUE(UI::Header::AllowAnimatedCurrencyUpdate());
  EXPECT_EQ(Shown(), "500");
}

TEST_F(HeaderTest, TheLevelBarStartsAtItsLevelsFirstPoint) {
  bool isNew = false;
  Storage::User().GarageData().ParseCar(
      "own civic", ReadJson(R"({"name": "civic", "upgrade": 10000, "display": "Car=civic"})"), isNew);
  Storage::User().CalculateUserLevel();
  const Ref<UI::PowerBar> level = root->Get<UI::PowerBar>(Scope::Descendants);
  level->UpdatePower(Transition::Instant);
  EXPECT_EQ(level->object->FindDescendant("Points")->Get<TextLabel>()->Text(), "900/1,000")
      << "the third level goes from 1,000 points to 2,000";
  EXPECT_NEAR(
      RectOf(*level->object->FindDescendant("Fill")).Width() / RectOf(*level->object->FindDescendant("Track")).Width(), .9f, .01f);
}

TEST_F(HeaderTest, PointsOfAnUpgradeAreCountedOnce) {
  const auto own = [](int upgrade) {
    bool isNew = false;
    Storage::User().GarageData().ParseCar(
        "own civic", ReadJson(R"({"name": "civic", "display": "Car=civic", "upgrade": )" + std::to_string(upgrade) + "}"), isNew);
    Storage::User().CalculateUserLevel();
  };
  own(0);
  const Ref<UI::PowerBar> level = root->Get<UI::PowerBar>(Scope::Descendants);
  level->UpdatePower(Transition::Instant);
  const int before = level->CurrentPoints();
  const delegateLoaded answer = UI::Header::HoldUpdates(UI::Header::Until::Answered, {this, [](Row<DServerCall>, int) {}});
  own(500);
  answer(nullptr, ErrorCode::SUCCESS);
  EXPECT_EQ(level->CurrentPoints(), before) << "the car still shows what it has gained";
  for (const bool isAllShown : {false, true}) {
    if (isAllShown) level->UpdatePower(Transition::Instant);
    UI::Header::CurrencyShower(eCurrencyType::Power, 100, {});
    int maxPoints = 0;
    for (int i = 0; i < 300; ++i) {
      world::Frames();
      maxPoints = std::max(maxPoints, level->CurrentPoints());
    }
    EXPECT_EQ(maxPoints, before + 100);
    EXPECT_EQ(level->CurrentPoints(), before + 100);
  }
}

TEST_F(HeaderTest, ANewLevelIsShownOnceItsPointsHaveArrived) {
  Go(UIScreenType::Home);
  UserData& user = Storage::User();
  user.TutorialData().ForceSetAllTutorialProgressComplete();
  user.InventoryData().ParseItem(Data_Common::CurrencyRewards().Level().Get(), 2);
  user.SetBonusUpgradePoints(5000);
  user.CalculateUserLevel();
  UI::Header::CurrencyShower(eCurrencyType::Power, 100, {});
  world::Play(.5);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Home);
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
}

// The money spent on a case is deducted at once, even while the case's content is still hidden.
TEST_F(HeaderTest, APriceIsDeductedAtOnce) {
  const auto own = [](int gold) { Storage::User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Gold().Get(), gold); };
  const Ref<UI::HeaderCurrencyBar> goldBar = root->FindDescendant("Gold")->Get<UI::HeaderCurrencyBar>();
  own(100);
  UI::Header::UpdateMoneyImmediately();
  const delegateLoaded answer = UI::Header::HoldUpdates(UI::Header::Until::CaseOpened, {this, [](Row<DServerCall>, int) {}});
  own(20);
  answer(nullptr, ErrorCode::SUCCESS);
  EXPECT_EQ(goldBar->Amount(), 20);
}

// ---- navigation

struct NotingTab : HomeScreenModule {
  static inline std::string log;
  void OnScreenOpenedWhenAlreadyOpened() override { log += object->name + " again "; }
  void OnScreenSlidingStarts(bool slideIn) override { log += object->name + (slideIn ? " in " : " out "); }
};
REGISTER(NotingScreen);
REGISTER(NotingTab);

struct NavigationTest : Interface {
  NavigationTest() {
    Templates::SetText("screens/Tabs", R"({ "rect": "fill", "CanvasGroup": {}, "NotingScreen": {}, "children": {
      "A": { "rect": "fill", "CanvasGroup": {}, "NotingTab": {} }, "B": { "rect": "fill", "CanvasGroup": {}, "NotingTab": {} },
      "C": { "rect": "fill", "CanvasGroup": {}, "NotingTab": {} }, "D": { "rect": "fill", "CanvasGroup": {}, "NotingTab": {} },
      "E": { "rect": "fill", "CanvasGroup": {}, "NotingTab": {} },
      "Bar": { "rect": ["bottom", 0, 0, "100%", 144], "MainNav": { "mainNavButtons": "Upright/*", "landscapeMainNavButtons": "Wide/*", "portraitContainer": "Upright",
               "landscapeContainer": "Wide", "navBlocker": "X", "landscapeNavBlocker": "Y", "slideAnimation": { "curve": "Linear", "duration": 0.4 } },
        "children": { "Upright": { "use": "home/nav-buttons" }, "Wide": { "use": "home/nav-buttons" }, "X": {}, "Y": {} } } } })");
    screen = Templates::Make("screens/Tabs", screens->Canvas()->object);
    nav = screen->FindDescendant("Bar")->Get<MainNav>();
    for (auto& tab : screen->All<HomeScreenModule>(Scope::Descendants)) {
      tab->object->SetActive(false);
      tabs.push_back(tab);
    }
    nav->SetModules(tabs);
    NotingTab::log.clear();
  }
  std::vector<std::string> Seen() {
    std::vector<std::string> names;
    for (auto& tab : tabs)
      if (tab->IsVisible()) names.push_back(tab->object->name);
    return names;
  }
  Ref<SceneObject> screen;
  Ref<MainNav> nav;
  MainNav::Modules tabs;
};

TEST_F(NavigationTest, TabsSlideInFromTheSideOfTheirButton) {
  nav->SetIndex(MainNavModules::Race, Transition::Animated);
  EXPECT_THAT(Seen(), ElementsAre("C"));  // the first tab appears without sliding in
  nav->SetIndex(MainNavModules::Events, Transition::Animated);
  world::Play(.2);
  EXPECT_THAT(Seen(), ElementsAre("C", "D"));
  EXPECT_LT(tabs[2]->RectTransform()->AnchoredPosition().x, 0);
  EXPECT_GT(tabs[3]->RectTransform()->AnchoredPosition().x, 0);
  nav->SetIndex(MainNavModules::Store, Transition::Animated);  // ignored while a tab slides
  world::Play(.4);
  EXPECT_THAT(Seen(), ElementsAre("D"));
  EXPECT_EQ(tabs[3]->RectTransform()->AnchoredPosition().x, 0);
  nav->SetIndex(MainNavModules::Events, Transition::Animated);
  EXPECT_EQ(NotingTab::log, "C out D in D again ");
}

TEST_F(NavigationTest, APressSelectsATabUnlessTheBarIsLocked) {
  nav->SetIndex(MainNavModules::Race, Transition::Instant);
  world::Play(.5);
  const Vector2 garage = Vector2(nav->GetButtonRT(MainNavModules::Garage)->Position());
  nav->SetLocked(true);
  nav->SetIndex(9, Transition::Instant);
  nav->SetIndex(-1, Transition::Instant);
  EXPECT_EQ(nav->GetSelectedModule(), MainNavModules::Race);
  nav->SetLocked(false);
  Tap(garage);
  world::Play(1);
  EXPECT_THAT(Seen(), ElementsAre("B"));
}

// ---- the whole screen

TEST_F(WholeHome, TheBackKeyLeadsToTheRaceTabAndFromThereOutOfTheGame) {
  Open();
  UIPopupManager::CloseAllActivePopups();
  for (const MainNavModules tab : {MainNavModules::Store, MainNavModules::Events, MainNavModules::Crews}) {
    home->SelectTab(tab);
    world::Play(1);
    ASSERT_EQ(home->mainNav->GetSelectedModule(), tab);
    PressEscape();
    world::Play(1);
    EXPECT_EQ(home->mainNav->GetSelectedModule(), MainNavModules::Race) << "from " << int(tab);
    EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Message)) << "from " << int(tab);
  }
  Press("TierButton");
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Versus_Leagues)) << "what slid in can be pressed";
  PressEscape();
  world::Play(1);
  PressEscape();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Message)) << "whether to quit";
  UIPopupManager::CloseAllActivePopups();
  world::Play(1);
  home->SelectTab(MainNavModules::Garage);
  world::Play(1);
  PressEscape();
  world::Play(1);
  EXPECT_EQ(home->mainNav->GetSelectedModule(), MainNavModules::Garage) << "it closes what lies over the cars";
}

TEST_F(WholeHome, AnnouncesASaleOnce) {
  Storage::User().StoreData().SalesDisplayedAtLaunch = false;
  Storage::User().StoreData().Cash().at(0)->Sale = StoreSaleData{20, 100, 0, UnbiasedTime::Now() + 3600 * Clock::TicksPerSecond};
  for (const bool isFirst : {true, false}) {
    Open();
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::SalePopup), isFirst);
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
    Go(UIScreenType::Rewards);
  }
}

TEST_F(WholeHome, TheSmallestSufficientGoldPackIsHighlighted) {
  Open();
  UIPopupManager::CloseAllActivePopups();
  world::Play(1);
  Storage::User().InventoryData().AttemptToPurchase(eCurrencyType::Gold, Storage::User().Gold() + 400, {});
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  world::Play(1);
  popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
  int shining = 0;
  EXPECT_TRUE(world::Await([&] {
    for (auto& pack : home->object->All<UI::Store::StoreGoldScrollItem>(Scope::Descendants))
      if (pack->object->Get<Animator>()->CurrentState() == "GoldPackHighlight") shining = pack->ItemData()->Value;
    return shining > 0;
  }));
  EXPECT_EQ(shining, 500);
}

TEST_F(WholeHome, MaintenanceIsAnnouncedWithItsTimeUntilItHasPassed) {
  for (const auto& [minutes, told] : {std::pair(30, "start in"), {-10, "start soon"}}) {
    Storage::ServerSettings().TimeMaintenanceStarts = UnbiasedTime::Now() + minutes * 60 * Clock::TicksPerSecond;
    Open();
    ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Message));
    const Ref<SceneObject> message = popups->GetPopupInstance(UIPopupType::Message)->object;
    EXPECT_THAT(message->FindDescendant("Body")->Get<TextLabel>()->Text(), testing::HasSubstr(told));
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
    Go(UIScreenType::Rewards);
  }
}

TEST_F(WholeHome, TheFirstCarIsRequestedAgainAfterAnError) {
  const int letOut = std::exchange(ServerCallFiltering::MAX_QUERIES.value, 0);  // the first call fails
  Go(UIScreenType::Home);
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  world::Play(1);
  ServerCallFiltering::MAX_QUERIES = letOut;
  popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
  EXPECT_TRUE(world::Await([] { return !Storage::User().GarageData().StoredCars().empty(); }));
}

TEST_F(WholeHome, CriticalNewsComeBeforeOffers) {
  Storage::User().StoreData().Cash().at(0)->Sale = StoreSaleData{20, 100, 0, UnbiasedTime::Now() + 3600 * Clock::TicksPerSecond};
  Storage::User().NewsData().ParseNews(ReadJson(R"([{"id": 3, "alert": 1, "title": "Read this"}])").AsList());
  Open();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::CriticalNewsPopup));
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::SalePopup));
}

struct Nameless : WholeHome {
  Nameless() : WholeHome(false) {}
};
TEST_F(Nameless, ChooseANameAndSeeItEverywhere) {
  Open();
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::NameGenerator));
  ASSERT_TRUE(world::Await([&] { return popups->CurrentPopup()->object->FindDescendant("BtnNext")->IsActive(); }));
  Press("BtnNext");
  ASSERT_TRUE(world::Await([] { return !UIPopupManager::IsAnyPopupOpen(); }));
  EXPECT_NE(Storage::User().DisplayName(), "Guest");
  for (const Ref<SceneObject>& place : {home->object->FindDescendant("Who"), Ref<SceneObject>(UI::Header::Instance()->object)})
    EXPECT_EQ(place->FindDescendant("Name")->Get<TextLabel>()->Text(), Storage::User().DisplayName());
}

TEST_F(WholeHome, CriticalNewsAreShownOneAfterAnotherAndOnlyOnce) {
  const auto come = [](const char* news) { Storage::User().NewsData().ParseNews(ReadJson(news).AsList()); };
  come(R"([{"id": 3, "alert": 1, "title": "First"}])");
  Open();
  come(R"([{"id": 3, "alert": 1, "title": "First"}, {"id": 4, "alert": 1, "title": "Second"}])");
  for (const char* title : {"First", "Second"}) {
    ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::CriticalNewsPopup)) << title;
    EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::Contains(title));
    PressEscape();
    world::Play(1);
  }
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::CriticalNewsPopup));
}

TEST_F(WholeHome, TheButtonOfCriticalNewsOpensItsTarget) {
  Open();
  UIPopupManager::CloseAllActivePopups();
  world::Play(1);
  for (const bool isPressed : {false, true}) {
    const auto news = MakeShared<NewsDataItem>(Value::Map{{"title", "New"},
        {"buttonAction", int(NewsDataItem::ButtonActionType::DeepLink_Store)}, {"buttonCaption", isPressed ? "Look" : ""}});
    const auto popup = UI::Popups::CriticalNewsPopup::ShowPopup(news, {});
    world::Play(1);
    EXPECT_THAT(Texts(popup->object), testing::Contains(isPressed ? "Look" : UICopy::General_Got_it()->copy()));
    if (isPressed) popup->OnActionClick();
    else popup->OnCloseActionClick();
    world::Play(1);
    EXPECT_FALSE(popup);
    EXPECT_EQ(home->mainNav->GetSelectedModule(), isPressed ? MainNavModules::Store : MainNavModules::Race);
  }
}

TEST_F(WholeHome, APendingCaseIsOpenedFirst) {
  AwaitAnswer([](auto answer) { Storage::User().CaseData().SetCaseAsPending(eCaseType::UpdateApp, answer); });
  UIScreenManager::SwitchScreen(UIScreenType::Home);
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
}

// The game was closed while it asked the player about the case, or a race won two cases while a single slot was free.
TEST_F(WholeHome, ThePlayerIsAskedAboutACaseWithoutASlot) {
  UserCaseData& cases = Storage::User().CaseData();
  const auto win = [&] { AwaitAnswer([&](auto answer) { cases.SetCaseAsPending(Data_Common::SlotCases().Rare(), answer); }); };
  for (int i = 0; i + 1 < UserCaseData::CaseSlotsMax; ++i) {
    win();
    AwaitAnswer([&](auto answer) { cases.SetCaseInSlot(cases.GetNextPendingSlotCase(), answer); });
  }
  for (const char* when : {"after the one that has room", "at once"}) {
    win();
    if (!cases.AreAllCaseSlotsFull()) win();
    UIScreenManager::SwitchScreen(UIScreenType::Home);
    EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; })) << when;
    EXPECT_TRUE(cases.AreAllCaseSlotsFull()) << when;
    EXPECT_TRUE(PendingRewards::Current.raceCase) << when;
  }
}

TEST_F(WholeHome, EachWonCaseGetsASlot) {
  UserCaseData& cases = Storage::User().CaseData();
  for (int i = 0; i < 2; ++i) AwaitAnswer([&](auto answer) { cases.SetCaseAsPending(Data_Common::SlotCases().Rare(), answer); });
  UIScreenManager::SwitchScreen(UIScreenType::Home);
  EXPECT_TRUE(world::Await([&] { return cases.IsSlotFilled(0) && cases.IsSlotFilled(1); }));
}

TEST_F(WholeHome, UnfinishedPurchasesAndRacesAreSettledAtStart) {
  const auto store = std::make_shared<TestStore>();
  PlatformStore::SetInstance(store);
  store->Buy(Data_Common::GoldPacks().Item("GoldPack_005")->iap->SKU(), "", {});
  Storage::Set("raceSettlement",
      WriteJson(Value::Map{{"user", Storage::User().UserID()}, {"call", "raceEnd"}, {"results", Value::Map{{"raceID", "last"}}}}));
  Open();
  EXPECT_TRUE(world::Await([&] { return store->payments.empty(); })) << "the player has paid for it";
  EXPECT_TRUE(world::Await([] { return RaceSettlement::IsSettled(); }));
}

TEST_F(WholeHome, OwnersOfWithdrawnCarsAreInformed) {
  Storage::User().GarageData().ParseDeprecatedCars(
      ReadJson(R"({"cars": {"gtx": 1}, "pendingCaseID": "p9", "refundValue": 12500})"));
  Open();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::DeprecatedCarsPopup));
}

TEST_F(WholeHome, UnreadNewsAreCounted) {
  Open();
  const auto& news = Storage::User().NewsData().News();
  ASSERT_TRUE(world::Await([&] { return !news.empty(); }));
  for (const bool isRead : {false, true}) {
    for (auto& article : news)
      if (isRead) article->MarkAsRead();
    for (const Ref<SceneObject> place : {home->object, UI::Header::Instance()->object})
      EXPECT_NE(place->FindDescendant("NewsButton/Badge")->IsSwitchedOn(), isRead) << place->name;
  }
}

TEST_F(WholeHome, AnArticleIsMarkedUntilItIsRead) {
  Open();
  UIPopupManager::CloseAllActivePopups();
  world::Play(1);
  Press("NewsButton");
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::News); }));
  world::Play(1);
  const auto unread = [&] {
    std::string marks;
    for (auto& article : popups->CurrentPopup()->object->All<UI::Popups::NewsListItem>(Scope::Descendants))
      marks += article->object->FindDescendant("Unread")->IsActive() ? "new " : "read ";
    return marks;
  };
  const std::string before = unread();
  EXPECT_THAT(before, testing::StartsWith("new new "));
  Press("Item(Clone)");
  PressEscape();
  world::Play(1);
  EXPECT_EQ(unread(), "read " + before.substr(4));
  PressEscape();
  world::Play(1);
  EXPECT_EQ(UI::Header::Instance()->object->FindDescendant("NewsButton/Badge/Count")->Get<TextLabel>()->Text(),
      std::to_string(Storage::User().NewsData().News().size() - 1));
}

TEST_F(WholeHome, AMissionOpensItsGameMode) {
  Open();
  const auto button = home->object->Get<UI::Home::RaceListMissionsButton>(Scope::Descendants);
  button->OpenBoard();
  world::Play(1);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Missions)) << "there are none before some races in versus";
  Storage::User()
      .ProgressData()
      .GetVersusInfo(Data_Gameplay::Versus().Versus_4p())
      ->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", UserTutorialData::VersusPointsToUnlockMissions}});
  const auto choose = [&](const char* mission) {
    button->OpenBoard();
    ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Missions); }));
    world::Play(1);
    const auto item = popups->CurrentPopup()->object->Get<UI::Popups::MissionItem>(Scope::Descendants);
    ASSERT_TRUE(item);
    item->SetData(MakeShared<MissionData>(1, DMission::GetMission(mission), 1, 0.f));
    item->OnPressed();
  };
  choose("VersusMission_01");
  EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Garage_CarsGrid); })) << "for the next race";
  UIPopupManager::CloseAllActivePopups();
  world::Play(1);
  button->OpenBoard();
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Missions); }));
  world::Play(1);
  PressEscape();
  world::Play(1);
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "nothing was chosen this time";
  choose("UpgradeMission_01");
  world::Play(1);
  EXPECT_EQ(home->mainNav->GetSelectedModule(), MainNavModules::Garage);
  UIPopupManager::CloseAllActivePopups();
  choose("ChallengeMission_29");
  EXPECT_TRUE(world::Await([&] {
    const auto cards = home->object->All<LiveEventScrollItem>(Scope::Descendants);
    const auto chosen = std::ranges::find_if(cards, &LiveEventScrollItem::IsSelected);
    return chosen != cards.end() && (*chosen)->LiveEventData()->ID() == "Daily_Distance";
  }));
}

TEST_F(WholeHome, ARaceLeadsBackToTheTabWhereItWasChosen) {
  Open();
  const Row<DGameMode> daily = Data_Gameplay::Challenges().Daily_Distance(), versus = Data_Gameplay::Versus().Versus_4p();
  // a new offer leads to the store
  for (const auto& [mode, tab] :
      {std::pair(daily, MainNavModules::Events), {versus, MainNavModules::Store}, {versus, MainNavModules::Race}}) {
    UIPopupManager::CloseAllActivePopups();
    home->SelectTab(MainNavModules::Race);
    world::Play(1);
    home->mainNav->SetLocked(true);  // as tutorials do
    Data_Audio::music().MusicMain()->Stop();
    Go(UIScreenType::GameEnd);
    UserProgressData& progress = Storage::User().ProgressData();
    progress.currentGameMode = mode;
    progress.currentMission = MakeShared<MissionData>(1, DMission::GetMission("VersusMission_01"), 1, 0.f);
    UI::GameEndScreen::GoToNextScreen();
    ASSERT_TRUE(AwaitHome());
    EXPECT_FALSE(progress.currentMission) << "the next race isn't for it";
    world::Play(1);
    home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
    EXPECT_EQ(home->mainNav->GetSelectedModule(), tab) << mode->id;
    EXPECT_FALSE(home->mainNav->IsLocked());
    EXPECT_TRUE(Data_Audio::music().MusicMain()->IsPlaying());
  }
}

TEST_F(WholeHome, ThePlusButtonOfACurrencyOpensItsStoreSection) {
  Open();
  for (const auto& [currency, from] : {std::pair(std::string("Cash"), UIScreenType::Home), {"Gold", UIScreenType::Home},
           {"Cash", UIScreenType::GameEnd}, {"Gold", UIScreenType::GameEnd}}) {
    UIPopupManager::CloseAllActivePopups();
    home->SelectTab(MainNavModules::Race);
    world::Play(1);
    if (from != UIScreenType::Home) Go(from);
    UI::Header::Instance()->object->FindDescendant(currency + "/PlusButton")->Get<KovraButton>()->onClick();
    ASSERT_TRUE(AwaitHome());
    world::Play(3);
    home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
    const Ref<SceneObject> store = home->StoreModule()->object;
    EXPECT_EQ(home->mainNav->GetSelectedModule(), MainNavModules::Store);
    const RectTransform& title = RectOf(*store->FindDescendant(currency + "DividerHolder"));
    EXPECT_TRUE(store->Get<ScrollView>(Scope::Descendants)->Viewport().Covers(title.ToScreen()(title.Rect().Center()))) << currency;
  }
}

TEST_F(WholeHome, TheCaseButtonInTheHeaderLeadsToTheCases) {
  Open();
  for (const UIScreenType from : {UIScreenType::Home, UIScreenType::GameEnd, UIScreenType::Rewards}) {
    UIPopupManager::CloseAllActivePopups();
    home->SelectTab(MainNavModules::Crews);
    world::Play(1);
    if (from != UIScreenType::Home) Go(from);
    UI::Header::Instance()->object->FindDescendant("RewardsButton")->Get<KovraButton>()->onClick();
    ASSERT_TRUE(AwaitHome());
    world::Play(1);
    home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
    EXPECT_EQ(home->mainNav->GetSelectedModule(), MainNavModules::Race) << int(from);
  }
}

TEST_F(WholeHome, AnEmptySlotExplainsHowToFillIt) {
  Open();
  UIPopupManager::CloseAllActivePopups();
  world::Play(1);
  Press("Slot3");
  bool isTold = false;
  ForEachVisible([&](Graphic& part, const Box&) {
    const auto* label = dynamic_cast<TextLabel*>(&part);
    isTold |= label && label->Text() == UICopy::Tooltip_Case_Slot_empty()->copy();
  });
  EXPECT_TRUE(isTold);
}

TEST_F(WholeHome, TheListScrollsToANewLeague) {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  versus->GetInfo()->ParseServerData(Value::Map{{"league", versus->leagues[0]->id}, {"score", 750}});
  versus->GetInfo()->UpdateRaceEndVersusData(Value::Map{{"league", versus->leagues[1]->id}, {"score", 850}, {"change", 100}});
  Open();
  UIPopupManager::CloseAllActivePopups();
  const auto card = [&] {
    return home->object->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants)->GetCurrentVersusLeagueItem();
  };
  EXPECT_EQ(card()->object->FindDescendant("LeagueIndex")->Get<TextLabel>()->Text(), "League 01");
  world::Play(9);
  EXPECT_EQ(card()->object->FindDescendant("LeagueIndex")->Get<TextLabel>()->Text(), "League 02");
}

TEST_F(WholeHome, NewsLinksOpenTheirTab) {
  Open();
  using enum NewsDataItem::ButtonActionType;
  for (const auto& [action, tab] : {std::pair(DeepLink_Store, MainNavModules::Store), {DeepLink_Garage, MainNavModules::Garage},
           {DeepLink_Events, MainNavModules::Events}, {DeepLink_Crew, MainNavModules::Crews},
           {DeepLink_Home, MainNavModules::Race}}) {
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
    const auto news =
        MakeShared<NewsDataItem>(Value::Map{{"buttonAction", int(action)}, {"buttonCaption", "There"}, {"viewed", 1}});
    UI::Popups::NewsPopup::ShowNewsPopup({}, {news})->ShowNewsStory(news);
    world::Play(1);
    Press("LinkButton");
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
    EXPECT_EQ(home->mainNav->GetSelectedModule(), tab);
  }
}

TEST_F(WholeHome, FullCaseSlotsAreMentionedBeforeARace) {
  UserCaseData& cases = Storage::User().CaseData();
  for (int i = 0; i < UserCaseData::CaseSlotsMax; ++i) {
    AwaitAnswer([&](auto answer) { cases.SetCaseAsPending(Data_Common::SlotCases().Rare(), answer); });
    AwaitAnswer([&](auto answer) { cases.SetCaseInSlot(cases.GetNextPendingSlotCase(), answer); });
  }
  Open();
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  for (const std::string answer : {"CancelButton", "ConfirmButton", "OtherButton"}) {
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
    const auto before = UI::Popups::VersusPopup::ShowVersusPopup(versus, versus->GetInfo(), {});
    world::Play(1);
    before->object->FindDescendant("RaceButton")->Get<KovraButton>()->onClick();
    world::Play(1);
    ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::CaseSlotsFull));
    popups->CurrentPopup()->object->FindDescendant(answer)->Get<KovraButton>()->onClick();
    world::Play(1);
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Garage_CarsGrid), answer == "OtherButton") << "who doesn't mind";
    EXPECT_EQ(bool(before), answer != "ConfirmButton") << "to the cases: " << answer;
  }
}

TEST_F(WholeHome, MissingCashOrCardsLeadToTheirSources) {
  AwaitAnswer([](auto answer) { Storage::User().GarageData().AddCar(Data_Cars::car().civic(), answer); });
  Open();
  const auto leadsTo = [&](UIPopupType type, const char* button) {
    EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(type); }));
    world::Play(1);
    popups->GetPopupInstance(type)->object->FindDescendant(button)->Get<KovraButton>()->onClick();
    world::Play(1);
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
    return home->mainNav->GetSelectedModule();
  };
  for (const auto& [button, tab] : {std::pair("EventsButton", MainNavModules::Events), {"RaceButton", MainNavModules::Race}}) {
    UIPopupManager::CloseAllActivePopups();
    Storage::User().InventoryData().AttemptToPurchase(eCurrencyType::Cash, Storage::User().Cash() + 100, {});
    EXPECT_EQ(leadsTo(UIPopupType::GoldToCash, button), tab);
  }
  const auto car = Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Include);
  GaragePurchasePopup::ShowGaragePurchasePopup(car, {}, {}, {});
  EXPECT_EQ(leadsTo(UIPopupType::Garage_Purchase, "ShopButton"), MainNavModules::Store);
}
