#pragma once
#include <string>
#include <vector>
#include "game/race/modes/DLadderRound.h"

// Races that unlock one after the other, optionally grouped in rounds. Indices count from 0 and numbers from 1, both across all
// rounds.
class DLadder : public DGameMode {
 public:
  // ---- columns of the data sheet
  std::vector<Row<DLadderRound>> rounds;  // empty if the ladder has only races
  // Conditions that unlock the ladder. Entry i of each list forms one condition: a criterion and its two values. See
  // UnlockCriteriaHelper.
  std::vector<std::string> unlockCriteria;
  std::vector<std::string> unlockValue1;
  std::vector<std::string> unlockValue2;

  void Init() override;
  static Row<DLadder> FindLadderFromID(const std::string& id);  // searches series first, then events; null if not found

  // ---- races
  int GetRaceCount() const { return int(AllRaces().size()); }
  int GetRacesProgress() const;             // number of completed races
  int GetRaceIndex(Row<DRace> race) const;  // -1 if not found
  int GetRaceNumber(Row<DRace> race) const { return GetRaceIndex(race) + 1; }
  Row<DRace> GetLastCompletedRace() const;         // the first race if none is completed
  bool IsRaceCompleted(Row<DRace> race) override;  // false if the ladder doesn't have the race
  void SetAsCurrent(Row<DRace> race) override;     // also makes its round current

  // ---- rounds
  Row<DLadderRound> FindRoundForRace(Row<DRace> race) const;  // null if there is none
  int GetRoundIndex(Row<DLadderRound> round) const;           // -1 if not found; 0 if the ladder has no rounds
  // Index of the round that the player drives now; the last one if all are completed. 0 if the ladder has no rounds.
  int GetRoundsProgress() const;
  int GetNumberCompletedRounds() const { return GetRoundsProgress(); }  // the last round never counts, even if it is completed
  bool AreAllRoundsComplete() const;                                    // if the ladder has no rounds: all races
  virtual bool IsRoundUnlocked(Row<DLadderRound> round) { return GetRoundsProgress() >= GetRoundIndex(round); }

  // ---- not called by the game yet
  bool WasGameModeJustCompleted(Row<DRace>) override { return AreAllRoundsComplete(); }
  Row<DRace> FindRaceFromIndex(int index) const;  // null if out of range
  // The round before the current one; the first round if none is completed.
  Row<DLadderRound> GetLastCompletedRound() const { return RoundAt(GetRoundsProgress() - 1); }
  int GetRoundNumber(Row<DLadderRound> round) const { return GetRoundIndex(round) + 1; }
  Row<DLadderRound> GetNextRound() const { return RoundAt(GetRoundsProgress()); }
  int GetNextRoundNumber() const { return engine::Clamp(GetRoundsProgress() + 1, 0, int(rounds.size())); }

 protected:
  void OnRaceCompletedReturned(Row<DServerCall> call, int error) override;
  Row<DCopy> GetRaceCopy(Row<DRace> race) override { return race; }  // each race has its own name

 private:
  std::vector<Row<DRace>> AllRaces() const;
  // Returns the first or the last round if the index is out of range; null if the ladder has no rounds.
  Row<DLadderRound> RoundAt(int index) const;
};
