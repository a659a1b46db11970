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
  // What the server says about the case: it needs a slot, or can be opened at once. The game only stores this: caseType decides.
  // CaseInSlot: the case is already in a slot. Unknown: the server has sent no category that the game knows.
  ENUM_IN_CLASS(PendingCategory, CaseInSlot = -1, Unknown = -1, slot = 0, free, instant)

  // caseID: if no case has this id, the first case of the type is used. origin: how the player got the case, which is stored in
  // `Case`; if it is NotSet, league and type determine it.
  PendingCase(std::string pendingID, PendingCategory category, const std::string& leagueID, const std::string& caseID,
      eCaseType caseType, CaseOrigin origin = CaseOrigin::NotSet);

  // ---- as requested
  const std::string PendingID;  // assigned by the server; UserCaseData::idInSlot for a case in a slot
  const PendingCategory Category;
  const std::string specificCaseID;  // "": any case of the type
  const std::string caseLeague;      // id of the league in which it was won; "": none
  const eCaseType caseType;

  // ---- as found in the data sheets
  // The row that all cases of this kind share: each new case overwrites its caseOrigin. Null if this version of the game doesn't
  // have such a case.
  const Row<DCase> Case;
  const Row<DVersusLeague> CaseLeague;  // null: none

  Row<DVersusBonus> CaseLeagueBonus() const;  // null: none

  // Returns true if the case was created with the same id and type.
  bool IsCaseIdentical(const std::string& caseID, eCaseType type) const { return type == caseType && caseID == specificCaseID; }

  // ---- contents: drawn by the game when the case is opened, unless the server has chosen them
  void GenerateCaseRewards();                      // draws the contents at random
  void SetContents(const engine::Value& items);    // items: the server's choice
  engine::Shared<RewardData> GeneratedRewardData;  // null until one of these functions is called
  bool HasGenerated = false;                       // true if the server has chosen the contents
};
