#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/Enums.h"

// So many cards of one rarity; without a number, the chance of some.
class CardRarityUI : public engine::RectPart {
 public:
  void Init(int count, eRarity rarity);  // below 1: no number
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Image> icon;
  engine::Ref<engine::TextLabel> rarityLabel, countLabel;
};
