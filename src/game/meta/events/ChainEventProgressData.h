#pragma once
#include <algorithm>
#include "engine/core/EnumNames.h"
#include "engine/core/Value.h"
#include "game/data/events/DChainRace.h"

// The player's scores in one race of a chain event, in metres or takedowns. After each claimed prize, the player drives the chain
// again. Previous: the best score up to the last claimed prize. Current: the best one since then. Best: the best of all.
class ChainEventProgressData {
 public:
  ENUM_IN_CLASS(ProgressState, Current, Completed, Locked)

  ChainEventProgressData(Row<DChainRace> race, const engine::Value& data)
      : race(race),
        previousScore(data["previous"].AsFloat()),
        currentScore(data["current"].AsFloat()),
        bestScore(data["best"].AsFloat()) {}

  Row<DChainRace> Race() const { return race; }  // null if this version of the game doesn't have the race
  ProgressState State() const { return state; }
  void CheckState(bool isCurrent) {  // sets the state from the score; isCurrent: the next race to drive
    if (isCurrent) state = ProgressState::Current;
    else state = IsDriven() ? ProgressState::Completed : ProgressState::Locked;
  }

  float PreviousScore() const { return previousScore; }
  float CurrentScore() const { return currentScore; }  // -1: not driven yet
  float BestScore() const { return bestScore; }
  bool HasPreviousScore() const { return previousScore > 0; }
  bool IsDriven() const { return currentScore > -1; }
  bool IsNewBest() const { return state == ProgressState::Completed && currentScore > std::max(previousScore, 0.f); }

  // ---- not called by the game yet
  // Returns by how much the best score exceeds the current one.
  float GetImprovement() const { return state == ProgressState::Completed ? std::max(bestScore - currentScore, 0.f) : 0; }
  bool HasBestScore() const { return GetImprovement() > 0; }  // true if an earlier score was better than the current one

 private:
  Row<DChainRace> race;
  float previousScore;
  float currentScore;
  float bestScore;
  ProgressState state = ProgressState::Current;
};
