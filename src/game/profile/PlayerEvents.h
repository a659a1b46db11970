#pragma once
#include <string>
#include <vector>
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
// Its state comes from the server. Lookups return null if the server has sent none.
class PlayerEvents {
 public:
  // ---- any event
  using Events = engine::OrderedMap<std::string, engine::Shared<EventInfo>>;  // by the id of the row
  const Events& GetEventsOfType(eGameMode gameMode) const;
  engine::Shared<EventInfo> GetEventInfo(eGameMode mode, const std::string& ID) const;
  engine::Shared<EventInfo> GetEventInfo(Row<DGameMode> gameMode) const;
  template <class T> engine::Shared<T> GetEventInfo(Row<DGameMode> gameMode) const {
    return std::dynamic_pointer_cast<T>(GetEventInfo(gameMode));
  }
  bool HasNewEvent() const;                                // true if there is an event that the player hasn't looked at
  void AddEventInfo(engine::Shared<EventInfo> eventInfo);  // does nothing if there is one for this event
  void RemoveEventInfo(engine::Shared<EventInfo> eventInfo);

  // ---- challenges and chain events
  engine::Shared<ChallengeInfo> GetChallengeInfo(Row<DGameMode> gameMode) const;
  bool HasClaimableChallenge() const;
  engine::Shared<ChainEventInfo> GetChainEventInfo(Row<DGameMode> gameMode) const;
  engine::Shared<ChainEventInfo> GetChainEventInfo(const std::string& id) const;

  // ---- series
  engine::Shared<SpecialEventInfo> GetSpecialEventInfo(Row<DGameMode> gameMode) const;
  engine::Shared<SpecialEventInfo> GetSpecialEventInfoForCar(Row<DCar> carData) const;  // the series that lends the car
  engine::Shared<SpecialEventInfo> GetSpecialEventClaimedCase() const;  // the series whose case the player has just claimed
  void CheckSpecialEventsCompletion();  // gives out the results of series that have ended, and removes them

  // ---- community events and versus
  engine::Shared<CommunityEventInfo> GetCommunityEventInfo(Row<DGameMode> gameMode) const;
  engine::Shared<VersusInfo> GetVersusInfo(Row<DGameMode> gameMode) const;
  // Returns the standing on which unlocks and league bonuses depend: usually that of races of four drivers, since the menus offer
  // no other versus races. A standing in one-on-one races takes precedence, if the player has one. The leagues of both give the
  // same bonuses.
  engine::Shared<VersusInfo> GetLeagueStanding() const;

  // ---- server calls and responses. These functions inform the player of an error.
  Row<DServerCall> RefreshLiveEvents(const delegateLoaded& callback);       // fetches all events except versus leagues
  Row<DServerCall> RefreshCommunityEvents(const delegateLoaded& callback);  // fetches only community events
  // Each of these reads the events of one kind from any response that has them. After an error, the events stay as they are.
  void ParseServerChallengeData(Row<DServerCall> item, int error);
  void ParseServerSpecialEventData(Row<DServerCall> item, int error);
  void ParseServerChainEventData(Row<DServerCall> item, int error);
  void ParseCommunityEventData(Row<DServerCall> item, int error);
  void ParseServerVersusData(Row<DServerCall> item, int error);

  // ---- not called by the game yet
  bool DoesEventDataExist(eGameMode mode, const std::string& ID) const { return bool(GetEventInfo(mode, ID)); }
  bool DoesEventDataExist(Row<DGameMode> gameMode) const { return bool(GetEventInfo(gameMode)); }
  engine::Shared<LeaderboardEventInfo> GetLeaderboardEventInfo(Row<DGameMode> gameMode) const;
  void RefreshChallenges(const delegateLoaded& callback);  // asks the server at most every 3 s
  void ClearCachedChallenges();
  void ClearCachedChainEvents();

 protected:
  void ClearEvents() { events.clear(); }

 private:
  // Returns the events of a game mode whose state has the type Info. The list stays valid if events are added or removed.
  template <class Info> std::vector<engine::Shared<Info>> ListEvents(eGameMode mode) const;
  template <class Info, class Sheet>
  void ParseEvent(Sheet& sheet, const std::string& id, const engine::Value& data, const char* eventType);
  // Copies what the server doesn't know from the events' previous states, such as the cash earned in the running race.
  void CopyLocalState(const Events& previousEvents) const;

  engine::OrderedMap<eGameMode, Events> events;
  double nextChallengeRefresh = 0;  // s of game time; for RefreshChallenges
};
