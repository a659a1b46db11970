#pragma once
#include <vector>
#include "engine/interface/Graphics.h"
#include "ui/results/RewardableItem.h"

namespace UI {

// Base class of reward lists.
class BaseRewardableManager : public engine::RectPart {
 public:
  using Rewards = std::vector<Row<DRewardable>>;
  void SetupRewards(const Rewards& rewardables) { SetupRewards(rewardables, std::vector<int>(rewardables.size(), 1)); }
  void SetupRewards(const Rewards& rewardables, const std::vector<int>& newAmounts);
  void Declare(engine::Declaration& d) override;

 protected:
  virtual void SetupRewardItems() = 0;  // shows rewards and amounts
  engine::Ref<RewardableItem> rewardTemplate;
  std::vector<engine::Ref<RewardableItem>> rewardItems;  // copies of the template
  Rewards rewards;
  std::vector<int> amounts;  // of each reward
};

// A row of rewards.
class RewardableRow : public BaseRewardableManager {
 protected:
  void SetupRewardItems() override;
};

}  // namespace UI
