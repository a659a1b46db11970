#pragma once
#include "data/races/DGameMode.h"
#include "meta/versus/DVersus.h"
#include "engine/core/NotBuilt.h"

class VersusInfo;

// How far the player is, and the race that runs.
class UserProgressData {
 public:
  ::eGameMode eGameMode = ::eGameMode::None;           // of the race that runs, or of the last one

  engine::Shared<VersusInfo> GetVersusInfo(Row<DVersus>) const { return engine::NotBuilt("UserProgressData::GetVersusInfo"); }
  int GetLadderRoundProgress(const std::string&) const { return engine::NotBuilt("UserProgressData::GetLadderRoundProgress"); }
};
