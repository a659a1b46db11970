#pragma once
#include <string>
#include <vector>
#include "engine/core/Color.h"
#include "game/data/DCopy.h"
#include "game/data/races/DRace.h"
#include "game/data/store/DCase.h"
#include "game/data/versus/DVersusBonus.h"

// A league of versus races.
class DVersusLeague : public DCopy {
 public:
  int pointsToReach = 0;  // respect at which this league begins

  // Cases for a number of wins, in total or in a row. Unused.
  int winsCountRequired = 0;
  eCaseType winsCountCase = eCaseType::RunnerUp;
  int winsStreakRequired = 0;
  eCaseType winsStreakCase = eCaseType::RunnerUp;

  std::string icon;
  std::string panelBackground;
  engine::Color tabColor{0, 0, 0, 0};
  std::vector<int> pointsPerPosition;           // respect for each place in a race; below 0: the player loses it
  std::vector<std::string> caseIdsPerPosition;  // "" or "none": the type in caseTypesPerPosition applies
  std::vector<std::string> caseTypesPerPosition;
  std::string prizeCaseType;  // despite the name, the id of the case that players get for reaching the league
  Row<DVersusBonus> bonus;
  std::vector<Row<DRace>> races;

  struct CaseData {
    eCaseType Type = eCaseType::None;
    Row<DCase> Case;
  };
  std::vector<CaseData> casesPerPosition;  // derived from caseIdsPerPosition and caseTypesPerPosition
  int FinishPositionsTheGiveCases = 0;     // last position that wins a case, from 1; 0: none does

  void Init() override { ParseCaseData(); }
  // Positions count from 1 in this function, but from 0 in the next one. For the server: returns a specific case, or a type of
  // which the player gets the next one; false if there is neither.
  bool TryGetCaseForRacePosition(int racePosition, eCaseType& caseType, Row<DCase>& specificCase) const;
  Row<DCase> GetRewardCase(int index) const;  // the case that the player would get now; index 0: for the first place
  int GetIndexOfLeague() const;               // index among the leagues of its versus mode; 0 if it belongs to none
  std::string Number() const;                 // "League 01"
  static Row<DVersusLeague> GetLeagueByTrackID(const std::string& trackID);  // id of one of its races

 private:
  void ParseCaseData();
};
