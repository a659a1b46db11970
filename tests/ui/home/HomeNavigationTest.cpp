#include "engine/animation/Animator.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/meta/events/LiveEventInfo.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "tests/ServerAnswers.h"
#include "tests/ui/home/WholeHome.h"
#include "tests/ui/missions/TestMissions.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/events/LiveEventScrollItem.h"
#include "ui/garage/GaragePurchasePopup.h"
#include "ui/home/CriticalNewsPopup.h"
#include "ui/home/Header.h"
#include "ui/home/NewsPopup.h"
#include "ui/missions/MissionItem.h"
#include "ui/missions/RaceListMissionsButton.h"
#include "ui/results/GameEndScreen.h"
#include "ui/store/HomeStoreModule.h"
#include "ui/store/StoreProductItems.h"
#include "ui/unreleased/VersusPopup.h"

using namespace engine;
using namespace world;

namespace {

// Where keys, buttons and links of the home screen lead.
struct HomeNavigation : WholeHome {
  static void PressAndWait(SceneObject& object, const char* button) {
    PressIn(object, button);
    Play(1);
  }
  void SelectTab(MainNavModules tab) {
    home->SelectTab(tab);
    Play(1);
  }
  void PressBack() {
    PressEscape();
    Play(1);
  }
};

}  // namespace

// ---- the back key

TEST_F(HomeNavigation, TheBackKeyLeadsToTheRaceTabAndThenOutOfTheGame) {
  OpenWithoutPopups();
  for (const MainNavModules tab : {MainNavModules::Store, MainNavModules::Events, MainNavModules::Crews}) {
    SelectTab(tab);
    ASSERT_EQ(SelectedTab(), tab);
    PressBack();
    EXPECT_EQ(SelectedTab(), MainNavModules::Race) << "from " << int(tab);
    EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Message)) << "from " << int(tab);
  }
  PressBack();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Message)) << "the game doesn't ask whether to quit";
}

TEST_F(HomeNavigation, TheBackKeyStaysInTheGarage) {
  OpenWithoutPopups();
  SelectTab(MainNavModules::Garage);
  PressBack();
  EXPECT_EQ(SelectedTab(), MainNavModules::Garage);
}

TEST_F(HomeNavigation, ATabCanBePressedAfterItHasSlidIn) {
  OpenWithoutPopups();
  SelectTab(MainNavModules::Crews);
  SelectTab(MainNavModules::Race);
  Press("TierButton");
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Versus_Leagues));
}

// ---- missions and races

namespace {

struct MissionNavigation : HomeNavigation {
  Ref<UI::Home::RaceListMissionsButton> MissionsButton() const {  // inactive while another tab is visible
    return home->object->Get<UI::Home::RaceListMissionsButton>(Scope::Descendants, Inactive::Include);
  }
  void OpenBoard() {
    MissionsButton()->OpenBoard();
    ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Missions); }));
    Play(1);
  }
  void Choose(const char* mission) {  // puts the mission on the board, and presses it
    OpenBoard();
    const auto item = popups->CurrentPopup()->object->Get<UI::Popups::MissionItem>(Scope::Descendants);
    ASSERT_TRUE(item);
    item->SetData(NewMission(mission));
    item->OnPressed();
  }
};

}  // namespace

TEST_F(MissionNavigation, MissionsAreUnlockedByVersusRaces) {
  Open();
  MissionsButton()->OpenBoard();
  Play(1);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Missions));
}

TEST_F(MissionNavigation, AVersusMissionOpensTheCarSelection) {
  Open();
  UnlockMissions();
  Choose("VersusMission_01");
  EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Garage_CarsGrid); }));
}

TEST_F(MissionNavigation, AMissionAboutUpgradesOpensTheGarage) {
  Open();
  UnlockMissions();
  Choose("UpgradeMission_01");
  Play(1);
  EXPECT_EQ(SelectedTab(), MainNavModules::Garage);
}

TEST_F(MissionNavigation, AMissionOfAChallengeOpensItsEvent) {
  Open();
  UnlockMissions();
  Choose("ChallengeMission_29");
  EXPECT_TRUE(Await([&] {
    const auto cards = home->object->All<LiveEventScrollItem>(Scope::Descendants);
    const auto selected = std::ranges::find_if(cards, &LiveEventScrollItem::IsSelected);
    return selected != cards.end() && (*selected)->LiveEventData()->ID() == "Daily_Distance";
  }));
}

