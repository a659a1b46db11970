#include "core/RandomNorv.h"
#include "core/WrapIndex.h"
#include "game/data/races/DRace.h"
#include "game/data/races/RaceOpponent.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/meta/events/LiveEventInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DGameMode.h"

static int SeedOfEventOrMission(Row<DGameMode> gameMode) {
  const UserProgressData& progress = Storage::User().ProgressData();
  if (const auto event = progress.GetEventInfo<LiveEventInfo>(gameMode)) return event->Seed();
  return progress.currentMission ? progress.currentMission->Seed() : RaceOpponentOptions::NoSeed;
}

void DRace::SetAsCurrentRace(int seedOverride) {
  raceSeed = seedOverride < 0 ? SeedOfEventOrMission(gameMode) : seedOverride;
  SetupOpponents();
  if (gameMode) gameMode->SetAsCurrent(this);
}

Row<DOpponent> DRace::GetOpponent(int index) const {
  const int count = int(opponents.size());
  if (count > 0) {
    const std::string& id = opponents[size_t(WrapIndex(index, count))];
    if (Row<DOpponent> rival = Data_Gameplay::Opponent().Item(id)) return rival;
  }
  return Data_Gameplay::Opponent().Item(0);  // default for an unknown id, or a race without a list
}

// The same raceSeed gives the same opponents, since BuildRaceOpponent seeds the game's random generator with it. So the order in
// which random numbers are drawn must stay as it is.
void DRace::SetupOpponents() {
  const int count = requiredTakedowns > 0 ? requiredTakedowns : numberOfOpponents;
  int firstOpponent = raceSeed;  // index in the list of opponents, which wraps around
  int seed = raceSeed;           // for choosing the opponents' drivers and cars
  // Without a seed, the first opponent is drawn, and the seed follows from it.
  if (raceSeed == RaceOpponentOptions::NoSeed) {
    firstOpponent = RandomNorv::RangeWithNewSeed(0, 100);
    RandomNorv::InitState(firstOpponent);
    seed = RandomNorv::Range(0, 100);
  }
  raceOpponents.resize(std::max(count, 0));
  for (int i = 0; i < count; ++i) {
    Row<DOpponent> rival = GetOpponent(firstOpponent + i);
    raceOpponents[i] =
        RaceOpponent::BuildRaceOpponent(rival, {.index = i, .racePI = GetIdealPI(), .seed = seed, .isWildCard = IsModeWildCard()});
  }
}
