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
  int64_t SkipExpires() const { return skipExpires; }  // when a skip is free again, in ticks
  bool IsSkipFree() const;
  int SkipCost() const;  // gold
  void SpendRaceSkip(Row<DRace> race, const Callback& callback);
  void ParseServerRaceSkipData(Row<DServerCall> item, int error);

  // ---- extending a race that the player would lose, for gold
  int ExtenderCost() const;
  // extendCount: previous extensions, each of which multiplies the price
  static int CalculateExtenderCost(int baseCost, float increaseMultiplier, int extendCount);

  // ---- ladders: races that unlock one after the other, in rounds. A series stores its progress in the same way.
  int GetLadderRoundProgress(const std::string& roundID) const;                      // number of completed races
  void ParseLadderProgress(Row<DServerCall> item, int error);                        // all ladders in a response
  void ParseLadderProgress(const engine::Value& data, const std::string& ladderID);  // one ladder
  void ParseLadderRoundProgress(const engine::Value& data, const std::string& eventID) { ParseLadderProgress(data, eventID); }

  // ---- number of races driven, by type
  std::string FormattedRaceStats() const;  // "{Race=3,Series=1}"
  void IncrementRaceStats(const std::string& raceType);
  void ParseRaceStats(const engine::Value& data);

  // ---- the event to which the current race belongs (UserProgressDataRace.cpp)
  std::vector<int> GetCheckpointCash() const;  // cash for each checkpoint; empty if the event pays none
  // Adds the cash to the event. Returns false if it pays nothing, or if a challenge has reached its maximum.
  bool TryAwardRaceCash(int cash);
  float GetChallengeScore() const;  // the player's best score; -1: the race isn't part of a challenge

  void LoadLocalCache() override;
  void DeleteLocalCache() override;

 private:
  int freeSkips = 0;                                    // free skips that are left
  int skipsUsed = 0;                                    // including free skips
  int64_t skipExpires = 0;                              // ticks
  engine::OrderedMap<std::string, int> ladderProgress;  // by round
  engine::OrderedMap<std::string, int64_t> raceStats;   // by type
};
