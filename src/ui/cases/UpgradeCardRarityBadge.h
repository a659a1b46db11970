#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/store/DRewardable.h"

// How rare an upgrade card is, in that colour, and how many there are. It stays hidden until Reveal.
class UpgradeCardRarityBadge : public engine::RectPart {
 public:
  void Bind(Row<DRewardable> card, int amount);  // below 1: no number
  void Reveal() { m_Container->SetActive(true); }
  void AtCreation() override { m_Container->SetActive(false); }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> m_Container;
  std::vector<engine::Ref<engine::Graphic>> m_RarityColorElements;
  engine::Ref<engine::Image> m_RarityIcon;
  engine::Ref<engine::TextLabel> m_RarityText, m_QuantityText;
};
