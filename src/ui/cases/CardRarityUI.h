#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/Enums.h"

// A number of cards of one rarity; without a number, the chance of such cards.
class CardRarityUI : public engine::RectPart {
 public:
  void Init(int count, eRarity rarity);  // a count below 1 hides the number
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Image> icon;
  engine::Ref<engine::TextLabel> rarityLabel, countLabel;
};
