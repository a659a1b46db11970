// Cases that the player has just won, on the rewards screen: some open at once, others need a slot.
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/RaceSettlement.h"
#include "tests/ui/cases/CaseOwner.h"
#include "tests/ui/store/TestStore.h"
#include "toolkit/framework/Spinner.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/cases/CaseOpeningModule.h"
#include "ui/cases/SlotCaseModule.h"
#include "ui/results/GameEndScreen.h"
#include "ui/results/RewardsScreen.h"
#include "ui/store/RaceExtenderGoldPurchasePopup.h"

using namespace engine;
using namespace world;

namespace {

bool IsRewardsScreenOpen() { return RewardsScreen::IsRewardScreenOpen() && !UIScreenManager::Transitioning(); }

// Opens the rewards screen in the same way as the end of a race does, and finds its parts.
struct OpenRewards {
  Ref<RewardsScreen> screen;
  Ref<SlotCaseModule> arrival;
  Ref<CaseOpeningModule> cards;
  Ref<SceneObject> slotChoice;  // asks what to do with a case while all slots are full
  Ref<SceneObject> nextButton;  // appears after the last card

  OpenRewards() {
    UI::GameEndScreen::GoToNextScreen();
    EXPECT_TRUE(Await(&IsRewardsScreenOpen));
    screen = UIScreenManager::GetCurrentScreenInstance<RewardsScreen>();
    arrival = screen->object->Get<SlotCaseModule>(Scope::Descendants, Inactive::Include);
    cards = screen->object->Get<CaseOpeningModule>(Scope::Descendants, Inactive::Include);
    slotChoice = screen->object->FindDescendant("CaseSlotsFullContainer");
    nextButton = screen->object->FindDescendant("SummaryNextButton");
  }

  void AwaitSlotChoice() const {
    ASSERT_TRUE(Await([&] { return slotChoice->IsActive(); }));
  }
  Ref<CaseSlot> Slot(int index) const { return slotChoice->FindDescendant("Slot" + std::to_string(index + 1))->Get<CaseSlot>(); }
  void PressNext() const { nextButton->Get<KovraButton>()->onClick(); }

  // Continues through all rewards until the game leaves the screen. onSlotChoice: what the player does whenever all slots are full
  bool PlayThrough(const std::function<void()>& onSlotChoice) const {
    return Await([&] {
      if (UIScreenManager::CurrentScreen() != UIScreenType::Rewards) return true;
      if (arrival->IsVisible()) arrival->Hurry();
      if (UIScreenManager::Transitioning()) return false;
      if (slotChoice->IsActive() && !UI::Spinner::IsVisible()) onSlotChoice();
      else if (nextButton->IsActive()) PressNext();
      else if (cards->ShowsLastCard()) cards->OnButtonClick();  // opens the summary
      else screen->HandleBackButton();                          // reveals the next card
      return false;
    });
  }
};

struct NewCases : CaseOwner {
  NewCases() {
    UseRealTemplate("screens/RewardsScreen");
    SignIn();
  }
  // Asks the server for the case of a versus race. Returns false if the race awards none.
  static bool AskForCase(int place) {
    return RaceSettlement::AskForCase(*Data_Gameplay::Versus().Versus_4p(), /*race=*/nullptr, /*isFirstWin=*/false, place);
  }
};

TEST_F(NewCases, AreNotAwardedForUnfinishedRaces) {
  constexpr int unfinished = -1;
  EXPECT_FALSE(AskForCase(unfinished));
}

// ---- all slots are full

TEST_F(NewCases, WithoutAFreeSlotAreShownWithTheFilledOnes) {
  FillSlots();
  EXPECT_TRUE(AskForCase(/*place=*/1));
  ASSERT_TRUE(Await([] { return Cases().AreAnySlotCasesPending(); }));
  const OpenRewards rewards;
  rewards.AwaitSlotChoice();
  const Ref<CaseSlot> slot = rewards.Slot(2);  // any slot would do
  EXPECT_TRUE(slot->CaseData());
  slot->OnClicked();
  EXPECT_TRUE(popups->CurrentPopup().As<UI::Popups::CaseContentPopup>());
}

TEST_F(NewCases, WithoutAFreeSlotCanAllBeGivenUp) {
  FillSlots();
  Win(Data_Common::SlotCases().Rare());  // in a race
  Win(Data_Common::SlotCases().Epic());  // in the race's rematch
  Win(eCaseType::UpdateApp);             // opens first, without a slot
  const OpenRewards rewards;
  int givenUpCases = 0;
  EXPECT_TRUE(rewards.PlayThrough([&] {
    ++givenUpCases;
    rewards.arrival->OnContinueButtonPressed();
  }));
  EXPECT_EQ(givenUpCases, 2);
  EXPECT_FALSE(Cases().AreAnySlotCasesPending());
}

TEST_F(CaseOwnerWhoWaits, OpeningAReadyCaseMakesRoomForTheNewOne) {
  UseRealTemplate("screens/RewardsScreen");
  constexpr int slot = 1;
  FillSlots();
  StartUnlocking(slot);
  PassADay();
  Win(Data_Common::SlotCases().Epic());

  const OpenRewards rewards;
  rewards.AwaitSlotChoice();
  rewards.Slot(slot)->OnClicked();
  ASSERT_TRUE(Await([&] {
    if (rewards.cards->IsVisibleAndNotTransitioning() && !rewards.nextButton->IsActive()) rewards.cards->OnButtonClick();
    return rewards.nextButton->IsActive();
  }));
  EXPECT_FALSE(Cases().IsSlotFilled(slot));

  rewards.PressNext();
  EXPECT_TRUE(Await([] { return Cases().IsSlotFilled(slot) && !Cases().AreAnySlotCasesPending(); }));
  EXPECT_EQ(Cases().GetSlotCase(slot)->caseType, eCaseType::Epic);
}

// If the player lacks gold, the server refuses to open the case, and the rewards screen offers gold.
TEST_F(NewCases, AreKeptUntilThePlayerHasTheGoldToOpenThem) {
  PlatformStore::SetInstance(std::make_shared<TestStore>());
  FillSlots();
  Win(Data_Common::SlotCases().Epic());
  ChangeGold(-Storage::User().Gold());
  const OpenRewards rewards;
  rewards.AwaitSlotChoice();
  const auto openCase = [&] {
    rewards.arrival->OnOpenButtonPressed();
    EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Races_ExtenderGoldPurchase); }));
    Play(1);
    return popups->CurrentPopup().As<UI::Popups::RaceExtenderGoldPurchasePopup>();
  };

  openCase()->ClosePopup();
  Play(1);
  EXPECT_TRUE(Cases().AreAnySlotCasesPending());
  EXPECT_TRUE(rewards.slotChoice->IsActive());
  EXPECT_FALSE(UI::Spinner::IsVisible());

  openCase()->OnSpecialOfferPressed();  // buys gold
  EXPECT_TRUE(Await([] { return !Cases().AreAnySlotCasesPending(); }));
  Play(1);
  EXPECT_FALSE(rewards.slotChoice->IsActive());
  EXPECT_FALSE(UI::Spinner::IsVisible());
  EXPECT_TRUE(rewards.PlayThrough([] { FAIL() << "the opened case still needs a slot"; }));
}

