// What the home screen shows and does when it opens, its cases, news and list of races.
#include "core/UnbiasedTime.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Tooltip.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/RaceSettlement.h"
#include "tests/ServerAnswers.h"
#include "tests/VisibleGraphics.h"
#include "tests/ui/home/WholeHome.h"
#include "tests/ui/store/TestStore.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/home/Header.h"
#include "ui/home/NewsWidgets.h"
#include "ui/versus/RaceListVersusPanel.h"

using namespace engine;
using namespace world;

namespace {

// The home screen before it opens: tests prepare what it will announce or do.
struct HomeOpening : WholeHome {
  static void PutCashPackOnSale() {
    const int64_t end = UnbiasedTime::Now() + 3600 * Clock::TicksPerSecond;
    constexpr int discount = 20;  // %
    Storage::User().StoreData().Cash().at(0)->Sale = StoreSaleData{.Percentage = discount, .OriginalCost = 100, .EndTime = end};
  }
  static void SetNews(const char* json) { Storage::User().NewsData().ParseNews(ReadJson(json).AsList()); }
  static void WinCase() {
    AwaitSuccess(
        [](auto answer) { Storage::User().CaseData().SetCaseAsPending(Data_Common::SlotCases().Rare(), std::move(answer)); });
  }
  static bool AwaitRewardsScreen() {
    return Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; });
  }
  void LeaveHome() { Go(UIScreenType::Rewards); }  // any other screen would do
};

struct NamelessPlayer : WholeHome {
  NamelessPlayer() : WholeHome(Player::Nameless) {}
};

}  // namespace

// ---- announcements

TEST_F(HomeOpening, AnnouncesASaleOnce) {
  Storage::User().StoreData().SalesDisplayedAtLaunch = false;
  PutCashPackOnSale();
  for (const bool isFirstVisit : {true, false}) {
    Open();
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::SalePopup), isFirstVisit);
    CloseAllPopups();
    LeaveHome();
  }
}

TEST_F(HomeOpening, AnnouncesMaintenanceEvenIfItIsOverdue) {
  constexpr int overdue = -10;  // minutes
  for (const auto& [minutesUntilStart, text] : {std::pair(30, "start in"), {overdue, "start soon"}}) {
    Storage::ServerSettings().TimeMaintenanceStarts = UnbiasedTime::Now() + minutesUntilStart * 60 * Clock::TicksPerSecond;
    Open();
    ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Message));
    const Ref<SceneObject> message = popups->GetPopupInstance(UIPopupType::Message)->object;
    EXPECT_THAT(TextOf(message, "Body"), testing::HasSubstr(text));
    CloseAllPopups();
    LeaveHome();
  }
}

TEST_F(HomeOpening, ShowsCriticalNewsBeforeSales) {
  PutCashPackOnSale();
  SetNews(R"([{"id": 3, "alert": 1, "title": "Read this"}])");
  Open();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::CriticalNewsPopup));
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::SalePopup));
}

TEST_F(HomeOpening, ShowsCriticalNewsOneAfterAnotherAndOnlyOnce) {
  SetNews(R"([{"id": 3, "alert": 1, "title": "First"}])");
  Open();
  // The next update also contains the news item that is already open.
  SetNews(R"([{"id": 3, "alert": 1, "title": "First"}, {"id": 4, "alert": 1, "title": "Second"}])");
  for (const char* title : {"First", "Second"}) {
    ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::CriticalNewsPopup)) << title;
    EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::Contains(title));
    PressEscape();
    Play(1);
  }
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::CriticalNewsPopup));
}

TEST_F(HomeOpening, InformsOwnersOfWithdrawnCars) {
  Storage::User().GarageData().ParseDeprecatedCars(
      ReadJson(R"({"cars": {"gtx": 1}, "pendingCaseID": "p9", "refundValue": 12500})"));
  Open();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::DeprecatedCarsPopup));
}

TEST_F(NamelessPlayer, ChoosesANameThatIsShownEverywhere) {
  Open();
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::NameGenerator));
  ASSERT_TRUE(Await([&] { return popups->CurrentPopup()->object->FindDescendant("BtnNext")->IsActive(); }));
  Press("BtnNext");
  ASSERT_TRUE(Await([] { return !UIPopupManager::IsAnyPopupOpen(); }));
  const std::string name = Storage::User().DisplayName();
  EXPECT_NE(name, "Guest");
  EXPECT_EQ(home->object->FindDescendant("Who/Name")->Get<TextLabel>()->Text(), name);
  EXPECT_EQ(UI::Header::Instance()->object->FindDescendant("Name")->Get<TextLabel>()->Text(), name);
}

// ---- unfinished business

TEST_F(HomeOpening, RequestsTheFirstCarAgainAfterAnError) {
  BlockServerCalls(true);
  Go(UIScreenType::Home);
  ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  Play(1);
  BlockServerCalls(false);
  popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
  EXPECT_TRUE(Await([] { return !Storage::User().GarageData().StoredCars().empty(); }));
}

TEST_F(HomeOpening, SettlesUnfinishedPurchasesAndRaces) {
  const auto store = std::make_shared<TestStore>();
  PlatformStore::SetInstance(store);
  // The game was closed before the answers about a purchase and a race had arrived.
  store->Buy(Data_Common::GoldPacks().Item("GoldPack_005")->iap->SKU(), /*buyer=*/"", {});
  const Value::Map recordOfRaceSettlement{
      {"user", Storage::User().UserID()}, {"call", "raceEnd"}, {"results", Value::Map{{"raceID", "last"}}}};
  Storage::Set("raceSettlement", WriteJson(recordOfRaceSettlement));
  Open();
  EXPECT_TRUE(Await([&] { return store->payments.empty(); })) << "the player has paid, but didn't get the gold";
  EXPECT_TRUE(Await([] { return RaceSettlement::IsSettled(); }));
}

