#pragma once
#include <string>
#include "game/data/store/DCase.h"

class DVersusBonus;
class DVersusLeague;
class RewardData;
namespace engine {
class Value;
}

// A case that the player has won but not opened: it is pending, in a slot, or about to show its contents.
class PendingCase {
 public:
  ENUM_IN_CLASS(PendingCategory, CaseInSlot = -1, Unknown = -1, slot = 0, free, instant)

  // If no case has caseID, the first one of the type is used. Also stores the origin in the case's row; NotSet: the origin results
  // from league and type.
  PendingCase(std::string pendingID, PendingCategory category, const std::string& leagueID, const std::string& caseID,
      eCaseType caseType, CaseOrigin origin = CaseOrigin::NotSet);

  const std::string PendingID;  // assigned by the server
  const PendingCategory Category;
  const std::string specificCaseID, caseLeague;  // as requested; may be ""
  const eCaseType caseType;
  const Row<DCase> Case;                           // null if the sheets don't have it
  const Row<DVersusLeague> CaseLeague;             // in which it was won; may be null
  bool HasGenerated = false;                       // the server has chosen the contents
  engine::Shared<RewardData> GeneratedRewardData;  // null: not known yet

  bool IsCaseIdentical(const std::string& caseID, eCaseType type) const { return type == caseType && caseID == specificCaseID; }
  Row<DVersusBonus> CaseLeagueBonus() const;
  void GenerateCaseRewards();                    // draws the contents at random
  void SetContents(const engine::Value& items);  // the contents chosen by the server
};
