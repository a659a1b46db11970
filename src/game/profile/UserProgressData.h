#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/core/OrderedMap.h"
#include "engine/core/Value.h"
#include "game/profile/CurrentRace.h"
#include "game/profile/PlayerEvents.h"
#include "game/profile/ProfileMiscData.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"

// The player's progress in races. Three larger topics are base classes, so that callers can reach all of them as ProgressData():
//   CurrentRace       the chosen race
//   PlayerEvents      the player's state in events, challenges and leagues
//   ProfileMiscData   texts that are synchronised with the server
class UserProgressData : public Storage, public CurrentRace, public PlayerEvents, public ProfileMiscData {
 public:
  using Callback = delegateLoaded;  // takes the call or null, and ErrorCode::SUCCESS or the error

  // ---- skipping a race, for gold or for free
  int64_t SkipExpires() const { return skipExpires; }  // when skipping a race is free again, in ticks
  bool IsSkipFree() const;
  int SkipCost() const;  // gold
  void SpendRaceSkip(Row<DRace> race, const Callback& callback);
  void ParseServerRaceSkipData(Row<DServerCall> item, int error);

  // ---- extending a race that the player would lose, for gold
  int ExtenderCost() const;
  static int CalculateExtenderCost(int baseCost, float increaseMultiplier, int extendCount);

  // ---- ladders: the number of completed races in each round
  int GetLadderRoundProgress(const std::string& roundID) const;
  void ParseLadderProgress(Row<DServerCall> item, int error);                        // all ladders in a response
  void ParseLadderProgress(const engine::Value& data, const std::string& ladderID);  // one ladder
  // A series stores its progress as if it were a ladder.
  void ParseLadderRoundProgress(const engine::Value& data, const std::string& eventID) { ParseLadderProgress(data, eventID); }

  // ---- number of races driven, by type
  std::string FormattedRaceStats();  // "{Race=3,Series=1}"
  void IncrementRaceStats(const std::string& raceType);
  void ParseRaceStats(const engine::Value& data);

  // ---- cash that the current race pays while it is driven, and its event's score (UserProgressDataRace.cpp)
  std::vector<int> GetCheckpointCash() const;  // cash for each checkpoint; empty if the mode pays none
  // Returns true if the cash is paid: a challenge pays up to its cap, a chain event always. caller: for the log.
  bool TryAwardRaceCash(int cash, const char* caller);
  float GetChallengeScore() const;  // the player's best score; -1: no challenge

  void LoadLocalCache() override;
  void DeleteLocalCache() override;

 private:
  void ParseLadderProgressWithRounds(const engine::Value& data);  // data: all ladders, by id
  void LoadRaceStats();

  int freeSkips = 0;                                    // free skips that are left
  int skipsUsed = 0;                                    // skips so far, including free ones; they raise the price
  int64_t skipExpires = 0;                              // when a skip is free again, in ticks; 0: no free skip was used yet
  engine::OrderedMap<std::string, int> ladderProgress;  // by round
  engine::OrderedMap<std::string, int64_t> raceStats;   // by type
  bool raceStatsLoaded = false;
};
