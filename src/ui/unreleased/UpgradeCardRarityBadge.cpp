/*
 * Shows the rarity of an upgrade card as a coloured icon and name, with the number of cards. The
 * container is hidden at creation, so that Bind can fill it before Reveal makes it visible.
 */
#include "ui/unreleased/UpgradeCardRarityBadge.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(UpgradeCardRarityBadge);

void UpgradeCardRarityBadge::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(m_Container);
  FIELD(m_RarityColorElements);
  FIELD(m_RarityIcon);
  FIELD(m_RarityText);
  FIELD(m_QuantityText);
}

void UpgradeCardRarityBadge::Bind(Row<DRewardable> card, int amount) {
  // Cards without a rarity, such as the card that stands for any rarity, count as common.
  const bool hasRarity = card->rarity >= eRarity::Common && card->rarity <= eRarity::Legendary;
  const eRarity rarity = hasRarity ? card->rarity : eRarity::Common;
  for (auto& element : m_RarityColorElements) element->SetColor(DRewardable::GetRarityColor(rarity));
  m_RarityIcon->SetSprite(DCar::GetCarCardRarityBadgeImage(rarity));
  // The enum value is used as the index of the item, so the order of the sheet must match eRarity.
  m_RarityText->SetText(Norv::Extensions::Trim(UICopy::General_Rarity_Card()->Item(int(rarity))));  // Russian items have blanks
  // With 3 cards the label reads "x3"; with 0 it is hidden.
  m_QuantityText->object->SetActive(amount > 0);
  m_QuantityText->SetText("x" + StringHelpers::FormatValueCommas(amount));
}
