#pragma once
#include "data/races/DGameMode.h"
#include "meta/versus/DVersus.h"
#include "engine/core/NotBuilt.h"

class VersusInfo;

// How far the player is, and the race that runs.
class UserProgressData {
 public:
  ::eGameMode eGameMode = ::eGameMode::None;           // of the race that runs, or of the last one

  int extendersUsed = 0;                               // in this race
  std::vector<int> GetCheckpointCash() const { return engine::NotBuilt("UserProgressData::GetCheckpointCash"), std::vector<int>(); }
  bool TryAwardRaceCash(int, const char*) { return engine::NotBuilt("UserProgressData::TryAwardRaceCash"); }
  float GetChallengeScore() const { return engine::NotBuilt("UserProgressData::GetChallengeScore"), -1; }              // -1: no challenge
  int GetRaceSeed(Row<DGameMode>) const { return engine::NotBuilt("UserProgressData::GetRaceSeed"), -1; }      // -1: none
  engine::Shared<VersusInfo> GetVersusInfo(Row<DVersus>) const { return engine::NotBuilt("UserProgressData::GetVersusInfo"); }
  int GetLadderRoundProgress(const std::string&) const { return engine::NotBuilt("UserProgressData::GetLadderRoundProgress"); }
};
