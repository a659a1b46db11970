#include "ui/cases/CaseLeaguePerksBadge.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Tooltip.h"
#include "game/data/versus/DVersusBonus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"

using namespace engine;

namespace UI {

REGISTER(CaseLeaguePerksBadge);

void CaseLeaguePerksBadge::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(percentageLabel);
  FIELD(perksButton);
}

void CaseLeaguePerksBadge::SetLeagueBonuses(Row<DVersusBonus> bonus) {
  if (!bonus) bonus = DVersusBonus::GetPlayerVersusBonus();
  percentage = float(bonus->bonusSummary);
  const std::string percentageText = std::to_string(bonus->bonusSummary);
  percentageLabel->SetText("+" + percentageText + "<sup>%</sup>");

  // Players in the first league have no bonus. For them, the tooltip explains how to get one, even if the badge shows the bonus of
  // another league.
  const auto standing = Storage::User().ProgressData().GetLeagueStanding();
  const bool isInFirstLeague = standing && standing->CurrentLeagueIndex() == 0;
  perksButton->SetTooltipId((isInFirstLeague ? UICopy::Tooltip_League_Perks_Zero() : UICopy::Tooltip_League_Perks_List())->id);
  perksButton->SetTooltipTextParam(percentageText);
}

}  // namespace UI
