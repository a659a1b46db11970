/*
 * Finds the bonus of the player's league and applies bonuses to amounts.
 */
#include "game/data/versus/DVersusBonus.h"
#include "game/data/sheets/gameplay/Settings.h"
#include "game/data/sheets/gameplay/VersusBonuses.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"

int DVersusBonus::ConvertBonusAmount(int amount, float bonus) {
  if (!Data_Gameplay::Settings().Globals()->useVersusBonuses) return amount;
  // Rounds down: 15 with a bonus of 0.1 is 16.5 and gives 16.
  return int(std::floor((bonus + 1) * float(amount)));
}

Row<DVersusBonus> DVersusBonus::GetPlayerVersusBonus() {
  // Players without a standing or league, and leagues without a bonus, fall through to the first
  // row.
  const auto standing = Storage::User().ProgressData().GetLeagueStanding();
  const Row<DVersusLeague> league = standing ? standing->CurrentLeague() : nullptr;
  if (league && league->bonus) return league->bonus;
  return Data_Gameplay::VersusBonuses().Item(0);  // the first league's bonus
}
