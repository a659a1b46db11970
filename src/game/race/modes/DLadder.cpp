/*
 * Derives the state of a ladder from counts of completed races, which Progress() keeps under the
 * id of each round, or of the ladder itself if it has no rounds. Since races unlock in order, a
 * race is completed when its index lies below the count. Indices across the ladder refer to a flat
 * list, rebuilt on each call. Init must run first, because rounds find their ladder through the
 * link it sets.
 */
#include "game/race/modes/DLadder.h"
#include "game/data/sheets/events/LadderEvents.h"
#include "game/data/sheets/series/Series.h"
#include "game/profile/Profile.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"

void DLadder::Init() {
  DGameMode::Init();
  for (Row<DLadderRound> round : rounds) round->ladder = this;
  for (Row<DRace> race : AllRaces()) race->gameMode = this;
}

Row<DLadder> DLadder::FindLadderFromID(const std::string& id) {
  if (Row<DLadder> series = Data_Series::Series().Item(id)) return series;
  return Data_Events::LadderEvents().Item(id);
}

// ---- races

std::vector<Row<DRace>> DLadder::AllRaces() const {
  std::vector<Row<DRace>> allRaces;
  if (rounds.empty()) allRaces = races;
  for (Row<DLadderRound> round : rounds) allRaces.insert(allRaces.end(), round->races.begin(), round->races.end());
  // Indices and counts skip null entries, so callers can dereference each race in the list.
  std::erase(allRaces, nullptr);
  return allRaces;
}

int DLadder::GetRacesProgress() const {
  if (rounds.empty()) return Progress().GetLadderRoundProgress(id);  // stored like that of a single round
  int completedRaces = 0;
  for (Row<DLadderRound> round : rounds) completedRaces += round->GetProgress();
  return completedRaces;
}

int DLadder::GetRaceIndex(Row<DRace> race) const {
  const auto allRaces = AllRaces();
  const auto found = std::ranges::find(allRaces, race);
  return found == allRaces.end() ? -1 : int(found - allRaces.begin());
}

Row<DRace> DLadder::GetLastCompletedRace() const {
  const auto allRaces = AllRaces();
  return allRaces.empty() ? nullptr : allRaces[engine::Clamp(GetRacesProgress() - 1, 0, int(allRaces.size()) - 1)];
}

bool DLadder::IsRaceCompleted(Row<DRace> race) {
  if (!rounds.empty()) {
    // Progress is stored per round, so the race is checked against its own round's count, not the
    // sum.
    const Row<DLadderRound> round = FindRoundForRace(race);
    return round && round->IsRaceCompleted(race);
  }
  const int index = GetRaceIndex(race);
  return index >= 0 && index < GetRacesProgress();
}

void DLadder::SetAsCurrent(Row<DRace> race) {
  DGameMode::SetAsCurrent(race);
  // Null for a ladder without rounds, which clears the round of a ladder driven before.
  Progress().currentLadderRound = FindRoundForRace(race);
}

void DLadder::OnRaceCompletedReturned(Row<DServerCall> call, int error) {
  Storage::User().InventoryData().ParseInventoryItemsChanged(call, error);
  Progress().ParseLadderProgress(call, error);
  // Comes last, so the base class runs after the answer has been parsed for inventory and
  // progress.
  DGameMode::OnRaceCompletedReturned(call, error);
}

// ---- rounds

Row<DLadderRound> DLadder::FindRoundForRace(Row<DRace> race) const {
  for (Row<DLadderRound> round : rounds)
    if (std::ranges::find(round->races, race) != round->races.end()) return round;
  return nullptr;
}

int DLadder::GetRoundIndex(Row<DLadderRound> round) const {
  if (rounds.empty()) return 0;
  for (size_t i = 0; i < rounds.size(); ++i)
    if (rounds[i]->id == round->id) return int(i);
  return -1;
}

int DLadder::GetRoundsProgress() const {
  // Searches from the end, so the latest round with progress decides. If only the first of three
  // rounds is complete, i = 0 gives min(1, 2) = 1; if all are, i = 2 gives min(3, 2) = 2.
  const int last = int(rounds.size()) - 1;
  for (int i = last; i >= 0; --i) {
    if (rounds[i]->AreAllRacesComplete()) return std::min(i + 1, last);
    if (rounds[i]->GetProgress() > 0) return i;
  }
  return 0;
}

bool DLadder::AreAllRoundsComplete() const {
  // GetRoundsProgress can't tell this, since it stops at the last index even before that round is
  // complete.
  return rounds.empty() ? GetRacesProgress() >= GetRaceCount() : rounds.back()->AreAllRacesComplete();
}

Row<DLadderRound> DLadder::RoundAt(int index) const {
  return rounds.empty() ? nullptr : rounds[engine::Clamp(index, 0, int(rounds.size()) - 1)];
}

// ---- not called by the game yet

Row<DRace> DLadder::FindRaceFromIndex(int index) const {
  const auto allRaces = AllRaces();
  return index >= 0 && index < int(allRaces.size()) ? allRaces[index] : nullptr;
}
