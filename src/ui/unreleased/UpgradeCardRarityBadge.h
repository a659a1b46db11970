#pragma once
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/data/store/DRewardable.h"

// Not used by the game yet; --demo popups:rewards shows it. The rarity of an upgrade card, in its colour, and the number of cards.
// Hidden until Reveal.
class UpgradeCardRarityBadge : public engine::RectPart {
 public:
  void Bind(Row<DRewardable> card, int amount);  // an amount below 1 hides the number
  void Reveal() { m_Container->SetActive(true); }
  void AtCreation() override { m_Container->SetActive(false); }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> m_Container;
  std::vector<engine::Ref<engine::Graphic>> m_RarityColorElements;  // these graphics get the colour of the rarity
  engine::Ref<engine::Image> m_RarityIcon;
  engine::Ref<engine::TextLabel> m_RarityText;
  engine::Ref<engine::TextLabel> m_QuantityText;
};
