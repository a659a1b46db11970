/*
 * Turns a settlement receipt into JSON text within a call's data and back, and hands the pending
 * step to a single taker.
 */
#include "game/race/modes/SettlementReceipt.h"
#include <utility>

using engine::Value;

static constexpr const char* receiptKey = "raceSettlement";  // the receipt is a text in JSON below this key of the section "data"

void SettlementReceipt::AddTo(Value& callData) const {
  // The step is stored as its number, e.g. 3 for Cash, so renumbering the enum would change what
  // stored receipts mean.
  const Value receipt = Value::Map{{"race", raceID}, {"step", int(step)}};
  callData.EditMap()["data"].Set(receiptKey, engine::WriteJson(receipt));
}

std::optional<SettlementReceipt> SettlementReceipt::Find(const Value& data) {
  const std::string& text = data["data"][receiptKey].AsText();
  if (text.empty()) return {};
  try {
    const Value receipt = engine::ReadJson(text);
    return SettlementReceipt{.raceID = receipt["race"].AsText(), .step = SettlementStep(receipt["step"].AsInt())};
  } catch (const std::invalid_argument&) {
    return {};
  }
}

engine::Static<SettlementStep> ReceiptScope::pendingStep{SettlementStep::None};

// Reads and clears in one exchange, so the scope's step can't be taken twice.
SettlementStep ReceiptScope::TakeStep() { return std::exchange(pendingStep.value, SettlementStep::None); }
