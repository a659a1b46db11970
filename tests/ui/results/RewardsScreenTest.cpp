// Rewards that are shown one after another.
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ui/cases/CaseOwner.h"
#include "ui/results/RewardsScreen.h"

using namespace engine;

namespace {

// Puts three cards of this car on the list of pending rewards, as if their case had been opened already.
void SetReward(Row<DCar> car) {
  PendingRewards::Current.rewards = MakeShared<RewardData>();
  PendingRewards::Current.rewards->AddRewards(car.Get(), /*amount=*/3);
  PendingRewards::Current.sendToServer = true;
}

TEST_F(CaseOwner, MoreRewardsCanFollowBeforeTheServerHasAnswered) {
  UseRealTemplate("screens/RewardsScreen");
  SignIn();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  SetReward(Data_Cars::car().civic());
  UIScreenManager::SwitchScreen(UIScreenType::Rewards);
  const auto isFirstRewardBeingSent = [] { return !Data_Common::ServerCalls().profileUpdateInventory()->CanStartCall(); };
  ASSERT_TRUE(world::Await(isFirstRewardBeingSent));
  SetReward(Data_Cars::car().gtx());
  PendingRewards::OpenWithNavigationTarget(UIScreenType::None);  // only tells the screen, which is open, that there are more
  PendingRewards::SetupRewards(nullptr);  // removes them, as the screen does when the player has seen all cards
  UIScreenManager::GetCurrentScreenInstance<RewardsScreen>()->HandleNextButton();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal; }))
      << "the screen waits for ever for the answer about the first rewards";
}

}  // namespace
