#pragma once
#include "ui/results/RewardCards.h"

// The rarity of a card and, for cards of a car, the car's type. Hidden until Reveal.
class CaseCardRarityBadge : public engine::RectPart {
 public:
  void Bind(Row<DRewardable> reward);
  void Reveal();  // unfolds the badge
  void AtCreation() override { container->SetActive(false); }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> container;
  engine::Ref<engine::Image> rarityBadgeIcon;
  engine::Ref<engine::Image> carTypeIcon;
  engine::Ref<engine::TextLabel> rarityText;
  engine::Ref<engine::TextLabel> carTypeText;
};
