#pragma once
#include <string>
#include <vector>
#include "game/services/external/PlatformStore.h"

// A store in which each purchase ends at once with the given outcome.
struct TestStore : PlatformStore {
  Outcome outcome = Outcome::Paid;  // of all further purchases
  int purchaseCount = 0;            // includes those that were cancelled or failed
  std::vector<Payment> payments;    // paid, but not yet delivered by the game

  void Buy(const std::string& sku, const std::string& buyer, engine::Callback<Outcome> onAnswer) override {
    ++purchaseCount;
    const std::string transaction = "t" + std::to_string(purchaseCount);
    const std::string receipt = "practice " + sku + " " + transaction;  // the game's own server accepts such receipts
    if (outcome == Outcome::Paid) payments.push_back({sku, transaction, receipt, buyer});
    onAnswer(outcome);
  }
  std::vector<Payment> Unfinished() const override { return payments; }
  void Finish(const std::string& transaction) override {
    std::erase_if(payments, [&](auto& payment) { return payment.transaction == transaction; });
  }
};
