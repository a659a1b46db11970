#pragma once
#include <string>
#include <vector>
#include "game/profile/UserCaseData.h"
#include "tests/profile/Player.h"

// A player without cases, until the test calls Receive.
struct Cases : Player {
  // Cases for most tests, as the server sends them: the cases in the slots, and two pending cases. "p1" can be opened immediately,
  // "p2" needs a slot. Some members are missing or in lower case, which the game has to accept.
  static constexpr const char* someCases = R"({"slotCaseCount": 5, "missionCaseCount": 3,
    "cases": [{"empty": 1},
              {"caseID": "Rare", "caseType": "rare", "available": 1800003600},
              {"slotNumber": 3, "caseType": "Epic", "available": 1799999999},
              {"caseID": "Common", "caseType": "Common", "caseLeague": "Versus_1v1_League02", "available": 0}],
    "pendingCases": {"p1": {"caseID": "Missions_Rare", "type": "MissionsStar", "category": "instant"},
                     "p2": {"type": "Uncommon", "category": "slot"}}})";
  // The slots of someCases. The game counts them from 0, the server from 1.
  enum Slot { emptySlot, openingSlot, claimableSlot, waitingSlot };
  static inline const std::vector<std::string> slotsOfSomeCases{"-", "Rare…", "Epic!", "Common"};  // as Slots() describes them

  Cases() { Start(existingPlayer); }
  static UserCaseData& CaseData() { return User().CaseData(); }
  // Makes the game request any case, and the server answer with these cases.
  void Receive(const Value& answer) {
    Answer("caseSetPending", answer);
    AwaitSuccess([](auto callback) { CaseData().SetCaseAsPending(eCaseType::Rare, callback); });
    Answer("caseSetPending", "{}");  // the test's own requests don't change the cases
    server.ForgetCalls();
  }
  // Describes the case in each slot: "Rare", "Rare…" while it is being opened, "Rare!" once it can be claimed, or "-".
  static std::vector<std::string> Slots() {
    std::vector<std::string> slots;
    for (int i = 0; i < UserCaseData::CaseSlotsMax; ++i) {
      const auto held = CaseData().GetSlotCase(i);
      std::string& text = slots.emplace_back(held ? held->Case->id : "-");
      if (CaseData().IsSlotClaimable(i)) text += "!";
      else if (CaseData().IsSlotActive(i)) text += "…";
    }
    return slots;
  }
};
