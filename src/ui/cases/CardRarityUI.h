#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/Enums.h"

// A line in the contents of a case: how many cards of a rarity it contains or, without a number, that it may contain some.
class CardRarityUI : public engine::RectPart {
 public:
  void Init(int count, eRarity rarity);  // count 0: without a number
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Image> icon;
  engine::Ref<engine::TextLabel> rarityLabel;
  engine::Ref<engine::TextLabel> countLabel;
};
