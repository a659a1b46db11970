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
    const std::string& opponentId = opponents[size_t(WrapIndex(index, count))];
    if (Row<DOpponent> opponent = Data_Gameplay::Opponent().Item(opponentId)) return opponent;
  }
  return Data_Gameplay::Opponent().Item(0);  // default for an unknown id, or a race without a list
}

namespace {
struct LineUp {
  int firstOpponent;  // index for GetOpponent
  int seed;           // chooses the opponents' drivers and cars
};
}  // namespace

// The same seed gives the same line-up. Without a seed, this draws one of a hundred: the first opponent decides the others.
static LineUp ChooseLineUp(int raceSeed) {
  if (raceSeed != RaceOpponentOptions::NoSeed) return {.firstOpponent = raceSeed, .seed = raceSeed};
  constexpr int lineUpCount = 100;
  const int firstOpponent = RandomNorv::RangeWithNewSeed(0, lineUpCount);
  RandomNorv::InitState(firstOpponent);
  return {.firstOpponent = firstOpponent, .seed = RandomNorv::Range(0, lineUpCount)};
}

void DRace::SetupOpponents() {
  const int count = requiredTakedowns > 0 ? requiredTakedowns : numberOfOpponents;  // each takedown needs an opponent
  const LineUp lineUp = ChooseLineUp(raceSeed);
  raceOpponents.clear();
  for (int i = 0; i < count; ++i) {
    const RaceOpponentOptions options{.index = i, .racePI = GetIdealPI(), .seed = lineUp.seed, .isWildCard = IsModeWildCard()};
    raceOpponents.push_back(RaceOpponent::BuildRaceOpponent(GetOpponent(lineUp.firstOpponent + i), options));
  }
}
