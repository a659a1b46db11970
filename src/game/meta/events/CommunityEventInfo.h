#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "game/meta/events/LiveEventInfo.h"

// One of the top contributors, as listed by the server.
struct CommunityContributor {
  std::string UserDisplayName;
  std::string Country;
  float CommunityContribution = 0;  // in the unit of the event's target
  int64_t ContributorTime = 0;      // unused
  std::string CountryFlag() const;  // name of a sprite
};

// The progress of all players towards their common goal.
class CommunityEventInfo : public LiveEventInfo {
 public:
  explicit CommunityEventInfo(Row<DGameMode> gameMode) : LiveEventInfo(gameMode, "CommunityEventImages") {}
  void ParseServerData(const engine::Value& communityData) override;
  // All players take part without entering, as long as the server sends the event.
  bool IsInProgress() const override { return true; }
  bool HasEnteredEvent() const override { return true; }
  std::string BackupImageIdentifier() const override { return "CommunityEvent"; }

  // ---- what all players have achieved together, in the unit of the target
  int StartTotal() const { return startTotal; }  // at the start of this event
  int CurrentTotal() const { return currentTotal; }
  int Target() const { return target; }
  const std::vector<CommunityContributor>& Contributors() const { return contributors; }
  bool IsValid = true;  // the last server response contained this event

  // ---- not called by the game yet
  const std::string& StringID() const { return stringID; }              // the server's id of the event
  const std::string& SeriesStringID() const { return seriesStringID; }  // id of the series of events to which this one belongs
  int CommunityInstanceID() const { return communityInstanceID; }       // number of this run of the event

 private:
  std::string stringID;
  std::string seriesStringID;
  int communityInstanceID = 0;
  int currentTotal = 0;
  int startTotal = 0;
  int target = 0;
  std::vector<CommunityContributor> contributors;
};
