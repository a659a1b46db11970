#include "game/meta/cases/PendingRewards.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"

engine::Static<PendingRewards> PendingRewards::Current;
engine::Static<engine::Event<>> PendingRewards::OnRewardsAdded;

void PendingRewards::SetupRewards(engine::Shared<PendingCase> pending, PendingRewardsOptions options) {
  Current.openedCase = pending ? pending->Case : nullptr;
  Current.rewards = pending ? pending->GeneratedRewardData : nullptr;
  Current.bonus = pending ? pending->CaseLeagueBonus() : nullptr;
  Current.sendToServer = pending && options.sendRewards;
  if (pending) Cases().RemovePendingInstantCase(pending);
}

void PendingRewards::OpenWithNavigationTarget(UIScreenType next, const ScreenSwitchOptions& options) {
  const UIScreenType current = UIScreenManager::CurrentScreen();
  Current.target = next == current ? UIScreenType::None : next;
  if (current == UIScreenType::Rewards) OnRewardsAdded();
  else UIScreenManager::SwitchScreen(UIScreenType::Rewards, options);
}
