#include "game/boot/Main.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/RaceSettlement.h"
#include "tests/UnsentResults.h"
#include "tests/ui/cases/CaseOwner.h"
#include "tests/ui/store/TestStore.h"
#include "toolkit/framework/Spinner.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/cases/CaseOpeningModule.h"
#include "ui/cases/SlotCaseModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/HomeScreenUserUpdater.h"
#include "ui/store/RaceExtenderGoldPurchasePopup.h"

using namespace engine;
using namespace world;
using UI::Popups::CaseContentPopup;

static Ref<SceneObject> SlotChoiceIn(const SceneObject& screen) { return screen.FindDescendant("CaseSlotsFullContainer"); }

// Presses what leads on until the game leaves the rewards screen. onSlotChoice: what the player does whenever all slots are full
static bool PlayThroughRewards(const Ref<RewardsScreen>& screen, const std::function<void()>& onSlotChoice) {
  const auto module = screen->object->Get<SlotCaseModule>(Scope::Descendants, Inactive::Include);
  const auto cards = screen->object->Get<CaseOpeningModule>(Scope::Descendants, Inactive::Include);
  const Ref<SceneObject> slotChoice = SlotChoiceIn(*module->object);
  const Ref<SceneObject> next = screen->object->FindDescendant("SummaryNextButton");  // this button appears after the last card
  return Await([&] {
    if (UIScreenManager::CurrentScreen() != UIScreenType::Rewards) return true;
    if (module->IsVisible()) module->Hurry();
    if (UIScreenManager::Transitioning()) return false;
    if (slotChoice->IsActive() && !UI::Spinner::IsVisible()) onSlotChoice();
    else if (next->IsActive()) next->Get<KovraButton>()->onClick();  // leaves the summary
    else if (cards->ShowsLastCard()) cards->OnButtonClick();         // opens the summary
    else screen->HandleBackButton();                                 // reveals the next card
    return false;
  });
}

// Asks the server for the case of a versus race. Returns false if the race awards none.
static bool AskForCase(int place) {
  return RaceSettlement::AskForCase(*Data_Gameplay::Versus().Versus_4p(), /*race=*/nullptr, /*isFirstWin=*/false, place);
}

TEST_F(CaseOwner, AnUnfinishedRaceAwardsNoCase) {
  SignIn();
  constexpr int unfinished = -1;
  EXPECT_FALSE(AskForCase(unfinished));
}

TEST_F(CaseOwner, WithoutAFreeSlotThePlayerSeesTheFilledOnes) {
  SignIn();
  FillSlots();
  EXPECT_TRUE(AskForCase(/*place=*/1));
  ASSERT_TRUE(Await([] { return Cases().AreAnySlotCasesPending(); }));
  UI::GameEndScreen::GoToNextScreen();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));

  const Ref<SlotCaseModule> module = Templates::Make("cases/SlotCaseModule", screens->Canvas()->object)->Get<SlotCaseModule>();
  const Ref<CaseAnimation> animation = CaseAnimation::Create();
  module->SetCaseAnimation(animation);
  module->SetCaseData(Cases().GetNextPendingSlotCase());
  module->SetVisible(true, Transition::Instant);
  module->Hurry();
  const Ref<SceneObject> slotChoice = SlotChoiceIn(*module->object);
  EXPECT_TRUE(Await([&] { return slotChoice->IsActive(); }));
  const Ref<CaseSlot> slot = slotChoice->FindDescendant("Slot3")->Get<CaseSlot>();
  EXPECT_TRUE(slot->CaseData());
  slot->OnClicked();
  EXPECT_TRUE(popups->CurrentPopup().As<CaseContentPopup>());
}

TEST_F(CaseOwner, EachCaseWithoutASlotCanBeGivenUp) {
  UseRealTemplate("screens/RewardsScreen");
  SignIn();
  FillSlots();
  Win(Data_Common::SlotCases().Rare());  // the player wins this case in a race
  Win(Data_Common::SlotCases().Epic());  // the player wins this case in the race's rematch
  Win(eCaseType::UpdateApp);             // opens first, without a slot
  const Ref<RewardsScreen> screen = OpenRewardsScreen();
  ASSERT_TRUE(screen);
  const auto module = screen->object->Get<SlotCaseModule>(Scope::Descendants, Inactive::Include);
  int givenUpCases = 0;
  EXPECT_TRUE(PlayThroughRewards(screen, [&] {
    ++givenUpCases;
    module->OnContinueButtonPressed();
  }));
  EXPECT_EQ(givenUpCases, 2);
  EXPECT_FALSE(Cases().AreAnySlotCasesPending());
}