TEST_F(MissionNavigation, ClosingTheBoardOpensNothing) {
  Open();
  UnlockMissions();
  Choose("VersusMission_01");  // an earlier choice must not be repeated
  EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Garage_CarsGrid); }));
  CloseAllPopups();
  OpenBoard();
  PressBack();
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
}

// The tab where the race was chosen opens, in its normal state.
TEST_F(HomeNavigation, ARaceLeadsBackToItsTab) {
  Open();
  const Row<DGameMode> daily = Data_Gameplay::Challenges().Daily_Distance(), versus = Data_Gameplay::Versus().Versus_4p();
  const std::pair<Row<DGameMode>, MainNavModules> races[] = {{daily, MainNavModules::Events},
      {versus, MainNavModules::Store},  // the first versus race leads to the store, which has a new offer
      {versus, MainNavModules::Race}};
  for (const auto& [mode, tab] : races) {
    SCOPED_TRACE(mode->id);
    UIPopupManager::CloseAllActivePopups();
    SelectTab(MainNavModules::Race);
    home->mainNav->SetLocked(true);  // as tutorials do
    Data_Audio::music().MusicMain()->Stop();
    Go(UIScreenType::GameEnd);
    UserProgressData& progress = Storage::User().ProgressData();
    progress.currentGameMode = mode;
    progress.currentMission = NewMission("VersusMission_01");
    UI::GameEndScreen::GoToNextScreen();
    AwaitReturn();
    EXPECT_EQ(SelectedTab(), tab);
    EXPECT_FALSE(progress.currentMission) << "the next race would count for the last mission";
    EXPECT_FALSE(home->mainNav->IsLocked());
    EXPECT_TRUE(Data_Audio::music().MusicMain()->IsPlaying());
  }
}

TEST_F(HomeNavigation, FullCaseSlotsAreMentionedBeforeARace) {
  UserCaseData& cases = Storage::User().CaseData();
  for (int i = 0; i < UserCaseData::CaseSlotsMax; ++i) {
    AwaitSuccess([&](auto answer) { cases.SetCaseAsPending(Data_Common::SlotCases().Rare(), answer); });
    AwaitSuccess([&](auto answer) { cases.SetCaseInSlot(cases.GetNextPendingSlotCase(), answer); });
  }
  Open();
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  struct Answer {
    const char* button;
    bool startsRace = false;
    bool closesVersusPopup = false;  // the answer leads to the cases, which are behind this popup
  };
  const Answer answers[] = {{.button = "CancelButton"}, {.button = "ConfirmButton", .closesVersusPopup = true},
      {.button = "OtherButton", .startsRace = true}};
  for (const Answer& answer : answers) {
    SCOPED_TRACE(answer.button);
    CloseAllPopups();
    const auto versusPopup = UI::Popups::VersusPopup::ShowVersusPopup(versus, versus->GetInfo(), {});
    Play(1);
    PressAndWait(*versusPopup->object, "RaceButton");
    ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::CaseSlotsFull));
    PressAndWait(*popups->CurrentPopup()->object, answer.button);
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Garage_CarsGrid), answer.startsRace);
    EXPECT_EQ(!versusPopup, answer.closesVersusPopup);
  }
}

// ---- the store

TEST_F(HomeNavigation, TheSmallestSufficientGoldPackIsHighlighted) {
  OpenWithoutPopups();
  constexpr int missingGold = 400;
  Storage::User().InventoryData().AttemptToPurchase(eCurrencyType::Gold, Storage::User().Gold() + missingGold, {});
  ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  Play(1);
  popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
  int highlightedPack = 0;  // amount of gold in the highlighted pack
  EXPECT_TRUE(Await([&] {
    for (auto& pack : home->object->All<UI::Store::StoreGoldScrollItem>(Scope::Descendants))
      if (pack->object->Get<Animator>()->CurrentState() == "GoldPackHighlight") highlightedPack = pack->ItemData()->Value;
    return highlightedPack > 0;
  }));
  EXPECT_EQ(highlightedPack, 500);
}

TEST_F(HomeNavigation, MissingCashOrCardsLeadToTheirSources) {
  AwaitSuccess([](auto answer) { Storage::User().GarageData().AddCar(Data_Cars::car().civic(), answer); });
  Open();
  const auto awaitAndPress = [&](UIPopupType popup, const char* button) {
    EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(popup); }));
    Play(1);
    PressAndWait(*popups->GetPopupInstance(popup)->object, button);
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
  };
  for (const auto& [button, tab] : {std::pair("EventsButton", MainNavModules::Events), {"RaceButton", MainNavModules::Race}}) {
    UIPopupManager::CloseAllActivePopups();
    Storage::User().InventoryData().AttemptToPurchase(eCurrencyType::Cash, Storage::User().Cash() + 100, {});
    awaitAndPress(UIPopupType::GoldToCash, button);
    EXPECT_EQ(SelectedTab(), tab);
  }
  const auto car = Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Include);
  GaragePurchasePopup::ShowGaragePurchasePopup(car, /*onCompletedPurchase=*/{});
  awaitAndPress(UIPopupType::Garage_Purchase, "ShopButton");
  EXPECT_EQ(SelectedTab(), MainNavModules::Store);
}

