#pragma once
#include "game/data/DData.h"
#include "toolkit/widgets/KovraButton.h"

class DVersusBonus;

namespace UI {

// Shows how many per cent more a case contains thanks to the bonus of a league. A press explains how to get a higher bonus.
class CaseLeaguePerksBadge : public engine::RectPart {
 public:
  void SetLeagueBonuses(Row<DVersusBonus> bonus);            // null: the bonus of the player's own league
  float PerksBonusPercentage() const { return percentage; }  // 20 for 20 %
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> percentageLabel;
  engine::Ref<KovraButton> perksButton;
  float percentage = 0;
};

}  // namespace UI