// ---- cases

TEST_F(HomeOpening, OpensAPendingCaseFirst) {
  AwaitSuccess([](auto answer) { Storage::User().CaseData().SetCaseAsPending(eCaseType::UpdateApp, answer); });
  UIScreenManager::SwitchScreen(UIScreenType::Home);
  EXPECT_TRUE(AwaitRewardsScreen());
}

TEST_F(HomeOpening, PutsEachWonCaseIntoASlot) {
  for (int i = 0; i < 2; ++i) WinCase();
  UIScreenManager::SwitchScreen(UIScreenType::Home);
  const UserCaseData& cases = Storage::User().CaseData();
  EXPECT_TRUE(Await([&] { return cases.IsSlotFilled(0) && cases.IsSlotFilled(1); }));
}

TEST_F(HomeOpening, AsksThePlayerAboutACaseWithoutASlot) {
  UserCaseData& cases = Storage::User().CaseData();
  constexpr int filledSlots = UserCaseData::CaseSlotsMax - 1;
  for (int i = 0; i < filledSlots; ++i) {
    WinCase();
    AwaitSuccess([&](auto answer) { cases.SetCaseInSlot(cases.GetNextPendingSlotCase(), answer); });
  }
  // 1: a race has won two cases for the last slot. 0: no slot is free, and the game was closed while it asked about the case.
  for (const int freeSlots : {1, 0}) {
    SCOPED_TRACE("free slots: " + std::to_string(freeSlots));
    for (int i = 0; i < freeSlots + 1; ++i) WinCase();
    UIScreenManager::SwitchScreen(UIScreenType::Home);
    EXPECT_TRUE(AwaitRewardsScreen());
    EXPECT_TRUE(cases.AreAllCaseSlotsFull());
    EXPECT_TRUE(PendingRewards::Current.raceCase);
  }
}

TEST_F(WholeHome, AnEmptySlotExplainsHowToFillIt) {
  OpenWithoutPopups();
  Press("Slot3");
  bool isExplanationVisible = false;
  ForEachVisible([&](Graphic& graphic, const Box&) {
    const auto* label = dynamic_cast<TextLabel*>(&graphic);
    isExplanationVisible |= label && label->Text() == UICopy::Tooltip_Case_Slot_empty()->copy();
  });
  EXPECT_TRUE(isExplanationVisible);
}

// ---- news

TEST_F(WholeHome, UnreadNewsAreCounted) {
  Open();
  const auto& news = Storage::User().NewsData().News();
  ASSERT_TRUE(Await([&] { return !news.empty(); }));
  const std::vector<Ref<SceneObject>> places{home->object, UI::Header::Instance()->object};
  for (auto& place : places) EXPECT_TRUE(place->FindDescendant("NewsButton/Badge")->IsSwitchedOn()) << place->name;
  for (auto& article : news) article->MarkAsRead();
  for (auto& place : places) EXPECT_FALSE(place->FindDescendant("NewsButton/Badge")->IsSwitchedOn()) << place->name;
}

TEST_F(WholeHome, AnArticleIsMarkedUntilItIsRead) {
  OpenWithoutPopups();
  Press("NewsButton");
  ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::News); }));
  Play(1);
  const auto areUnread = [&] {  // for each article in the list
    std::vector<bool> marks;
    for (auto& article : popups->CurrentPopup()->object->All<UI::Popups::NewsListItem>(Scope::Descendants))
      marks.push_back(article->object->FindDescendant("Unread")->IsActive());
    return marks;
  };
  std::vector<bool> expectedMarks = areUnread();
  ASSERT_GE(expectedMarks.size(), 2u);
  EXPECT_TRUE(expectedMarks[0]);
  EXPECT_TRUE(expectedMarks[1]);
  Press("Item(Clone)");  // the first article of the list
  PressEscape();
  Play(1);
  expectedMarks[0] = false;
  EXPECT_EQ(areUnread(), expectedMarks);
  PressEscape();
  Play(1);
  const size_t unreadCount = Storage::User().NewsData().News().size() - 1;
  EXPECT_EQ(UI::Header::Instance()->object->FindDescendant("NewsButton/Badge/Count")->Get<TextLabel>()->Text(),
      std::to_string(unreadCount));
}

// ---- the list of races

TEST_F(WholeHome, TheListScrollsToANewLeague) {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  // A win has led from the first league to the second.
  versus->GetInfo()->ParseServerData(Value::Map{{"league", versus->leagues[0]->id}, {"score", 750}});
  versus->GetInfo()->UpdateRaceEndVersusData(Value::Map{{"league", versus->leagues[1]->id}, {"score", 850}, {"change", 100}});
  Open();
  UIPopupManager::CloseAllActivePopups();
  const auto shownLeague = [&] {
    const auto card = home->object->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants)->GetCurrentVersusLeagueItem();
    return card->object->FindDescendant("LeagueIndex")->Get<TextLabel>()->Text();
  };
  EXPECT_EQ(shownLeague(), "League 01");
  Play(9);  // the player sees the new points and the prize first
  EXPECT_EQ(shownLeague(), "League 02");
}
