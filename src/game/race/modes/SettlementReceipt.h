#pragma once
#include <optional>
#include <string>
#include "engine/core/Static.h"
#include "game/race/modes/SettlementRecord.h"

// States which step of reporting a race a server call has done. The call carries the receipt, and the server stores it in the
// player's profile together with the changes by the call. If the answer is lost, the profile tells whether the step has arrived.
struct SettlementReceipt {
  std::string raceID;
  SettlementStep step;

  void AddTo(engine::Value& callData) const;
  // Reads the receipt from the data of a call or from the player's profile. Empty if there is none, or if it is damaged.
  static std::optional<SettlementReceipt> Find(const engine::Value& data);
};

// While a ReceiptScope exists, the next server call that starts gets the receipt of this step: see RaceSettlement::AddReceipt.
class ReceiptScope {
 public:
  explicit ReceiptScope(SettlementStep step) { pendingStep = step; }
  ~ReceiptScope() { pendingStep = SettlementStep::None; }
  static SettlementStep TakeStep();  // returns None outside of a scope, and after the first call in a scope

 private:
  static engine::Static<SettlementStep> pendingStep;
};
