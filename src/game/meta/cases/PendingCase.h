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
  // As sent by the server. slot: needs a free slot. free, instant: can be opened at once. The others aren't listed as pending: they
  // are in a slot already, or have a category that the game doesn't know.
  ENUM_IN_CLASS(PendingCategory, CaseInSlot = -1, Unknown = -1, slot = 0, free, instant)

  // If no case has caseID, the first one of the type is used. The origin is stored in the case's row, which all cases of the same
  // kind share: the latest one counts. NotSet: it results from league and type.
  PendingCase(std::string pendingID, PendingCategory category, const std::string& leagueID, const std::string& caseID,
      eCaseType caseType, CaseOrigin origin = CaseOrigin::NotSet);

  // ---- as requested
  const std::string PendingID;  // assigned by the server
  const PendingCategory Category;
  const std::string specificCaseID;  // "": any case of the type
  const std::string caseLeague;      // id of the league in which it was won; "": none
  const eCaseType caseType;

  // ---- as found in the data sheets
  const Row<DCase> Case;                // null if this version of the game doesn't have it
  const Row<DVersusLeague> CaseLeague;  // null: none

  // ---- contents
  engine::Shared<RewardData> GeneratedRewardData;  // null: not known yet
  bool HasGenerated = false;                       // true: the server has chosen them; false: the game draws them

  // Returns true if the case was created with the same id and type.
  bool IsCaseIdentical(const std::string& caseID, eCaseType type) const { return type == caseType && caseID == specificCaseID; }
  Row<DVersusBonus> CaseLeagueBonus() const;
  void GenerateCaseRewards();                    // draws the contents at random
  void SetContents(const engine::Value& items);  // items: chosen by the server
};
