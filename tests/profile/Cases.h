#pragma once
#include <string>
#include "game/profile/UserCaseData.h"
#include "tests/profile/Player.h"

// Indices of the case slots in the game; the server counts slots from 1. The player also has two cases outside the slots: one waits
// for a free slot, the other can be opened immediately.
inline constexpr int emptySlot = 0, openingSlot = 1, claimableSlot = 2, waitingSlot = 3;
// Some members are absent or in lower case, which the game has to accept. SlotCaseOrder has 200 rows, and then begins again: after
// 205 cases, the next type is that of the sixth row.
inline constexpr const char* someCases = R"({"slotCaseCount": 205, "missionCaseCount": 3,
  "cases": [{"empty": 1},
            {"caseID": "Rare", "caseType": "rare", "available": 1800003600},
            {"slotNumber": 3, "caseType": "Epic", "available": 1799999999},
            {"caseID": "Common", "caseType": "Common", "caseLeague": "Versus_1v1_League02", "available": 0}],
  "pendingCases": {"p1": {"caseID": "Missions_Rare", "type": "MissionsStar", "category": "instant"},
                   "p2": {"type": "Uncommon", "category": "slot"}}})";

struct Cases : Player {
  static UserCaseData& CaseData() { return User().CaseData(); }
  Cases() { Start(existingPlayer); }
  // Has the game parse this answer. The call is only an example.
  void Receive(const Value& answer) {
    Answer("caseSetPending", answer);
    AwaitSuccess([](auto callback) { CaseData().SetCaseAsPending(eCaseType::Rare, callback); });
    Answer("caseSetPending", "{}");
    server.ForgetCalls();
  }
  // Returns each slot's case, with "…" while it is being opened, and "!" once it can be claimed.
  static std::string Slots() {
    std::string text;
    for (int i = 0; i < 4; ++i) {
      const auto held = CaseData().GetSlotCase(i);
      text += held ? held->Case->id : "-";
      if (CaseData().IsSlotClaimable(i)) text += "!";
      else if (CaseData().IsSlotActive(i)) text += "…";
      text += " ";
    }
    return text;
  }
};
