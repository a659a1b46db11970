// Popups whose buttons lead to a tab of the home screen: news, missing money, full case slots.
#include "engine/animation/Animator.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserInventoryData.h"
#include "tests/ui/cases/CaseOwner.h"
#include "tests/ui/home/WholeHome.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/garage/GaragePurchasePopup.h"
#include "ui/home/CriticalNewsPopup.h"
#include "ui/home/NewsPopup.h"
#include "ui/store/StoreProductItems.h"
#include "ui/unreleased/VersusPopup.h"

using namespace engine;
using namespace world;

namespace {

// For popups that open as a consequence of something the test does, such as an attempt to buy
// without enough money. The test causes the popup, PressInPopup waits for it and presses a button,
// and the test then checks which tab is selected. The home screen has to be open before, because
// the buttons lead to its tabs.
struct LinksToTabs : WholeHome {
  // Waits for the popup, and presses one of its buttons.
  void PressInPopup(UIPopupType popup, const char* button) {
    // The popup can open later than the call that causes it, so it is awaited before its instance
    // is used. A failed ASSERT leaves this method, but the calling test goes on.
    ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(popup); }));
    // Lets the popup finish opening before the press; the second Play does the same for what the
    // press sets off.
    Play(1);
    PressIn(*popups->GetPopupInstance(popup)->object, button);
    Play(1);
  }
};

}  // namespace

// ---- news

namespace {

// News with a button that leads to the store.
struct LinkInCriticalNews : WholeHome {
  // Without other popups, the news that a test shows is the one it examines, and the race tab is
  // selected at the start.
  LinkInCriticalNews() { OpenWithoutPopups(); }
  // The returned reference becomes empty when the popup is gone, which is how the tests notice
  // that it has closed.
  static Ref<UI::Popups::CriticalNewsPopup> Show(const char* buttonCaption) {
    const auto news = MakeShared<NewsDataItem>(Value::Map{
        {"title", "New"}, {"buttonAction", int(NewsDataItem::ButtonActionType::DeepLink_Store)}, {"buttonCaption", buttonCaption}});
    const auto popup = UI::Popups::CriticalNewsPopup::ShowPopup(news, {});
    Play(1);
    return popup;
  }
};

}  // namespace

TEST_F(LinkInCriticalNews, IsOpenedByItsButton) {
  const auto popup = Show("Look");
  EXPECT_THAT(Texts(popup->object), testing::Contains("Look"));
  popup->OnActionClick();
  Play(1);
  EXPECT_FALSE(popup);
  EXPECT_EQ(SelectedTab(), MainNavModules::Store);
}

TEST_F(LinkInCriticalNews, IsNotOpenedWhenThePlayerClosesTheNews) {
  const auto popup = Show("");
  // The button has the general caption here, but the item still contains its link to the store.
  // Staying on the race tab thus shows that closing the news doesn't follow the link.
  EXPECT_THAT(Texts(popup->object), testing::Contains(UICopy::General_Got_it()->copy()));
  popup->OnCloseActionClick();
  Play(1);
  EXPECT_FALSE(popup);
  EXPECT_EQ(SelectedTab(), MainNavModules::Race);
}

TEST_F(LinksToTabs, AnArticleCanLeadToEachTab) {
  OpenWithoutPopups();
  using enum NewsDataItem::ButtonActionType;
  // The order makes each link change the tab: the test starts at the race tab, goes through the
  // four others, and returns to it last. With the race tab first, a link without effect would go
  // unnoticed.
  const std::pair<NewsDataItem::ButtonActionType, MainNavModules> links[] = {
      {DeepLink_Store, MainNavModules::Store},
      {DeepLink_Garage, MainNavModules::Garage},
      {DeepLink_Events, MainNavModules::Events},
      {DeepLink_Crew, MainNavModules::Crews},
      {DeepLink_Home, MainNavModules::Race},
  };
  for (const auto& [action, tab] : links) {
    // Marked as viewed, so that opening the article needs no server.
    const auto news =
        MakeShared<NewsDataItem>(Value::Map{{"buttonAction", int(action)}, {"buttonCaption", "There"}, {"viewed", 1}});
    // Opens the list and goes on to the article at once, since the link button belongs to the
    // article.
    UI::Popups::NewsPopup::ShowNewsPopup({}, {news})->ShowNewsStory(news);
    Play(1);
    Press("LinkButton");
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
    EXPECT_EQ(SelectedTab(), tab);
    // Cleans up even if the expectation above has failed, so that one bad link doesn't spoil the
    // following rounds.
    CloseAllPopups();
  }
}

