#pragma once
#include "engine/core/Maths.h"
#include "game/race/modes/DGameMode.h"

class DLadder;

// A round of a ladder: races that unlock one after the other. It derives from DGameMode only for its races and its name; the game
// mode of these races is the ladder. The server stores the player's progress. Indices count from 0 and numbers from 1, both within
// the round.
class DLadderRound : public DGameMode {
 public:
  float unlocksAfter = 0;  // not used: each round opens when the time of the previous one is over
  Row<DLadder> ladder;     // the ladder that contains this round

  int GetProgress() const;  // number of completed races as the server has stored it
  int RoundIndex();
  int GetRaceNumber(Row<DRace> race) const { return GetRaceIndex(race) + 1; }
  int GetRaceIndex(Row<DRace> race) const;                                       // -1 if not found
  Row<DRace> GetLastCompletedRace() const { return RaceAt(GetProgress() - 1); }  // the first race if none is completed
  Row<DRace> GetNextRace() const { return RaceAt(GetProgress()); }               // the last race if all are completed
  int GetNumberCompletedRaces() const { return engine::Clamp(GetProgress(), 0, int(races.size())); }
  bool IsRaceUnlocked(Row<DRace> race);  // depends on the round, the previous races and the player's level
  bool AreAllRacesComplete() const { return GetProgress() >= int(races.size()); }
  Row<DCase> GetRoundReward() const;  // the case for winning the last race; null if there is none

  bool IsRaceCompleted(Row<DRace> race) override;  // false for a race of another round

  // ---- not called by the game yet
  bool WasGameModeJustCompleted(Row<DRace> raceWon) override { return GetRaceNumber(raceWon) >= int(races.size()); }
  int GetNextRaceNumber() const { return engine::Clamp(GetProgress() + 1, 0, int(races.size())); }

 private:
  Row<DRace> RaceAt(int index) const { return races.empty() ? nullptr : races[engine::Clamp(index, 0, int(races.size()) - 1)]; }
};
