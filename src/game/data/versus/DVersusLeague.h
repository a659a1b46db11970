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
  std::vector<Row<DRace>> races;
  Row<DVersusBonus> bonus;
  std::string prizeCaseType;  // despite the name, the id of the case that players get for reaching the league

  // ---- look
  std::string icon;
  std::string panelBackground;
  engine::Color tabColor{0, 0, 0, 0};

  // ---- what each finishing position wins. These lists begin with the winner.
  std::vector<int> pointsPerPosition;           // respect; negative numbers are lost
  std::vector<std::string> caseIdsPerPosition;  // for "" and "none", caseTypesPerPosition decides
  std::vector<std::string> caseTypesPerPosition;

  struct CaseData {
    eCaseType Type = eCaseType::None;
    Row<DCase> Case;  // null: any case of the type
    bool IsEmpty() const { return !Case && Type == eCaseType::None; }
  };
  std::vector<CaseData> casesPerPosition;  // derived from caseIdsPerPosition and caseTypesPerPosition
  int FinishPositionsTheGiveCases = 0;     // last position that wins a case, from 1; 0: none does

  // Finds the case to request from the server after a race. racePosition: from 1. Returns false if the position wins no case.
  bool TryGetCaseForRacePosition(int racePosition, eCaseType& caseType, Row<DCase>& specificCase) const;
  // Returns the case to show to players. index: of the position, from 0. Returns null if the position wins no case.
  Row<DCase> GetRewardCase(int index) const;

  // ---- its place among the leagues
  int GetIndexOfLeague() const;  // index among the leagues of its versus mode; 0 if the league has no versus mode
  std::string Number() const;    // "League 01"
  static Row<DVersusLeague> GetLeagueByTrackID(const std::string& trackID);  // the league that has the race with this id

  void Init() override { ParseCaseData(); }

  // ---- not used by the game yet: cases for a number of wins, in total or in a row
  int winsCountRequired = 0;
  eCaseType winsCountCase = eCaseType::RunnerUp;
  int winsStreakRequired = 0;
  eCaseType winsStreakCase = eCaseType::RunnerUp;

 private:
  void ParseCaseData();
};
