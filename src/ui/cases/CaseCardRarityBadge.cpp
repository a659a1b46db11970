/*
 * Shows a reward's rarity as name, colour and icon, plus the car type if the reward is a car. Bind
 * only fills in the contents, while Reveal switches the container on and unfolds it.
 */
#include "ui/cases/CaseCardRarityBadge.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCar.h"

using namespace engine;

REGISTER(CaseCardRarityBadge);

void CaseCardRarityBadge::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(container);
  FIELD(rarityBadgeIcon);
  FIELD(rarityText);
  FIELD(carTypeIcon);
  FIELD(carTypeText);
}

void CaseCardRarityBadge::Bind(Row<DRewardable> reward) {
  rarityText->SetText(reward->GetRarityName());
  rarityText->SetColor(reward->GetRarityColor());
  rarityBadgeIcon->SetSprite(DCar::GetCarCardRarityBadgeImage(reward->rarity));

  const auto* car = dynamic_cast<const DCar*>(reward.Get());
  carTypeIcon->object->SetActive(car);
  carTypeText->object->SetActive(car);
  if (!car) return;
  carTypeIcon->SetSprite(car->GetCarTypeIcon());
  carTypeText->SetText(car->GetCarTypeCopy()->copy());
}

void CaseCardRarityBadge::Reveal() {
  container->SetActive(true);
  // Finishes an unfold that is still running, since From() takes the present scale as its target
  // and would otherwise stop at a partial width.
  Tween::CompleteAndKillAll(container->Transform());
  Tween::Scale(container->Transform(), {0, 1, 1}, .3f)->From()->SetEase(Ease::OutBack)->SetUnscaled();
}
