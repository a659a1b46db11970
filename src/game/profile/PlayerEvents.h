#pragma once
#include <string>
#include "engine/core/OrderedMap.h"
#include "engine/core/Value.h"
#include "game/data/Enums.h"
#include "game/profile/server/DServerCall.h"

class ChainEventInfo;
class ChallengeInfo;
class CommunityEventInfo;
class DCar;
class DGameMode;
class EventInfo;
class LeaderboardEventInfo;
class SpecialEventInfo;
class VersusInfo;

// The player's state in each event: challenges, series ("special events"), chain events, community events and versus leagues. Part
// of UserProgressData. Each event is identified by the row of its game mode, such as Data_Gameplay::Challenges().Daily_Distance().
// Its state comes from the server. Lookups return null if the player doesn't take part.
class PlayerEvents {
 public:
  using Events = engine::OrderedMap<std::string, engine::Shared<EventInfo>>;  // by the id of the row

  const Events& GetEventsOfType(::eGameMode gameMode) const;
  engine::Shared<EventInfo> GetEventInfo(::eGameMode mode, const std::string& ID) const;
  engine::Shared<EventInfo> GetEventInfo(Row<DGameMode> gameMode) const;
  template <class T> engine::Shared<T> GetEventInfo(Row<DGameMode> gameMode) const {
    return std::dynamic_pointer_cast<T>(GetEventInfo(gameMode));
  }
  engine::Shared<ChallengeInfo> GetChallengeInfo(Row<DGameMode> gameMode) const;
  engine::Shared<VersusInfo> GetVersusInfo(Row<DGameMode> gameMode) const;
  // The standing on which unlocks and league bonuses depend. Usually that of races of four drivers, since the menus offer no other
  // versus races. A standing in one-on-one races takes precedence, if the player has one. The leagues of both give the same
  // bonuses.
  engine::Shared<VersusInfo> GetLeagueStanding() const;
  engine::Shared<SpecialEventInfo> GetSpecialEventInfo(Row<DGameMode> gameMode) const;
  engine::Shared<SpecialEventInfo> GetSpecialEventInfoForCar(Row<DCar> carData) const;  // the event that lends the car
  // The series whose case the player has just claimed; null: none.
  engine::Shared<SpecialEventInfo> GetSpecialEventClaimedCase() const;
  engine::Shared<ChainEventInfo> GetChainEventInfo(Row<DGameMode> gameMode) const;
  engine::Shared<ChainEventInfo> GetChainEventInfo(const std::string& id) const;

  bool HasNewEvent() const;  // true if there is an event that the player hasn't looked at
  bool HasClaimableChallenge() const;
  void CheckSpecialEventsCompletion();  // gives out the results of series that have ended, and removes them

  void AddEventInfo(engine::Shared<EventInfo> eventInfo);  // does nothing if there is one for this event
  void RemoveEventInfo(engine::Shared<EventInfo> eventInfo);

  // ---- server calls. These functions inform the player of an error.
  // Ask the server for events and parse them: for all except versus leagues, or only for community events.
  Row<DServerCall> RefreshLiveEvents(const delegateLoaded& callback);
  Row<DServerCall> RefreshCommunityEvents(const delegateLoaded& callback);
  // Read the events of one kind from any response that has them. After an error, the events stay as they are.
  void ParseServerChallengeData(Row<DServerCall> item, int error);
  void ParseServerSpecialEventData(Row<DServerCall> item, int error);
  void ParseServerChainEventData(Row<DServerCall> item, int error);
  void ParseCommunityEventData(Row<DServerCall> item, int error);
  void ParseServerVersusData(Row<DServerCall> item, int error);

  // ---- not called by the game yet
  bool DoesEventDataExist(::eGameMode mode, const std::string& ID) const { return bool(GetEventInfo(mode, ID)); }
  bool DoesEventDataExist(Row<DGameMode> gameMode) const { return bool(GetEventInfo(gameMode)); }
  engine::Shared<CommunityEventInfo> GetCommunityEventInfo(Row<DGameMode> gameMode) const;
  engine::Shared<LeaderboardEventInfo> GetLeaderboardEventInfo(Row<DGameMode> gameMode) const;
  void RefreshChallenges(const delegateLoaded& callback);  // asks the server at most every 3 s
  void ClearCachedChallenges();
  void ClearCachedChainEvents();

 protected:
  void ClearEvents() { events.clear(); }

 private:
  template <class Info, class Sheet>
  void ParseEvent(Sheet& sheet, const std::string& id, const engine::Value& data, const char* eventType);
  // Copies what the server doesn't know from the events' previous states, such as the cash earned in the running race.
  void CopyLocalState(const Events& previousEvents) const;

  engine::OrderedMap<::eGameMode, Events> events;
  double nextChallengeRefresh = -1;  // s of game time
};
