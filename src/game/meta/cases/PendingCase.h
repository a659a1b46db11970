#pragma once
#include <string>
#include "game/data/store/DCase.h"

class DVersusBonus;
class DVersusLeague;
class RewardData;
namespace engine {
class Value;
}

// A case that the player has won and not opened yet, whether or not it has a slot.
class PendingCase {
 public:
  // As sent by the server. slot: the case needs a free slot. free, instant: it can be opened at once. CaseInSlot: it is in a slot
  // already. Unknown: this version of the game doesn't know the category.
  ENUM_IN_CLASS(PendingCategory, CaseInSlot = -1, Unknown = -1, slot = 0, free, instant)

  // caseID: if no case has this id, the first case of the type is used. origin: how the player got the case; if it is NotSet,
  // league and type determine it. The origin is stored in the row of the data sheet, which all cases of the same kind share, so
  // each new case overwrites the previous origin.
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
  bool HasGenerated = false;                       // true if the server has chosen the contents; otherwise, the game draws them

  // Returns true if the case was created with the same id and type.
  bool IsCaseIdentical(const std::string& caseID, eCaseType type) const { return type == caseType && caseID == specificCaseID; }
  Row<DVersusBonus> CaseLeagueBonus() const;
  void GenerateCaseRewards();                    // draws the contents at random
  void SetContents(const engine::Value& items);  // items: chosen by the server
};
