#pragma once
#include "engine/core/Static.h"
#include "game/race/modes/RaceRecord.h"

// While a ReceiptScope exists, the next server call that starts gets the receipt of this step, see RaceSettlement: DServerCall
// calls RaceSettlement::AddReceipt before it sends the data, and OnAnswer with the same data when the server has answered.
struct ReceiptScope {
  explicit ReceiptScope(SettlementStep step) { pendingStep = step; }
  ~ReceiptScope() { pendingStep = SettlementStep::None; }
  static engine::Static<SettlementStep> pendingStep;  // None outside of a scope, and once a call has got the receipt
};
