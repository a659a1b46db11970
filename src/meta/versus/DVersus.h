#pragma once
#include "data/races/DGameMode.h"
#include "data/versus/DVersusLeague.h"

// Races against other players, in leagues.
class DVersus : public DGameMode {
 public:
  int numberOfOpponents = 0;
  bool fallbackToAI = false;                           // the server may send made-up opponents
  int pointsEnsureAI = 0;                              // below this score they are easy
  std::vector<Row<DVersusLeague>> leagues;
};
