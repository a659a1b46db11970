#include "game/data/versus/DVersusBonus.h"
#include "game/data/sheets/gameplay/Settings.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/gameplay/VersusBonuses.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"

int DVersusBonus::ConvertBonusAmount(int amount, float bonus) {
  return Data_Gameplay::Settings().Globals()->useVersusBonuses ? int(std::floor((bonus + 1) * float(amount))) : amount;
}

Row<DVersusBonus> DVersusBonus::GetPlayerVersusBonus() {
  if (const auto player = Storage::User().ProgressData().GetLeagueStanding()) {
    Row<DVersusLeague> league = player->CurrentLeague();
    if (!league) league = Data_Gameplay::Versus().Versus_1v1()->leagues.at(0);
    if (league->bonus) return league->bonus;
  }
  return Data_Gameplay::VersusBonuses().Item(0);
}
