#pragma once
#include "engine/interface/Graphics.h"
#include "ui/results/RewardableItem.h"

namespace UI {

// Base class of reward lists. Creates its tiles when it first gets rewards.
class BaseRewardableManager : public engine::RectPart {
 public:
  using Rewards = std::vector<Row<DRewardable>>;
  void SetupRewards(const Rewards& rewardables) { SetupRewards(rewardables, std::vector<int>(rewardables.size(), 1)); }
  virtual void SetupRewards(const Rewards& rewardables, const std::vector<int>& amounts);
  void Declare(engine::Declaration& d) override;

 protected:
  virtual void SetupRewardItems() = 0;  // creates rewardItems from rewardTemplate
  engine::Ref<RewardableItem> rewardTemplate;
  std::vector<engine::Ref<RewardableItem>> rewardItems;
  Rewards rewards;
  std::vector<int> amounts;
};

// A row of rewards.
class RewardableRow : public BaseRewardableManager {
 public:
  using BaseRewardableManager::SetupRewards;
  void SetupRewards(const Rewards& rewardables, const std::vector<int>& amounts) override;

 protected:
  void SetupRewardItems() override;
};

}  // namespace UI
