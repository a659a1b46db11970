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
  std::vector<int> pointsPerPosition;           // respect that each position in a race wins; negative numbers are lost
  std::vector<std::string> caseIdsPerPosition;  // for "" and "none", caseTypesPerPosition decides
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
  // Finds the case to request from the server after a race: a specific one, or else a type. racePosition: from 1. Returns false if
  // the position wins no case.
  bool TryGetCaseForRacePosition(int racePosition, eCaseType& caseType, Row<DCase>& specificCase) const;
  Row<DCase> GetRewardCase(int index) const;  // the case for a position, from 0; null: none
  int GetIndexOfLeague() const;               // index among the leagues of its versus mode; 0 if it belongs to none
  std::string Number() const;                 // "League 01"
  static Row<DVersusLeague> GetLeagueByTrackID(const std::string& trackID);  // the league that has the race with this id

 private:
  void ParseCaseData();
};