TEST_F(CaseOwnerWhoWaits, OpeningAReadyCaseMakesRoomForTheNewOne) {
  UseRealTemplate("screens/RewardsScreen");
  constexpr int slot = 1;  // "Slot2" in the template
  FillSlots();
  StartUnlocking(slot);
  PassADay();
  Win(Data_Common::SlotCases().Epic());
  const Ref<RewardsScreen> screen = OpenRewardsScreen();
  ASSERT_TRUE(screen);
  const Ref<SceneObject> slotChoice = SlotChoiceIn(*screen->object);
  ASSERT_TRUE(Await([&] { return slotChoice->IsActive(); }));
  slotChoice->FindDescendant("Slot2")->Get<CaseSlot>()->OnClicked();
  const auto cards = screen->object->Get<CaseOpeningModule>(Scope::Descendants, Inactive::Include);
  const Ref<SceneObject> next = screen->object->FindDescendant("SummaryNextButton");
  ASSERT_TRUE(Await([&] {
    if (cards->IsVisibleAndNotTransitioning() && !next->IsActive()) cards->OnButtonClick();
    return next->IsActive();
  }));
  EXPECT_FALSE(Cases().IsSlotFilled(slot));
  next->Get<KovraButton>()->onClick();
  EXPECT_TRUE(Await([] { return Cases().IsSlotFilled(slot) && !Cases().AreAnySlotCasesPending(); }));
  EXPECT_EQ(Cases().GetSlotCase(slot)->caseType, eCaseType::Epic);
}

TEST_F(CaseOwner, TheBackKeySkipsCardsExceptTheLast) {
  UseRealTemplate("screens/RewardsScreen");
  SignIn();
  Win(eCaseType::UpdateApp);
  const Ref<RewardsScreen> screen = OpenRewardsScreen();
  ASSERT_TRUE(screen);
  const auto cards = screen->object->Get<CaseOpeningModule>(Scope::Descendants, Inactive::Include);
  const Ref<SceneObject> next = screen->object->FindDescendant("SummaryNextButton");
  const auto press = [&] { screen->HandleBackButton(); };
  ASSERT_TRUE(Await([&] {
    press();
    return cards->IsVisibleAndNotTransitioning() && cards->ShowsLastCard();
  }));
  for (int times = 0; times < 20; ++times) {
    press();
    Play(.3);
  }
  EXPECT_FALSE(next->IsActive());
  cards->OnButtonClick();
  EXPECT_TRUE(Await([&] { return next->IsActive(); }));
}

// The server refuses to open the case, and the rewards screen offers gold. If the player buys it, the case opens; otherwise the
// choice stays.
TEST_F(CaseOwner, ACaseIsKeptIfThePlayerLacksGoldToOpenIt) {
  UseRealTemplate("screens/RewardsScreen");
  PlatformStore::SetInstance(std::make_shared<TestStore>());
  SignIn();
  FillSlots();
  Win(Data_Common::SlotCases().Epic());
  const int gold = Storage::User().Gold();
  AwaitSuccess([=](auto callback) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, -gold, callback); });
  const Ref<RewardsScreen> screen = OpenRewardsScreen();
  ASSERT_TRUE(screen);
  const auto module = screen->object->Get<SlotCaseModule>(Scope::Descendants, Inactive::Include);
  const Ref<SceneObject> slotChoice = SlotChoiceIn(*module->object);
  ASSERT_TRUE(Await([&] { return slotChoice->IsActive(); }));
  for (const bool buysGold : {false, true}) {
    SCOPED_TRACE(buysGold);
    module->OnOpenButtonPressed();
    ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Races_ExtenderGoldPurchase); }));
    Play(1);
    const auto offer = popups->CurrentPopup().As<UI::Popups::RaceExtenderGoldPurchasePopup>();
    if (buysGold) offer->OnSpecialOfferPressed();
    else offer->ClosePopup();
    EXPECT_TRUE(Await([&] { return Cases().AreAnySlotCasesPending() != buysGold; }));
    Play(1);
    EXPECT_EQ(slotChoice->IsActive(), !buysGold);
    EXPECT_FALSE(UI::Spinner::IsVisible());
  }
  EXPECT_TRUE(PlayThroughRewards(screen, [] { FAIL() << "the opened case still needs a slot"; }));
}

