#include "core/RandomNorv.h"
#include "game/data/races/DRace.h"
#include "game/data/races/RaceOpponent.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/meta/events/LiveEventInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DGameMode.h"

// Chooses the opponents. All random numbers are drawn from the game's generator in this order, so that a seed reproduces the
// result.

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
    const int wrappedIndex = (index % count + count) % count;
    if (Row<DOpponent> rival = Data_Gameplay::Opponent().Item(opponents[size_t(wrappedIndex)])) return rival;
  }
  return Data_Gameplay::Opponent().Item(0);
}

void DRace::SetupOpponents() {
  const int count = requiredTakedowns > 0 ? requiredTakedowns : numberOfOpponents;
  const int first = raceSeed == -1 ? RandomNorv::RangeWithNewSeed(0, 100) : raceSeed;
  int seed = raceSeed;
  if (seed == -1) {
    RandomNorv::InitState(first);
    seed = RandomNorv::Range(0, 100);
  }
  raceOpponents.resize(std::max(count, 0));
  for (int i = 0; i < count; ++i) {
    Row<DOpponent> rival = GetOpponent(first + i);
    raceOpponents[i] =
        RaceOpponent::BuildRaceOpponent(rival, {.index = i, .racePI = GetIdealPI(), .seed = seed, .isWildCard = IsModeWildCard()});
  }
}
