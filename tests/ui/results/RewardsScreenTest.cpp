// The rewards screen, which shows one pending reward after another and then leads to the next screen.
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ui/cases/CaseOwner.h"
#include "tests/ui/home/WholeHome.h"
#include "ui/results/RewardsScreen.h"

using namespace engine;

namespace {

// Makes three cards of this car the pending rewards, as if their case had been opened already.
void SetPendingCards(Row<DCar> car) {
  PendingRewards::Current.rewards = MakeShared<RewardData>();
  PendingRewards::Current.rewards->AddRewards(car.Get(), /*amount=*/3);
  PendingRewards::Current.sendToServer = true;
}

TEST_F(CaseOwner, MoreRewardsCanFollowBeforeTheServerHasAnswered) {
  UseRealTemplate("screens/RewardsScreen");
  SignIn();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  SetPendingCards(Data_Cars::car().civic());
  UIScreenManager::SwitchScreen(UIScreenType::Rewards);
  ASSERT_TRUE(world::Await([] { return IsCallRunning(Data_Common::ServerCalls().profileUpdateInventory()); }));

  SetPendingCards(Data_Cars::car().gtx());
  PendingRewards::OpenWithNavigationTarget(UIScreenType::None);  // only tells the open screen that there are more rewards
  PendingRewards::SetupRewards(nullptr);                         // the player has seen all cards
  UIScreenManager::GetCurrentScreenInstance<RewardsScreen>()->HandleNextButton();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal; }))
      << "the screen waits for ever for the answer about the first rewards";
}

TEST_F(WholeHome, ANewOfferFollowsTheRewards) {
  Templates::SetText("screens/RewardsScreen", ReadAsset("templates/screens/RewardsScreen.json"));
  Open();
  ASSERT_TRUE(Storage::User().StoreData().CanShowNewOffers());
  UIScreenManager::SwitchScreen(UIScreenType::Rewards);
  ASSERT_TRUE(world::Await([] { return RewardsScreen::IsRewardScreenOpen(); }));
  AwaitReturn();
  EXPECT_EQ(SelectedTab(), MainNavModules::Store);
}

}  // namespace
