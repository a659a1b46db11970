#pragma once
#include "game/data/DData.h"
#include "toolkit/widgets/KovraButton.h"

class DVersusBonus;

namespace UI {

// How many more cards a case contains for the player's league, in per cent. A press explains this.
class CaseLeaguePerksBadge : public engine::RectPart {
 public:
  void SetLeagueBonuses(Row<DVersusBonus> bonus);  // null for the player's own
  float PerksBonusPercentage() const { return percentage; }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> percentageLabel;
  engine::Ref<KovraButton> perksButton;
  float percentage = 0;
};

}  // namespace UI
