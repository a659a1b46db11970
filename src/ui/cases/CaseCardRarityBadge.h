#pragma once
#include "ui/results/RewardCards.h"

// How rare a card is and, of cards for a car, of which kind the car is. It stays hidden until Reveal.
class CaseCardRarityBadge : public engine::RectPart {
 public:
  void Bind(Row<DRewardable> reward);
  void Reveal();
  void AtCreation() override { container->SetActive(false); }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> container;
  engine::Ref<engine::Image> rarityBadgeIcon, carTypeIcon;
  engine::Ref<engine::TextLabel> rarityText, carTypeText;
};
