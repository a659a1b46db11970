#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/core/OrderedMap.h"
#include "engine/core/Value.h"
#include "game/data/Enums.h"
#include "game/profile/MiscData.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"

class ChainEventInfo;
class ChallengeInfo;
class CommunityEventInfo;
class DCar;
class DGameMode;
class DGhost;
class DLadderRound;
class DPowerup;
class DRace;
class EventInfo;
class LeaderboardEventInfo;
class MissionData;
class SpecialEventInfo;
class UserCarData;
class VersusInfo;

// The player's progress, and the current race.
//   UserProgressData.cpp        skips, ladders, race counts
//   UserProgressDataMisc.cpp    texts that are synchronised with the server, see MiscData
//   UserProgressDataEvents.cpp  the player's state in events, challenges and leagues
//   UserProgressDataRace.cpp    cash that the current race pays on the way
class UserProgressData : public Storage {
 public:
  using Callback = delegateLoaded;  // takes the call or null, and ErrorCode::SUCCESS or the error

  // ---- the current race, or the last one. Set by the game modes, the race loader and the result screens; not stored.
  ::eGameMode eGameMode = ::eGameMode::None;
  Row<DGameMode> currentGameMode;
  Row<DGameMode> previousGameMode;
  Row<DLadderRound> currentLadderRound;
  Row<DRace> currentRace;
  Row<DRace> previousRace;
  engine::Shared<MissionData> currentMission;
  std::string currentRaceServerID;  // from the response to the race's start
  std::string previousRaceServerID;
  bool wasLastRaceFirstWin = false;
  bool didWinRaceSinceMenu = false;
  int64_t currentRoundGracePeriodEnds = 0;  // ticks, until which the race's result counts
  bool raceEndedByGracePeriod = false;
  std::vector<Row<DPowerup>> racePowerups;
  // High-stakes races, driven for the opponent's car (highStakesSlips) or for cash. No game mode starts them yet.
  engine::Shared<DGhost> highStakesOpponent;
  bool highStakesSlips = false;
  int highStakesCash = 0;
  std::string highStakesOpponentCar;
  engine::Shared<UserCarData> highStakesUserCarData;
  int extendersUsed = 0;  // in this race
  bool IsServerAwareOfRace() const { return !currentRaceServerID.empty(); }
  bool IsPastRoundGracePeriod() const;

  // ---- cost of skipping and extending a race, in gold
  int64_t SkipExpires() const { return skipExpires; }  // ticks, from which on skipping is free again
  bool IsSkipFree() const;
  int SkipCost() const;
  void SpendRaceSkip(Row<DRace> race, const Callback& callback);
  void ParseServerRaceSkipData(Row<DServerCall> item, int error);
  int ExtenderCost() const;
  static int CalculateExtenderCost(int baseCost, float increaseMultiplier, int extendCount);

  // ---- ladders: completed races, by round
  int GetLadderRoundProgress(const std::string& roundID) const;
  void ParseLadderProgress(Row<DServerCall> item, int error);
  void ParseLadderProgressWithRounds(const engine::Value& data);
  void ParseLadderProgress(const engine::Value& data, const std::string& ladderID);
  void ParseLadderRoundProgress(const engine::Value& data, const std::string& eventID) { ParseLadderProgress(data, eventID); }

  // ---- race counts, by type
  const std::string& FormattedRaceStats();  // "{Race=3,Series=1}"
  void IncrementRaceStats(const std::string& raceType);
  void ParseRaceStats(const engine::Value& data);

  // ---- miscellaneous data
  void SetMiscData(const std::string& id, const std::string& text);  // a local change, which the next server call sends
  void SetMiscDataChanged(const std::string& id, const engine::Value& data) { SetMiscData(id, engine::WriteJson(data)); }
  void SetMiscDataFromServer(const std::string& id, const std::string& text);
  bool IsRequiredToSendMiscData() const;
  void GetMiscData(engine::Value::Map& callData) const;  // adds the data that the server doesn't have yet
  void SendMiscDataIfRequired(const Callback& callback);
  void ParseMiscData(Row<DServerCall> call, int error);

