#pragma once
#include "engine/core/Maths.h"
#include "game/race/modes/DGameMode.h"

class DLadder;

// A round of a ladder: races that open one after another. How many are done, the server says.
class DLadderRound : public DGameMode {
 public:
  float unlocksAfter = 0;
  Row<DLadder> ladder;  // the one that owns it

  int GetProgress() const;  // races done
  int RoundIndex();
  int GetRaceNumber(Row<DRace> race) const { return GetRaceIndex(race) + 1; }
  virtual int GetRaceIndex(Row<DRace> race) const;  // -1: not in it
  virtual Row<DRace> GetLastCompletedRace() const { return RaceAt(GetProgress() - 1); }
  virtual Row<DRace> GetNextRace() const { return RaceAt(GetProgress()); }
  virtual int GetNextRaceNumber() const { return engine::Clamp(GetProgress() + 1, 0, int(races.size())); }
  virtual int GetNumberCompletedRaces() const { return engine::Clamp(GetProgress(), 0, int(races.size())); }
  virtual bool IsRaceUnlocked(Row<DRace> race);
  virtual bool AreAllRacesComplete() const { return GetProgress() >= int(races.size()); }
  virtual Row<DCase> GetRoundReward() const;  // none: it pays no case

  bool IsRaceCompleted(Row<DRace> race) override { return GetRaceIndex(race) < GetProgress(); }
  bool WasGameModeJustCompleted(Row<DRace> raceWon) override { return GetRaceNumber(raceWon) >= int(races.size()); }

 private:
  Row<DRace> RaceAt(int index) const { return races.empty() ? nullptr : races[engine::Clamp(index, 0, int(races.size()) - 1)]; }
};
