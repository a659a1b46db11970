// What the home screen shows and does when it opens.
#include "core/UnbiasedTime.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/profile/UserNewsData.h"
#include "game/race/modes/RaceSettlement.h"
#include "tests/ui/cases/CaseOwner.h"
#include "tests/ui/home/WholeHome.h"
#include "tests/ui/store/TestStore.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/home/Header.h"

using namespace engine;
using namespace world;

namespace {

// The home screen before it opens: tests prepare what it will announce or do.
struct HomeOpening : WholeHome {
  // Puts the first cash pack on sale for an hour, long enough to outlast a test. The end is a time
  // in ticks, so the 3600 seconds are multiplied by TicksPerSecond before they are added to the
  // present time. Call this before Open(), which is when sales are announced.
  static void PutCashPackOnSale() {
    const int64_t end = UnbiasedTime::Now() + 3600 * Clock::TicksPerSecond;
    constexpr int discount = 20;  // %
    Storage::User().StoreData().Cash().at(0)->Sale = StoreSaleData{.Percentage = discount, .OriginalCost = 100, .EndTime = end};
  }
  // Lets a test describe news as a JSON list. The tests below expect an item with "alert": 1 to
  // appear as critical news.
  static void SetNews(const char* json) { Storage::User().NewsData().ParseNews(ReadJson(json).AsList()); }
  // Makes it possible to open the home screen a second time. The popups are closed first, so that
  // one from the first opening isn't mistaken for one from the second.
  void LeaveHome() {
    CloseAllPopups();
    Go(UIScreenType::Rewards);  // any other screen would do
  }
};

}  // namespace

// ---- announcements

TEST_F(HomeOpening, AnnouncesASaleOnce) {
  // Begins as if no sale had been displayed since the launch. The flag isn't reset before the
  // second Open(), so that opening must stay silent although the sale still runs.
  Storage::User().StoreData().SalesDisplayedAtLaunch = false;
  PutCashPackOnSale();
  Open();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::SalePopup));
  LeaveHome();
  Open();
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::SalePopup));
}

TEST_F(HomeOpening, AnnouncesMaintenanceEvenIfItIsOverdue) {
  constexpr int overdue = -10;  // minutes
  // With 30, maintenance starts half an hour from now; with -10, it should have started 600
  // seconds ago. In the second case the message has to say "start soon" instead of counting
  // negative minutes.
  for (const auto& [minutesUntilStart, text] : {std::pair(30, "start in"), {overdue, "start soon"}}) {
    Storage::ServerSettings().TimeMaintenanceStarts = UnbiasedTime::Now() + minutesUntilStart * 60 * Clock::TicksPerSecond;
    Open();
    ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Message));
    EXPECT_THAT(TextOf(popups->GetPopupInstance(UIPopupType::Message)->object, "Body"), testing::HasSubstr(text));
    // Ends each round away from the home screen and without popups, so that the message of the
    // next round is a new one.
    LeaveHome();
  }
}

TEST_F(HomeOpening, ShowsCriticalNewsBeforeSales) {
  // Both a sale and critical news are waiting. Without the sale, the missing sale popup wouldn't
  // tell anything about which comes first.
  PutCashPackOnSale();
  SetNews(R"([{"id": 3, "alert": 1, "title": "Read this"}])");
  Open();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::CriticalNewsPopup));
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::SalePopup));
}

TEST_F(HomeOpening, ShowsCriticalNewsOneAfterAnotherAndOnlyOnce) {
  SetNews(R"([{"id": 3, "alert": 1, "title": "First"}])");
  // Opening with a single item puts its popup on the screen before the second update arrives.
  Open();
  // The next update also contains the news item that is already open.
  SetNews(R"([{"id": 3, "alert": 1, "title": "First"}, {"id": 4, "alert": 1, "title": "Second"}])");
  // The back key closes one news item and makes room for the next. If the second update had queued
  // item 3 again, "First" would turn up in the second round, or a popup would remain after the
  // loop.
  for (const char* title : {"First", "Second"}) {
    ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::CriticalNewsPopup)) << title;
    EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::Contains(title));
    PressEscape();
    Play(1);
  }
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::CriticalNewsPopup));
}

TEST_F(HomeOpening, InformsOwnersOfWithdrawnCars) {
  // Has to come before Open(), since the announcement is made when the home screen opens.
  Storage::User().GarageData().ParseDeprecatedCars(
      ReadJson(R"({"cars": {"gtx": 1}, "pendingCaseID": "p9", "refundValue": 12500})"));
  Open();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::DeprecatedCarsPopup));
}

// ---- new players

namespace {

struct NamelessPlayer : WholeHome {
  // Starts with a player who has no name yet, whereas the other fixtures here use the default
  // player of WholeHome.
  NamelessPlayer() : WholeHome(Player::Nameless) {}
};

}  // namespace

