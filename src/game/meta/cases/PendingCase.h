#pragma once
#include "game/data/store/DCase.h"

class DVersusBonus;
class DVersusLeague;
class RewardData;
namespace engine {
class Value;
}

// A case that the player has won and not opened: it waits, lies in a slot, or its contents are about to be shown.
class PendingCase {
 public:
  ENUM_IN_CLASS(PendingCategory, CaseInSlot = -1, Unknown = -1, slot = 0, free, instant)

  // Without a case of that id it is the first one of the type. Says of the case where it comes from.
  PendingCase(std::string pendingID, PendingCategory category, const std::string& leagueID, const std::string& caseID,
      eCaseType caseType, CaseOrigin origin = CaseOrigin::NotSet);

  const std::string PendingID;  // the server's
  const PendingCategory Category;
  const std::string specificCaseID, caseLeague;  // as asked for; may be ""
  const eCaseType caseType;
  const Row<DCase> Case;                           // none: the sheets don't know it
  const Row<DVersusLeague> CaseLeague;             // in which it was won; may be none
  bool HasGenerated = false;                       // the server has chosen the contents
  engine::Shared<RewardData> GeneratedRewardData;  // none: not known yet

  bool IsCaseIdentical(const std::string& caseID, eCaseType type) const { return type == caseType && caseID == specificCaseID; }
  Row<DVersusBonus> CaseLeagueBonus() const;
  void GenerateCaseRewards();                    // draws them
  void SetContents(const engine::Value& items);  // as the server has chosen them
};
