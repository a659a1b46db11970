#pragma once
#include "engine/core/Maths.h"
#include "game/race/modes/DGameMode.h"

class DLadder;

// A round of a ladder: races that unlock one after the other. Indices count from 0 and numbers from 1, both within the round. The
// class derives from DGameMode only for its races and its name; the game mode of these races is the ladder.
class DLadderRound : public DGameMode {
 public:
  Row<DLadder> ladder;  // the ladder that contains this round
  int RoundIndex();     // index of this round in the ladder

  // ---- the player's progress, as the server has stored it
  int GetProgress() const;  // number of completed races
  int GetNumberCompletedRaces() const { return engine::Clamp(GetProgress(), 0, int(races.size())); }
  bool AreAllRacesComplete() const { return GetProgress() >= int(races.size()); }

  // ---- a single race
  int GetRaceIndex(Row<DRace> race) const;  // -1 if not found
  int GetRaceNumber(Row<DRace> race) const { return GetRaceIndex(race) + 1; }
  bool IsRaceCompleted(Row<DRace> race) override;  // false for a race of another round
  bool IsRaceUnlocked(Row<DRace> race);            // depends on the round, the previous races and the player's level

  Row<DCase> GetRoundReward() const;  // the case for winning the last race; null if there is none

  // ---- not used by the game yet
  float unlocksAfter = 0;  // each round opens when the time of the previous one is over, whatever this column says
  bool WasGameModeJustCompleted(Row<DRace> raceWon) override { return GetRaceNumber(raceWon) >= int(races.size()); }
  Row<DRace> GetLastCompletedRace() const { return RaceAt(GetProgress() - 1); }  // the first race if none is completed
  Row<DRace> GetNextRace() const { return RaceAt(GetProgress()); }               // the last race if all are completed
  int GetNextRaceNumber() const { return engine::Clamp(GetProgress() + 1, 0, int(races.size())); }

 private:
  // Returns the first or the last race if the index is out of range; null if the round has no races.
  Row<DRace> RaceAt(int index) const { return races.empty() ? nullptr : races[engine::Clamp(index, 0, int(races.size()) - 1)]; }
};
