/*
 * Hands the contents of a case to the rewards screen through `Current`: SetupRewards fills it,
 * then OpenWithNavigationTarget sets the target and opens or notifies the screen.
 */
#include "game/meta/cases/PendingRewards.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"

engine::Static<PendingRewards> PendingRewards::Current;
engine::Static<engine::Event<>> PendingRewards::OnRewardsAdded;

void PendingRewards::SetupRewards(engine::Shared<PendingCase> pending, PendingRewardsOptions options) {
  PendingRewards next;
  next.raceCase = Current.raceCase;
  next.target = Current.target;
  if (pending) {
    next.openedCase = pending->Case;
    // Takes the pointer as it is now, so the contents have to be drawn or set before this call.
    next.rewards = pending->GeneratedRewardData;
    next.bonus = pending->CaseLeagueBonus();
    next.sendToServer = options.sendRewards;
  }
  Current = next;
  if (pending) Cases().RemovePendingInstantCase(pending);
}

void PendingRewards::OpenWithNavigationTarget(UIScreenType next, const ScreenSwitchOptions& options) {
  const UIScreenType current = UIScreenManager::CurrentScreen();
  // Has to be set before the screen opens or the event is raised, since the screen reads it from
  // `Current`.
  Current.target = next == current ? UIScreenType::None : next;
  if (current == UIScreenType::Rewards) OnRewardsAdded();
  else UIScreenManager::SwitchScreen(UIScreenType::Rewards, options);
}
