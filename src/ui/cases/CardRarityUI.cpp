#include "ui/cases/CardRarityUI.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/ui/Copy/General.h"

using namespace engine;

REGISTER(CardRarityUI);

void CardRarityUI::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(icon);
  FIELD(rarityLabel);
  FIELD(countLabel);
}

void CardRarityUI::Init(int count, eRarity rarity) {
  const bool isKnown = rarity >= eRarity::Common && rarity <= eRarity::Legendary;
  object->SetActive(isKnown);
  if (!isKnown) return;

  countLabel->object->SetActive(count > 0);
  countLabel->SetText("x" + std::to_string(count));
  // Singular for one card, and without a number, for the rarity itself: "Rare". Plural for several cards: "Rares".
  rarityLabel->SetText((count < 2 ? UICopy::General_Rarity() : UICopy::General_Rarity_Plural())->Item(int(rarity)));
  icon->SetSprite(DCar::GetCarCardRarityBadgeImage(rarity));
}