  // ---- events, by mode and id; null: the player doesn't take part
  using Events = engine::OrderedMap<std::string, engine::Shared<EventInfo>>;
  void AddEventInfo(engine::Shared<EventInfo> eventInfo);  // keeps an existing entry
  void RemoveEventInfo(engine::Shared<EventInfo> eventInfo);
  const Events& GetEventsOfType(::eGameMode gameMode) const;
  engine::Shared<EventInfo> GetEventInfo(::eGameMode mode, const std::string& ID) const;
  engine::Shared<EventInfo> GetEventInfo(Row<DGameMode> gameMode) const;
  template <class T> engine::Shared<T> GetEventInfo(Row<DGameMode> gameMode) const {
    return std::dynamic_pointer_cast<T>(GetEventInfo(gameMode));
  }
  bool DoesEventDataExist(::eGameMode mode, const std::string& ID) const { return bool(GetEventInfo(mode, ID)); }
  bool DoesEventDataExist(Row<DGameMode> gameMode) const { return bool(GetEventInfo(gameMode)); }
  engine::Shared<ChallengeInfo> GetChallengeInfo(Row<DGameMode> gameMode) const;
  engine::Shared<VersusInfo> GetVersusInfo(Row<DGameMode> gameMode) const;
  // The standing on which unlocks and league bonuses depend: that of one-on-one races, or else that of races of four, which are the
  // only ones that the menus offer. The leagues of both give the same bonuses.
  engine::Shared<VersusInfo> GetLeagueStanding() const;
  engine::Shared<SpecialEventInfo> GetSpecialEventInfo(Row<DGameMode> gameMode) const;
  engine::Shared<ChainEventInfo> GetChainEventInfo(Row<DGameMode> gameMode) const;
  engine::Shared<ChainEventInfo> GetChainEventInfo(const std::string& id) const;
  engine::Shared<CommunityEventInfo> GetCommunityEventInfo(Row<DGameMode> gameMode) const;
  engine::Shared<LeaderboardEventInfo> GetLeaderboardEventInfo(Row<DGameMode> gameMode) const;
  engine::Shared<SpecialEventInfo> GetSpecialEventInfoForCar(Row<DCar> carData) const;  // the event that lends the car
  bool HasNewEvent() const;
  bool HasClaimableChallenge() const;
  void CheckSpecialEventsCompletion();
  engine::Shared<SpecialEventInfo> GetSpecialEventClaimedCase() const;
  void ClearCachedChallenges();
  void ClearCachedChainEvents();

  Row<DServerCall> RefreshLiveEvents(const Callback& callback);
  Row<DServerCall> RefreshCommunityEvents(const Callback& callback);
  void ParseServerChallengeData(Row<DServerCall> item, int error);
  void ParseServerSpecialEventData(Row<DServerCall> item, int error);
  void ParseServerChainEventData(Row<DServerCall> item, int error);
  void ParseCommunityEventData(Row<DServerCall> item, int error);
  void ParseServerVersusData(Row<DServerCall> item, int error);

  // ---- the current event's rewards and score (UserProgressDataRace.cpp)
  std::vector<int> GetCheckpointCash() const;           // by checkpoint; empty if the mode pays none
  bool TryAwardRaceCash(int cash, const char* caller);  // true if paid: a challenge pays up to its cap, a chain event always
  float GetChallengeScore() const;                      // the player's best score; -1: no challenge

  void LoadLocalCache() override;
  void DeleteLocalCache() override;

  // ---- not called by the game yet
  void RefreshChallenges(const Callback& callback);  // at most every 3 s

 private:
  void LoadRaceStats();
  void SetMiscCache() const;
  void LoadMiscCache();
  void DeleteMiscCache();
  MiscData& MiscDataItem(const std::string& id);                           // creates it if necessary
  void ParseMiscDataItem(const std::string& id, const std::string& text);  // passes the text to the part that owns it
  static bool ReportIfFailed(Row<DServerCall> item, int error);            // shows the error to the player
  template <class Info, class Sheet>
  void ParseEvents(Sheet& sheet, const std::string& id, const engine::Value& data, const char* eventType);
  void CopyLocalState(const Events& previousEvents) const;

  int freeSkips = 0;
  int skipsUsed = 0;
  int64_t skipExpires = 0;                              // ticks
  engine::OrderedMap<std::string, int> ladderProgress;  // by round
  engine::OrderedMap<std::string, int64_t> raceStats;   // by type
  bool raceStatsLoaded = false;
  std::string formattedRaceStats;
  engine::OrderedMap<std::string, engine::Shared<MiscData>> miscData;
  engine::OrderedMap<::eGameMode, Events> events;
  double nextChallengeRefresh = -1;  // s of game time
};
