#include "game/meta/cases/PendingRewards.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"

engine::Static<PendingRewards> PendingRewards::Now;
engine::Static<engine::Event<>> PendingRewards::OnMore;

void PendingRewards::SetupRewards(engine::Shared<PendingCase> pending, bool sendRewards) {
  Now.of = pending ? pending->Case : nullptr;
  Now.rewards = pending ? pending->GeneratedRewardData : nullptr;
  Now.bonus = pending ? pending->CaseLeagueBonus() : nullptr;
  Now.sendToServer = pending && sendRewards;
  if (pending) Cases().RemovePendingInstantCase(pending);
}

void PendingRewards::OpenWithNavigationTarget(
    UIScreenType next, bool recordHistory, bool forceTransition, std::any customHistoryTag) {
  const UIScreenType current = UIScreenManager::CurrentScreen();
  Now.target = next == current ? UIScreenType::None : next;
  if (current == UIScreenType::Rewards) OnMore();
  else UIScreenManager::SwitchScreen(UIScreenType::Rewards, forceTransition, recordHistory, std::move(customHistoryTag));
}
