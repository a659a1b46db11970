#include "game/meta/cases/PendingRewards.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"

engine::Static<PendingRewards> PendingRewards::Current;
engine::Static<engine::Event<>> PendingRewards::OnRewardsAdded;

void PendingRewards::SetupRewards(engine::Shared<PendingCase> pending, PendingRewardsOptions options) {
  // Doesn't reset raceCase and target.
  Current.openedCase = nullptr;
  Current.rewards = nullptr;
  Current.bonus = nullptr;
  Current.sendToServer = false;
  if (!pending) return;
  Current.openedCase = pending->Case;
  Current.rewards = pending->GeneratedRewardData;
  Current.bonus = pending->CaseLeagueBonus();
  Current.sendToServer = options.sendRewards;
  Cases().RemovePendingInstantCase(pending);
}

void PendingRewards::OpenWithNavigationTarget(UIScreenType next, const ScreenSwitchOptions& options) {
  const UIScreenType current = UIScreenManager::CurrentScreen();
  Current.target = next == current ? UIScreenType::None : next;
  if (current == UIScreenType::Rewards) OnRewardsAdded();
  else UIScreenManager::SwitchScreen(UIScreenType::Rewards, options);
}
