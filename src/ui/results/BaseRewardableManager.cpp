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
void BaseRewardableManager::SetupRewards(const Rewards& rewardables, const std::vector<int>& newAmounts) {
  rewards = rewardables;
  amounts = newAmounts;
  if (rewardItems.empty()) SetupRewardItems();
}

void RewardableRow::SetupRewardItems() {
  rewardTemplate->object->SetActive(false);
  while (rewardItems.size() < rewards.size())
    rewardItems.push_back(rewardTemplate->object->Copy(rewardTemplate->object->Parent())->Get<RewardableItem>());
}
void RewardableRow::SetupRewards(const Rewards& rewardables, const std::vector<int>& newAmounts) {
  BaseRewardableManager::SetupRewards(rewardables, newAmounts);
  SetupRewardItems();  // adds tiles if there are more rewards than last time
  for (size_t i = 0; i < rewardItems.size(); ++i) {
    rewardItems[i]->object->SetActive(i < rewards.size());
    if (i < rewards.size()) rewardItems[i]->SetupReward(rewards[i], amounts.at(i), /*isNewCar=*/false);
  }
}

}  // namespace UI
