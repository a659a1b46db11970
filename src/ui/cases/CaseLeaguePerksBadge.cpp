#include "ui/cases/CaseLeaguePerksBadge.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/gameplay/Versus.h"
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
  const std::string number = std::to_string(bonus->bonusSummary);  // per cent
  percentage = float(bonus->bonusSummary);
  percentageLabel->SetText("+" + number + "<sup>%</sup>");
  // The badge may show the bonus of another league. But its tooltip explains how to get a bonus, or a higher one, so there the
  // player's own league counts.
  const auto versus = Storage::User().ProgressData().GetLeagueStanding();
  const bool isInFirstLeague = versus && versus->CurrentLeagueIndex() == 0;
  perksButton->SetTooltipId((isInFirstLeague ? UICopy::Tooltip_League_Perks_Zero() : UICopy::Tooltip_League_Perks_List())->id);
  perksButton->SetTooltipTextParam(number);
}

}  // namespace UI