TEST_F(CaseOwner, ANewCarIsRevealedEvenIfThePlayerSkipsItsCards) {
  UseRealTemplate("screens/RewardsScreen");
  SignIn();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  PendingRewards::Current.rewards = MakeShared<RewardData>();
  PendingRewards::Current.rewards->AddRewards(Data_Cars::car().civic().Get(), 3);
  PendingRewards::Current.sendToServer = true;
  UIScreenManager::SwitchScreen(UIScreenType::Rewards);
  ASSERT_TRUE(Await([] { return IsCallRunning(Data_Common::ServerCalls().profileUpdateInventory()); }));
  PendingRewards::SetupRewards(nullptr);  // null: no more rewards. All cards are seen before the server has answered
  UIScreenManager::GetCurrentScreenInstance<RewardsScreen>()->HandleNextButton();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal; }));
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

TEST_F(CaseOwner, TheDeviceRemembersACaseUntilItIsOpen) {
  UseRealTemplate("screens/RewardsScreen");
  SignIn();
  Win(eCaseType::UpdateApp);
  UI::GameEndScreen::GoToNextScreen();
  ASSERT_TRUE(Await([] { return RewardsScreen::IsRewardScreenOpen() && !Cases().AreAnyInstantCasesPending(); }));
  Cases().LoadLocalCache();  // as if the game had been closed while the case arrived
  EXPECT_TRUE(Cases().AreAnyInstantCasesPending());
}

TEST_F(CaseOwner, TheSpinnerIsShownWhileACaseWaitsForTheServer) {
  UseRealTemplate("screens/RewardsScreen");
  SignIn();
  Win(eCaseType::UpdateApp);
  UI::GameEndScreen::GoToNextScreen();
  ASSERT_TRUE(Await([] { return !Data_Common::ServerCalls().caseClaimInstant()->CanStartCall(); }));
  EXPECT_TRUE(UI::Spinner::IsVisible());
}

// The game was closed while it asked the player about the case.
TEST_F(CaseOwner, TheNextStartAsksAgainAboutACaseWithoutASlot) {
  UseRealTemplate("screens/HomeScreen");
  SignIn();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  FillSlots();
  Win(Data_Common::SlotCases().Epic());
  UIScreenManager::SwitchScreen(UIScreenType::Home);
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  EXPECT_TRUE(Cases().GetCaseWithoutSlot());
}

TEST_F(CaseOwner, OnTheHomeScreenTheBackKeySpeedsUpNewCases) {
  UseRealTemplate("screens/HomeScreen");
  SignIn();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  Win(Data_Common::SlotCases().Epic());
  Go(UIScreenType::Home);
  const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  const Ref<SlotCaseModule> module = home->object->Get<SlotCaseModule>(Scope::Descendants, Inactive::Include);
  ASSERT_TRUE(Await([&] {
    UIPopupManager::CloseAllActivePopups();  // new cases wait for popups
    return module->IsVisible();
  }));
  EXPECT_TRUE(home->object->FindDescendant("CaseImage")->Get<RawImage>()->GetTexture())
      << "the image is white, since it has no texture";
  home->HandleBackButton();
  ASSERT_TRUE(Await([&] { return Cases().IsSlotFilled(0); }));
  Play(.9);
  EXPECT_FALSE(module->IsVisible());
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "the back key also asks whether to quit";
}

TEST_F(CaseOwner, ACaseThatArrivesInTheStoreIsShownOnTheRaceTab) {
  UseRealTemplate("screens/HomeScreen");
  SignIn();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  Go(UIScreenType::Home);
  const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  home->SelectTab(MainNavModules::Store);
  Play(2);
  UIPopupManager::CloseAllActivePopups();  // new cases wait for popups
  Win(Data_Common::SlotCases().Epic());
  Cases().OnSlotCasesWon();
  ASSERT_TRUE(Await([] { return Cases().IsSlotFilled(0); }));
  EXPECT_EQ(home->mainNav->GetSelectedModule(), MainNavModules::Race) << "the case flies to a slot on another tab";
}

// The game was closed before the race had requested its case.
TEST_F(CaseOwner, TheHomeScreenWaitsForTheCaseOfAnUnsettledRace) {
  SignIn();
  Value race = UnsentResults("r1");
  race.Set("step", 1);  // the end of the race was reported, but its case wasn't requested
  race.Set("versus", "Versus_4p");
  race.Set("place", 1);
  StoreUnsentResults(race);
  Make<Main>();
  const Ref<RunningRoutine> update = screens->StartRoutine(HomeScreenUserUpdater::UpdateUserData());
  EXPECT_TRUE(Await([&] { return !update; }));
  EXPECT_TRUE(Cases().AreAnySlotCasesPending());
}
