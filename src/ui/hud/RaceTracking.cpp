#include "ui/hud/RaceTracking.h"
#include "data/races/DRace.h"
#include "data/sheets/common/Tracking.h"
#include "profile/UserData.h"
#include "profile/UserProgressData.h"
#include "services/AnalyticsUtilities.h"

namespace UI {

using Analytics::DimensionIndexes, Analytics::Utilities;

RaceTracking::Texts RaceTracking::Race(Texts texts) {
  const Row<DRace> race = Storage::User().ProgressData().currentRace;
  texts.push_back(Utilities::GetDimensionValue(DimensionIndexes::GAME_MODE));
  texts.push_back(Utilities::GetDimensionValue(DimensionIndexes::RACE_MODE));
  texts.push_back(race ? race->id : "");
  return texts;
}

void RaceTracking::Log(const Texts& category, const Texts& action, const Texts& label, int64_t value) {
  Utilities::SetOrientation();
  Data_Common::Tracking().Event_GameEngine()->LogEvent(category, action, label, value);
}

}  // namespace UI
