/*
 * Turns actions in the race's menus into analytics events, and supplies labels that describe the
 * player's current race.
 */
#include "ui/hud/RaceTracking.h"
#include "game/data/races/DRace.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/services/AnalyticsUtilities.h"

namespace UI::RaceTracking {

using Analytics::DimensionIndexes, Analytics::Utilities;

Texts RaceLabels(Texts texts) {
  const Row<DRace> race = Storage::User().ProgressData().currentRace;
  texts.push_back(Utilities::GetDimensionValue(DimensionIndexes::GAME_MODE));
  texts.push_back(Utilities::GetDimensionValue(DimensionIndexes::RACE_MODE));
  // Without a current race the id is empty, so that three parts are added either way: a list with
  // just Extend becomes four texts.
  texts.push_back(race ? race->id : "");
  return texts;
}

void Log(const Texts& category, const Texts& action, const Texts& label, int64_t value) {
  Data_Common::Tracking().Event_GameEngine()->LogEvent({.category = category, .action = action, .label = label, .value = value});
}

}  // namespace UI::RaceTracking
