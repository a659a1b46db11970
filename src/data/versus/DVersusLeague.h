/*
 * Holds the data of one versus league: the points that reach it, the cases for wins and streaks,
 * and what each finishing position brings.
 */
#pragma once
#include "data/DCopy.h"
#include "data/races/DRace.h"
#include "data/versus/DVersusBonus.h"
#include "engine/core/Colour.h"

// A league of versus races.
class DVersusLeague : public DCopy {
 public:
  int pointsToReach = 0;
  int winsCountRequired = 0;
  eCaseType winsCountCase = eCaseType::RunnerUp;
  int winsStreakRequired = 0;
  eCaseType winsStreakCase = eCaseType::RunnerUp;
  std::string icon, panelBackground;
  engine::Colour tabColor{0, 0, 0, 0};
  // One entry for each position, as in the two lists below.
  std::vector<int> pointsPerPosition;
  std::vector<std::string> caseIdsPerPosition;         // "" or "none": the case of the type below
  std::vector<std::string> caseTypesPerPosition;
  std::string prizeCaseType;
  Row<DVersusBonus> bonus;
  std::vector<Row<DRace>> races;
};