// ---- the header's buttons

TEST_F(HomeNavigation, ThePlusButtonOfACurrencyOpensItsStoreSection) {
  Open();
  for (const UIScreenType screen : {UIScreenType::Home, UIScreenType::GameEnd})
    for (const std::string currency : {"Cash", "Gold"}) {
      SCOPED_TRACE(currency + (screen == UIScreenType::Home ? " on the home screen" : " after a race"));
      UIPopupManager::CloseAllActivePopups();
      SelectTab(MainNavModules::Race);
      if (screen != UIScreenType::Home) Go(screen);
      UI::Header::Instance()->object->FindDescendant(currency + "/PlusButton")->Get<KovraButton>()->onClick();
      AwaitReturn();
      Play(2);  // waits until the store has scrolled
      EXPECT_EQ(SelectedTab(), MainNavModules::Store);
      const Ref<SceneObject> store = home->StoreModule()->object;
      const RectTransform& sectionTitle = RectOf(*store->FindDescendant(currency + "DividerHolder"));
      const Vector2 titlePosition = sectionTitle.ToScreen()(sectionTitle.Rect().Center());
      EXPECT_TRUE(store->Get<ScrollView>(Scope::Descendants)->Viewport().Covers(titlePosition));
    }
}

TEST_F(HomeNavigation, TheCaseButtonInTheHeaderLeadsToTheCases) {
  Open();
  for (const UIScreenType screen : {UIScreenType::Home, UIScreenType::GameEnd, UIScreenType::Rewards}) {
    UIPopupManager::CloseAllActivePopups();
    SelectTab(MainNavModules::Crews);
    if (screen != UIScreenType::Home) Go(screen);
    UI::Header::Instance()->object->FindDescendant("RewardsButton")->Get<KovraButton>()->onClick();
    AwaitReturn();
    EXPECT_EQ(SelectedTab(), MainNavModules::Race) << "from " << int(screen);
  }
}

// ---- news

TEST_F(HomeNavigation, TheButtonOfCriticalNewsOpensItsTarget) {
  OpenWithoutPopups();
  const auto open = [](const std::string& buttonCaption) {
    const auto news = MakeShared<NewsDataItem>(Value::Map{
        {"title", "New"}, {"buttonAction", int(NewsDataItem::ButtonActionType::DeepLink_Store)}, {"buttonCaption", buttonCaption}});
    const auto popup = UI::Popups::CriticalNewsPopup::ShowPopup(news, {});
    Play(1);
    return popup;
  };
  auto popup = open("");
  EXPECT_THAT(Texts(popup->object), testing::Contains(UICopy::General_Got_it()->copy()));
  popup->OnCloseActionClick();
  Play(1);
  EXPECT_FALSE(popup);
  EXPECT_EQ(SelectedTab(), MainNavModules::Race);
  popup = open("Look");
  EXPECT_THAT(Texts(popup->object), testing::Contains("Look"));
  popup->OnActionClick();
  Play(1);
  EXPECT_FALSE(popup);
  EXPECT_EQ(SelectedTab(), MainNavModules::Store);
}

TEST_F(HomeNavigation, NewsLinksOpenTheirTab) {
  Open();
  using enum NewsDataItem::ButtonActionType;
  for (const auto& [action, tab] : {std::pair(DeepLink_Store, MainNavModules::Store), {DeepLink_Garage, MainNavModules::Garage},
           {DeepLink_Events, MainNavModules::Events}, {DeepLink_Crew, MainNavModules::Crews},
           {DeepLink_Home, MainNavModules::Race}}) {
    CloseAllPopups();
    const auto news =
        MakeShared<NewsDataItem>(Value::Map{{"buttonAction", int(action)}, {"buttonCaption", "There"}, {"viewed", 1}});
    UI::Popups::NewsPopup::ShowNewsPopup({}, {news})->ShowNewsStory(news);
    Play(1);
    Press("LinkButton");
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
    EXPECT_EQ(SelectedTab(), tab);
  }
}
