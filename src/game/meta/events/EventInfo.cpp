#include "game/meta/events/EventInfo.h"
#include "core/ScopedRandomSeed.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/DateTimeHelpers.h"
#include "game/data/races/DLevel.h"
#include "game/data/sheets/gameplay/Settings.h"
#include "game/race/effects/ColorGradeManager.h"

static int64_t Now() { return UnbiasedTime::Now(); }

int64_t EventInfo::TicksOf(const engine::Value& data, const char* key) {
  return data.Has(key) ? DateTimeHelpers::UnixTimeToTicks(data[key].AsLong()) : 0;
}

// ---- the round

static bool IsSent(int64_t time) { return time > 0; }
static bool HasPassed(int64_t time) { return IsSent(time) && Now() >= time; }

void EventInfo::SetStartEndTimes(int64_t timeStarted, int64_t expires, int64_t nextStarts) {
  constexpr int64_t minute = 60 * engine::Clock::TicksPerSecond;
  startTime = timeStarted;
  timeExpires = expires;
  timeNextStarts = nextStarts;
  lastCheckWasRunning = IsInProgress();
  nextRefresh = Now() + int64_t(Data_Gameplay::Settings().Globals()->dailyAndTournamentRefreshInterval * float(minute));
}

bool EventInfo::HasEnded() const { return HasPassed(timeExpires); }
bool EventInfo::HasNextStarted() const { return HasPassed(timeNextStarts); }
// The server only sends the start time of rounds that have begun.
bool EventInfo::IsInProgress() const { return IsSent(startTime) ? !HasEnded() : HasNextStarted(); }

int64_t EventInfo::TimeRemainingInTicks() const { return IsSent(timeExpires) ? std::max<int64_t>(timeExpires - Now(), 0) : 0; }

// Returns the start of the last tenth of the round; an hour before its end if its start isn't known; 0 if its end isn't known.
int64_t EventInfo::StartOfLastTenth() const {
  constexpr int64_t hour = 3600 * engine::Clock::TicksPerSecond;
  if (!IsSent(timeExpires)) return 0;
  if (!IsSent(startTime)) return timeExpires - hour;
  return startTime + int64_t(double(timeExpires - startTime) * .9);
}
bool EventInfo::ExpiresSoon() const { return HasPassed(StartOfLastTenth()); }

// ---- the round's race

// The weathers that ChooseWeather has drawn and stored in the rows of the races, by race id. All others come from the data sheet,
// and stay.
static engine::Static<std::map<std::string, std::string>> drawnWeathers;

static void RemoveDrawnWeather(DRace& race) {
  const auto drawn = drawnWeathers.find(race.id);
  if (drawn != drawnWeathers.end() && drawn->second == race.colorGradeOverride) race.colorGradeOverride.clear();
}

void EventInfo::SetRace(Row<DRace> to) {
  race = to;
  weather = COLORGRADE_ENVIRONMENT::NONE;
}
void EventInfo::SetRaceAndWeather(int fromSeed) {
  SetRace(GetRaceFromSeed(fromSeed));
  if (!race) return;
  RemoveDrawnWeather(*race);  // removes the weather drawn for the last round
  ChooseWeather(fromSeed, race);
}
void EventInfo::ChooseWeather(int fromSeed, Row<DRace> forRace) {
  if (!forRace->colorGradeOverride.empty()) return;
  weather = GetWeatherFromSeed(fromSeed, forRace);
  forRace->colorGradeOverride = engine::EnumNames<COLORGRADE_ENVIRONMENT>::Of(weather);
  drawnWeathers[forRace->id] = forRace->colorGradeOverride;
}

Row<DRace> EventInfo::GetRaceFromSeed(int fromSeed) {
  if (gameMode->races.empty()) return nullptr;
  const ScopedRandomSeed scopedSeed(fromSeed);
  return gameMode->races[RandomNorv::Range(0, int(gameMode->races.size()))];
}

COLORGRADE_ENVIRONMENT EventInfo::GetWeatherFromSeed(int fromSeed, Row<DRace> forRace) {
  if (!forRace) forRace = GetRaceFromSeed(fromSeed);
  if (!forRace || !forRace->Level()) return COLORGRADE_ENVIRONMENT::NONE;
  const ScopedRandomSeed scopedSeed(fromSeed);
  return ColorGradeManager::RandomGradingFromEnviro(forRace->Level()->environment);
}

void EventInfo::SetEventRaceStarted() {
  timeLastRaceStarted = Now();
  roundOfLastRace = roundNumber;
}

// ---- not called by the game yet

bool EventInfo::IsRoundEndless() const {
  constexpr int64_t day = 24 * 3600 * engine::Clock::TicksPerSecond;
  constexpr int64_t endless = 400 * day;
  return IsInProgress() && (!IsSent(timeExpires) || TimeRemainingInTicks() >= endless);
}

bool EventInfo::RequiresRefresh() const {
  if (isRefreshing) return false;
  const bool hasTimes = startTime || timeExpires || timeNextStarts;
  if (!hasTimes || Now() >= nextRefresh) return true;
  return lastCheckWasRunning ? HasEnded() : HasNextStarted();
}

bool EventInfo::DidEventEndWhileRacing() const {
  if (roundOfLastRace > 0 && roundOfLastRace != roundNumber) return true;  // another round has replaced that of the race
  if (timeLastRaceStarted == 0) return HasEnded();                         // no race was started
  const bool wasInEarlierRound = timeLastRaceStarted < startTime;
  if (wasInEarlierRound && HasNextStarted()) return true;
  const bool startedInTime = timeLastRaceStarted < timeExpires;
  return startedInTime && HasEnded();
}
