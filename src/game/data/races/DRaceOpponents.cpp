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

void DRace::SetAsCurrentRace(int seedOverride) {
  if (seedOverride < 0) {
    const UserProgressData& progress = Storage::User().ProgressData();
    const auto event = progress.GetEventInfo<LiveEventInfo>(gameMode);
    if (event) seedOverride = event->Seed();
    else seedOverride = progress.currentMission ? progress.currentMission->Seed() : -1;
  }
  raceSeed = seedOverride;
  SetupOpponents();
  if (gameMode) gameMode->SetAsCurrent(this);
}

Row<DOpponent> DRace::GetOpponent(int index) const {
  const int count = int(opponents.size());
  if (count > 0) {
    const std::string& id = opponents[size_t(WrapIndex(index, count))];
    if (Row<DOpponent> rival = Data_Gameplay::Opponent().Item(id)) return rival;
  }
  return Data_Gameplay::Opponent().Item(0);
}

// All random numbers are drawn from the game's generator in this order, so that a seed reproduces the result.
void DRace::SetupOpponents() {
  const int count = requiredTakedowns > 0 ? requiredTakedowns : numberOfOpponents;
  // Without a seed, both numbers are drawn.
  int firstOpponent = raceSeed;  // index in the list of opponents, which wraps around
  int seed = raceSeed;           // for choosing the opponents' drivers and cars
  if (raceSeed == -1) {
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
