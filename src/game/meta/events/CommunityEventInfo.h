#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "game/meta/events/LiveEventInfo.h"

// A recent contribution to a community event, and the player who made it.
struct CommunityContributor {
  std::string UserDisplayName;
  std::string Country;              // code, such as "DE"
  float CommunityContribution = 0;  // in the unit of the event's target
  int64_t ContributorTime = 0;      // not used by the game yet

  std::string CountryFlag() const;  // name of a sprite
};

// An event with a goal that all players reach together: their contributions add up to one total.
class CommunityEventInfo : public LiveEventInfo {
 public:
  explicit CommunityEventInfo(Row<DGameMode> gameMode) : LiveEventInfo(gameMode, "CommunityEventImages") {}
  void ParseServerData(const engine::Value& communityData) override;
  // All players take part without entering, as long as the server sends the event.
  bool IsInProgress() const override { return true; }
  bool HasEnteredEvent() const override { return true; }
  std::string BackupImageIdentifier() const override { return "CommunityEvent"; }

  // ---- what all players have achieved together, in the unit of the target
  int Target() const { return target; }
  int CurrentTotal() const { return currentTotal; }
  int StartTotal() const { return startTotal; }                                           // without the recent contributions
  const std::vector<CommunityContributor>& Contributors() const { return contributors; }  // the recent contributions

  bool IsValid = true;  // the last server response contained this event

  // ---- not called by the game yet
  const std::string& StringID() const { return stringID; }              // the server's id of the event
  const std::string& SeriesStringID() const { return seriesStringID; }  // id of the series to which the event leads
  int CommunityInstanceID() const { return communityInstanceID; }       // number of this run of the event

 private:
  void ParseContributors(const engine::Value::List& entries);

  std::string stringID;
  std::string seriesStringID;
  int communityInstanceID = 0;
  int target = 0;
  int currentTotal = 0;
  int startTotal = 0;
  std::vector<CommunityContributor> contributors;
};
