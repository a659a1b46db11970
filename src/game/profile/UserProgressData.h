#pragma once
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

// How far the player is, and the race that runs.
//   UserProgressData.cpp        skips, ladders, counted races
//   UserProgressDataMisc.cpp    the named texts that the profile and the server keep the same
//   UserProgressDataEvents.cpp  how the player stands in events, challenges and leagues
//   UserProgressDataRace.cpp    what the race that runs pays on its way
class UserProgressData : public Storage {
 public:
  using Callback = delegateLoaded;  // the call or none; -1, or what went wrong

  // ---- the race that runs, or the last one. Game modes, race loader and result screens write it; it isn't stored.
  ::eGameMode eGameMode = ::eGameMode::None;
  Row<DGameMode> currentGameMode, previousGameMode;
  Row<DLadderRound> currentLadderRound;
  Row<DRace> currentRace, previousRace;
  engine::Shared<MissionData> currentMission;
  std::string currentRaceServerID, previousRaceServerID;  // from the answer to the race's start
  bool wasLastRaceFirstWin = false, didWinRaceSinceMenu = false;
  int64_t currentRoundGracePeriodEnds = 0;  // ticks: until then its result counts
  bool raceEndedByGracePeriod = false;
  std::vector<Row<DPowerup>> racePowerups;
  engine::Shared<DGhost> highStakesOpponent;
  bool highStakesSlips = false;
  int highStakesCash = 0;
  std::string highStakesOpponentCar;
  engine::Shared<UserCarData> highStakesUserCarData;
  int extendersUsed = 0;  // in this race
  bool IsServerAwareOfRace() const { return !currentRaceServerID.empty(); }
  bool IsPastRoundGracePeriod() const;

  // ---- what skipping and extending a race costs, in gold
  int64_t SkipExpires() const { return skipExpires; }  // ticks: then skipping is free again
  bool IsSkipFree() const;
  int SkipCost() const;
  void SpendRaceSkip(Row<DRace> race, const Callback& callback);
  void ParseServerRaceSkipData(Row<DServerCall> item, int error);
  int ExtenderCost() const;
  static int CalculateExtenderCost(int baseCost, float increaseMultiplier, int extendCount);

  // ---- ladders: races done, by round
  int GetLadderRoundProgress(const std::string& roundID) const;
  void ParseLadderProgress(Row<DServerCall> item, int error);
  void ParseLadderProgressWithRounds(const engine::Value& data);
  void ParseLadderProgress(const engine::Value& data, const std::string& ladderID);
  void ParseLadderRoundProgress(const engine::Value& data, const std::string& eventID) { ParseLadderProgress(data, eventID); }

  // ---- races driven, by kind
  const std::string& FormattedRaceStats();  // "{Race=3,Series=1}"
  void IncrementRaceStats(const std::string& raceType);
  void ParseRaceStats(const engine::Value& data);

  // ---- miscellaneous data
  void SetMiscData(const std::string& id, const MiscData::Text& data, bool isServerData);
  void SetMiscDataChanged(const std::string& id, const engine::Value& data) { SetMiscData(id, engine::WriteJson(data), false); }
  bool IsRequiredToSendMiscData() const;
  void GetMiscData(engine::Value::Map& callData) const;  // adds what the server doesn't have yet
  void SendMiscDataIfRequired(const Callback& callback);
  void ParseMiscData(Row<DServerCall> item, int error);

  // ---- events, by mode and id; none: the player takes no part
  using Events = engine::OrderedMap<std::string, engine::Shared<EventInfo>>;
  void AddEventInfo(engine::Shared<EventInfo> eventInfo);  // one that is there already stays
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
  engine::Shared<SpecialEventInfo> GetSpecialEventInfo(Row<DGameMode> gameMode) const;
  engine::Shared<ChainEventInfo> GetChainEventInfo(Row<DGameMode> gameMode) const;
  engine::Shared<ChainEventInfo> GetChainEventInfo(const std::string& id) const;
  engine::Shared<CommunityEventInfo> GetCommunityEventInfo(Row<DGameMode> gameMode) const;
  engine::Shared<LeaderboardEventInfo> GetLeaderboardEventInfo(Row<DGameMode> gameMode) const;
  engine::Shared<SpecialEventInfo> GetSpecialEventInfoForCar(Row<DCar> carData) const;  // the one that lends it
  bool HasNewEvent() const;
  bool HasClaimableChallenge() const;
  void CheckSpecialEventsCompletion();
  engine::Shared<SpecialEventInfo> GetSpecialEventClaimedCase() const;
  void ClearCachedChallenges();
  void ClearCachedChainEvents();

  Row<DServerCall> RefreshLiveEvents(const Callback& callback);
  Row<DServerCall> RefreshCommunityEvents(const Callback& callback);
  void RefreshChallenges(const Callback& callback);  // at most every 3 s
  void ParseServerChallengeData(Row<DServerCall> item, int error);
  void ParseServerSpecialEventData(Row<DServerCall> item, int error);
  void ParseServerChainEventData(Row<DServerCall> item, int error);
  void ParseCommunityEventData(Row<DServerCall> item, int error);
  void ParseServerVersusData(Row<DServerCall> item, int error);

  // ---- what the running event says of the race (UserProgressDataRace.cpp)
  std::vector<int> GetCheckpointCash() const;         // by checkpoint; none: the mode pays none
  bool TryAwardRaceCash(int cash, const char* what);  // a challenge pays up to its cap, a chain event always
  float GetChallengeScore() const;                    // the player's best; -1: no challenge

  void LoadLocalCache() override;
  void DeleteLocalCache() override;

 private:
  void LoadRaceStats();
  void SetMiscCache() const;
  void LoadMiscCache();
  void DeleteMiscCache();
  void ParseMiscDataItem(const std::string& id, const MiscData::Text& data, bool isServerData);
  static bool ReportIfFailed(Row<DServerCall> item, int error);  // to the player
  template <class Info, class Sheet>
  void ParseEvents(Sheet& sheet, const std::string& id, const engine::Value& data, const char* kind);
  void GoOnFrom(const Events& before) const;

  int freeSkips = 0, skipsUsed = 0;
  int64_t skipExpires = 0;
  engine::OrderedMap<std::string, int> ladderProgress;  // by round
  engine::OrderedMap<std::string, int64_t> raceStats;   // by kind
  bool raceStatsLoaded = false;
  std::string formattedRaceStats;
  engine::OrderedMap<std::string, engine::Shared<MiscData>> miscData;
  engine::OrderedMap<::eGameMode, Events> events;
  double nextChallengeRefresh = -1;  // s of game time
};