// ---- cases that open at once

TEST_F(NewCases, AreOpenedByTheBackKeyExceptForTheLastCard) {
  Win(eCaseType::UpdateApp);
  const OpenRewards rewards;
  ASSERT_TRUE(Await([&] {
    rewards.screen->HandleBackButton();
    return rewards.cards->IsVisibleAndNotTransitioning() && rewards.cards->ShowsLastCard();
  }));
  for (int press = 0; press < 3; ++press) {
    rewards.screen->HandleBackButton();
    Play(1);
  }
  EXPECT_FALSE(rewards.nextButton->IsActive());
  rewards.cards->OnButtonClick();
  EXPECT_TRUE(Await([&] { return rewards.nextButton->IsActive(); }));
}

TEST_F(NewCases, AreStoredOnTheDeviceUntilTheyAreOpen) {
  Win(eCaseType::UpdateApp);
  UI::GameEndScreen::GoToNextScreen();
  ASSERT_TRUE(Await([] { return RewardsScreen::IsRewardScreenOpen() && !Cases().AreAnyInstantCasesPending(); }));
  Cases().LoadLocalCache();  // as if the game had been closed while the case arrived
  EXPECT_TRUE(Cases().AreAnyInstantCasesPending());
}

TEST_F(NewCases, ShowTheSpinnerWhileTheyWaitForTheServer) {
  Win(eCaseType::UpdateApp);
  UI::GameEndScreen::GoToNextScreen();
  ASSERT_TRUE(Await([] { return IsCallRunning(Data_Common::ServerCalls().caseClaimInstant()); }));
  EXPECT_TRUE(UI::Spinner::IsVisible());
}

TEST_F(NewCases, RevealANewCarEvenIfThePlayerSkipsItsCards) {
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  PendingRewards::Current.rewards = MakeShared<RewardData>();
  PendingRewards::Current.rewards->AddRewards(Data_Cars::car().civic().Get(), /*amount=*/3);
  PendingRewards::Current.sendToServer = true;
  UIScreenManager::SwitchScreen(UIScreenType::Rewards);
  ASSERT_TRUE(Await([] { return IsCallRunning(Data_Common::ServerCalls().profileUpdateInventory()); }));

  // The player has seen all cards before the server has answered.
  PendingRewards::SetupRewards(/*pending=*/nullptr);
  UIScreenManager::GetCurrentScreenInstance<RewardsScreen>()->HandleNextButton();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal; }));
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

}  // namespace
