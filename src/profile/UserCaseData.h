#pragma once
#include "data/Enums.h"
#include "data/store/DCase.h"
#include "engine/core/NotBuilt.h"
#include "profile/DServerCall.h"
#include "profile/Storage.h"
#include "ui/framework/UIScreenType.h"

// The player's cases: those in the four slots, and those still to be placed or opened.
class UserCaseData : public Storage {
 public:
  ENUM_IN_CLASS(PendingCategory, CaseInSlot = -1, Unknown = -1, slot = 0, free, instant)
  static PendingCategory GetCaseCategory(eCaseType caseType) {
    return caseType == eCaseType::Free ? PendingCategory::free : DCase::IsInstantCase(caseType) ? PendingCategory::instant : PendingCategory::slot;
  }

  eCaseType GetNextSlotCaseType() const { return engine::NotBuilt("UserCaseData::GetNextSlotCaseType"); }
  void ParseCasesData(Row<DServerCall>, int) { engine::NotBuilt("UserCaseData::ParseCasesData"); }
  bool AreAllCaseSlotsFull() const { return engine::NotBuilt("UserCaseData::AreAllCaseSlotsFull"); }
  void SetCaseAsPending(Row<DCase>, const delegateLoaded&) { engine::NotBuilt("UserCaseData::SetCaseAsPending"); }
  void SetCaseAsPending(eCaseType, const delegateLoaded&) { engine::NotBuilt("UserCaseData::SetCaseAsPending"); }
  void SetCaseAsPending(Row<DCase>, const std::string&, const delegateLoaded&) { engine::NotBuilt("UserCaseData::SetCaseAsPending"); }   // of a league
  void SetCaseAsPending(eCaseType, const std::string&, const delegateLoaded&) { engine::NotBuilt("UserCaseData::SetCaseAsPending"); }
  void GoToCaseRevealScreenForCaseRewards(UIScreenType, bool, bool) {  // where to go next; into the history; even in a transition
    engine::NotBuilt("UserCaseData::GoToCaseRevealScreenForCaseRewards");
  }

  void LoadLocalCache() override { engine::NotBuilt("UserCaseData::LoadLocalCache"); }
  void DeleteLocalCache() override { engine::NotBuilt("UserCaseData::DeleteLocalCache"); }
};
