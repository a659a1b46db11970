#pragma once
#include <vector>
#include "engine/interface/Graphics.h"
#include "ui/results/RewardableItem.h"

namespace UI {

// Base class of lists of rewards, such as RewardableRow. A derived class creates the tiles and arranges them.
class BaseRewardableManager : public engine::RectPart {
 public:
  using Rewards = std::vector<Row<DRewardable>>;
  void SetupRewards(const Rewards& newRewards, const std::vector<int>& newAmounts);  // newAmounts: one for each reward
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetupRewards(const Rewards& newRewards) { SetupRewards(newRewards, std::vector<int>(newRewards.size(), 1)); }

 protected:
  virtual void SetupRewardItems() = 0;  // shows `rewards` and `amounts`
  engine::Ref<RewardableItem> rewardTemplate;
  std::vector<engine::Ref<RewardableItem>> rewardItems;  // copies of the template
  Rewards rewards;
  std::vector<int> amounts;  // how much of each reward the player gets
};

// A row of tiles, one for each reward. So far, only a demo shows it: see PopupsDemo.cpp.
class RewardableRow : public BaseRewardableManager {
 protected:
  void SetupRewardItems() override;
};

}  // namespace UI
