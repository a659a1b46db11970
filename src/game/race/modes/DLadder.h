#pragma once
#include <string>
#include <vector>
#include "game/race/modes/DLadderRound.h"

// Races that unlock one after the other, optionally grouped in rounds. Indices count from 0 and numbers from 1, both across all
// rounds. A function named "…Progress" returns the number of completed races, or the index of the current round.
class DLadder : public DGameMode {
 public:
  std::vector<Row<DLadderRound>> rounds;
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
  Row<DRace> GetLastCompletedRace() const;  // the first race if none is completed

  // ---- rounds. In a ladder without rounds, rounds are null, their indices 0, and AreAllRoundsComplete checks the races.
  Row<DLadderRound> FindRoundForRace(Row<DRace> race) const;
  int GetRoundsProgress() const;                     // index of the player's current round; the last one once all are completed
  int GetRoundIndex(Row<DLadderRound> round) const;  // -1 if not found
  int GetNumberCompletedRounds() const { return GetRoundsProgress(); }  // the last round never counts, even if it is completed
  bool AreAllRoundsComplete() const;
  virtual bool IsRoundUnlocked(Row<DLadderRound> round) { return GetRoundsProgress() >= GetRoundIndex(round); }

  void SetAsCurrent(Row<DRace> race) override;
  void OnRaceCompletedReturned(Row<DServerCall> item, int error) override;
  bool IsRaceCompleted(Row<DRace> race) override;
  Row<DCopy> GetRaceCopy(Row<DRace> race) override { return race; }  // each race has its own name

  // ---- not called by the game yet
  bool WasGameModeJustCompleted(Row<DRace>) override { return AreAllRoundsComplete(); }
  Row<DRace> FindRaceFromIndex(int index) const;  // null if out of range
  // The round before the current one; the first round if none is completed.
  Row<DLadderRound> GetLastCompletedRound() const { return RoundAt(GetRoundsProgress() - 1); }
  int GetRoundNumber(Row<DLadderRound> round) const { return GetRoundIndex(round) + 1; }
  Row<DLadderRound> GetNextRound() const { return RoundAt(GetRoundsProgress()); }
  int GetNextRoundNumber() const { return engine::Clamp(GetRoundsProgress() + 1, 0, int(rounds.size())); }

 private:
  std::vector<Row<DRace>> AllRaces() const;
  Row<DLadderRound> RoundAt(int index) const {
    return rounds.empty() ? nullptr : rounds[engine::Clamp(index, 0, int(rounds.size()) - 1)];
  }
};