// ---- missing money and cards

TEST_F(LinksToTabs, MissingGoldLeadsToTheSmallestSufficientPack) {
  OpenWithoutPopups();
  constexpr int missingGold = 400;
  // The price is the player's gold plus 400, so exactly 400 is missing however much the player
  // owns. A pack of 80 wouldn't cover that, while 500 is the first that does.
  Storage::User().InventoryData().AttemptToPurchase(eCurrencyType::Gold, Storage::User().Gold() + missingGold, {});
  ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  Play(1);
  popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();

  const auto highlightedPack = [&]() -> int {  // amount of gold in the highlighted pack; 0 if no pack is highlighted
    for (auto& pack : home->object->All<UI::Store::StoreGoldScrollItem>(Scope::Descendants))
      if (pack->object->Get<Animator>()->CurrentState() == "GoldPackHighlight") return pack->ItemData()->Value;
    return 0;
  };
  // The highlight appears after the store has opened. Waiting for any highlighted pack first, and
  // comparing the amount afterwards, makes a wrong choice show up as a wrong number and not as a
  // timeout.
  EXPECT_TRUE(Await([&] { return highlightedPack() > 0; }));
  EXPECT_EQ(highlightedPack(), 500);  // the next smaller pack has 80
}

TEST_F(LinksToTabs, MissingCashLeadsToEventsAndRaces) {
  OpenWithoutPopups();
  // Events come before races, because the race tab is selected at the start and the second button
  // would otherwise have nothing to change.
  for (const auto& [button, tab] : {std::pair("EventsButton", MainNavModules::Events), {"RaceButton", MainNavModules::Race}}) {
    // Asks for 100 more than the player has, so the purchase can't succeed. Each round needs a new
    // attempt, as the button has closed the previous popup.
    Storage::User().InventoryData().AttemptToPurchase(eCurrencyType::Cash, Storage::User().Cash() + 100, {});
    PressInPopup(UIPopupType::GoldToCash, button);
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
    EXPECT_EQ(SelectedTab(), tab);
    CloseAllPopups();
  }
}

TEST_F(LinksToTabs, MissingCardsLeadToTheStore) {
  // The car has to be the player's own before it can be looked up in the garage and handed to the
  // purchase popup.
  AddCar(Data_Cars::car().civic());
  OpenWithoutPopups();
  const auto car = Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Include);
  GaragePurchasePopup::ShowGaragePurchasePopup(car, /*onCompletedPurchase=*/{});
  PressInPopup(UIPopupType::Garage_Purchase, "ShopButton");
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
  EXPECT_EQ(SelectedTab(), MainNavModules::Store);
}

// ---- full case slots

TEST_F(LinksToTabs, FullCaseSlotsAreMentionedBeforeARace) {
  CaseOwner::FillSlots();
  OpenWithoutPopups();
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  // What should follow from a button of the question about full slots. Both flags are false by
  // default, so an entry names just what its button causes.
  struct Answer {
    const char* button;
    bool startsRace = false;
    bool closesVersusPopup = false;  // the answer leads to the cases, which are behind this popup
  };
  // Cancelling returns to the versus popup, confirming gives up the race for the cases, and the
  // third button goes on to the car selection while the versus popup stays open behind it.
  const Answer answers[] = {
      {.button = "CancelButton"},
      {.button = "ConfirmButton", .closesVersusPopup = true},
      {.button = "OtherButton", .startsRace = true},
  };
  for (const Answer& answer : answers) {
    SCOPED_TRACE(answer.button);
    // Shown anew in each round, since the previous one has ended with its popups closed.
    const auto versusPopup = UI::Popups::VersusPopup::ShowVersusPopup(versus, versus->GetInfo(), {});
    Play(1);
    PressIn(*versusPopup->object, "RaceButton");
    PressInPopup(UIPopupType::CaseSlotsFull, answer.button);
    // Both results are compared with the flags in both directions, so a race that starts unasked
    // fails the test just like one that doesn't start.
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Garage_CarsGrid), answer.startsRace);
    EXPECT_EQ(!versusPopup, answer.closesVersusPopup);
    CloseAllPopups();
  }
}
