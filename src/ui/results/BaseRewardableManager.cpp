/*
 * Shows a list of rewards as tiles: SetupRewards stores the rewards and amounts, then lets the
 * derived class lay them out from the template.
 */
#include "ui/results/BaseRewardableManager.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

namespace UI {

REGISTER(RewardableRow);

void BaseRewardableManager::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(rewardTemplate);
}

void BaseRewardableManager::SetupRewards(const Rewards& newRewards, const std::vector<int>& newAmounts) {
  rewards = newRewards;
  amounts = newAmounts;
  SetupRewardItems();
}

void RewardableRow::SetupRewardItems() {
  rewardTemplate->object->SetActive(false);
  // Tiles of earlier rewards are used again.
  while (rewardItems.size() < rewards.size())
    rewardItems.push_back(rewardTemplate->object->Copy(rewardTemplate->object->Parent())->Get<RewardableItem>());

  // Goes through all tiles, not just the rewards: after a list of five, a list of three has to
  // hide the last two.
  for (size_t i = 0; i < rewardItems.size(); ++i) {
    const bool isUsed = i < rewards.size();
    rewardItems[i]->object->SetActive(isUsed);
    // at() throws if there are fewer amounts than rewards.
    if (isUsed) rewardItems[i]->SetupReward(rewards[i], amounts.at(i));
  }
}

}  // namespace UI