TEST_F(NamelessPlayer, ChoosesANameThatIsShownEverywhere) {
  Open();
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::NameGenerator));
  // The button may become active some time after the popup has opened, so a press right away could
  // be lost.
  ASSERT_TRUE(Await([&] { return popups->CurrentPopup()->object->FindDescendant("BtnNext")->IsActive(); }));
  Press("BtnNext");
  // The name is read after the popups have closed, when the choice is complete.
  ASSERT_TRUE(Await([] { return !UIPopupManager::IsAnyPopupOpen(); }));
  const std::string name = Storage::User().DisplayName();
  // That both labels agree with DisplayName() doesn't prove that a name was chosen, so the name
  // must also differ from "Guest".
  EXPECT_NE(name, "Guest");
  EXPECT_EQ(TextOf(home->object, "Who/Name"), name);
  EXPECT_EQ(TextOf(UI::Header::Instance()->object, "Name"), name);
}

TEST_F(HomeOpening, RequestsTheFirstCarAgainAfterAnError) {
  // Blocked before the home screen appears, so that the first request for the car fails and the
  // error message opens.
  BlockServerCalls();
  Go(UIScreenType::Home);
  ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  Play(1);
  // Calls have to be allowed before the message is confirmed, because confirming it triggers the
  // new request, which would otherwise run into the same block.
  AllowServerCalls();
  popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
  EXPECT_TRUE(Await([] { return !Storage::User().GarageData().StoredCars().empty(); }));
}

// ---- what was unfinished when the game was closed

TEST_F(HomeOpening, ClaimsGoodsThatWerePaidForEarlier) {
  // The store is replaced and the purchase made before the home screen opens, so the payment is
  // already waiting then. Once the goods are handed over, the list of payments is empty.
  const auto store = std::make_shared<TestStore>();
  PlatformStore::SetInstance(store);
  store->Buy(Data_Common::GoldPacks().Item("GoldPack_005")->iap->SKU(), /*buyer=*/"", {});
  Open();
  EXPECT_TRUE(Await([&] { return store->payments.empty(); })) << "the player has paid, but didn't get the gold";
}

TEST_F(HomeOpening, SendsTheResultOfAnEarlierRace) {
  // Imitates what an earlier run left behind: the current user's ID, the name of the call that
  // didn't get through and its content. It must be in the storage before the home screen opens.
  const Value::Map unsentResult{
      {"user", Storage::User().UserID()}, {"call", "raceEnd"}, {"results", Value::Map{{"raceID", "last"}}}};
  Storage::Set("raceSettlement", WriteJson(unsentResult));  // as RaceSettlement stores it
  Open();
  EXPECT_TRUE(Await([] { return RaceSettlement::IsSettled(); }));
}

// ---- cases

namespace {

struct HomeWithCases : HomeOpening {
  // Wins a case of the kind that goes into a slot, unlike the UpdateApp case, which leads straight
  // to the rewards screen. The case waits until the home screen or CaseOwner puts it into a slot.
  static void WinCase() { CaseOwner::Win(Data_Common::SlotCases().Rare()); }
  // Opens the home screen, and waits until it leads to the rewards screen. Returns false if that doesn't happen.
  static bool LeadsToRewards() {
    UIScreenManager::SwitchScreen(UIScreenType::Home);
    // The second change of screen is made by the home screen itself, so the wait looks for its
    // destination.
    return Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; });
  }
  // A reference, so that tests see the slots as the home screen has left them.
  const UserCaseData& cases = Storage::User().CaseData();
};

}  // namespace

TEST_F(HomeWithCases, OpensAPendingCaseFirst) {
  CaseOwner::Win(eCaseType::UpdateApp);
  EXPECT_TRUE(LeadsToRewards());
  EXPECT_EQ(UIScreenManager::LastScreen(), UIScreenType::Home);  // to which the player then returns
}

TEST_F(HomeWithCases, PutsEachWonCaseIntoASlot) {
  // Both cases are won before the home screen opens and are not put into slots here, so filling
  // slots 0 and 1 is left to the home screen.
  for (int i = 0; i < 2; ++i) WinCase();
  UIScreenManager::SwitchScreen(UIScreenType::Home);
  EXPECT_TRUE(Await([&] { return cases.IsSlotFilled(0) && cases.IsSlotFilled(1); }));
}

TEST_F(HomeWithCases, FillsTheLastSlotAndAsksThePlayerAboutAFurtherCase) {
  // Leaves one slot free. If there were 4 slots, 3 would be filled here, the first of the two
  // cases won later would take the fourth, and the other would be left for the player to decide
  // about.
  constexpr int filledSlots = UserCaseData::CaseSlotsMax - 1;
  for (int i = 0; i < filledSlots; ++i) {
    WinCase();
    // Done after each win, so that none of these cases is still waiting when the home screen
    // opens.
    CaseOwner::PutNextCaseInSlot();
  }
  for (int i = 0; i < 2; ++i) WinCase();
  EXPECT_TRUE(LeadsToRewards());
  EXPECT_TRUE(cases.AreAllCaseSlotsFull());
  EXPECT_TRUE(PendingRewards::Current.raceCase);
}

TEST_F(HomeWithCases, AsksThePlayerAboutACaseIfNoSlotIsFree) {
  // Here even the first waiting case finds no slot, so a single one is enough to lead to the
  // player's decision.
  CaseOwner::FillSlots();
  WinCase();
  EXPECT_TRUE(LeadsToRewards());
  EXPECT_TRUE(PendingRewards::Current.raceCase);
}
