#pragma once
#include <memory>
#include <string>
#include <vector>
#include "engine/core/Callback.h"

// The platform's store, which takes the money for what the game sells. It keeps each payment until the game says that the player
// has got the goods, also when the game ends in between. This platform has no such store: a practice sheet asks in its place, says
// that nothing is charged, and counts a "yes" as paid.
class PlatformStore {
 public:
  enum class Outcome { Paid, Cancelled, Failed };
  struct Payment {
    std::string sku, transaction, receipt;  // the receipt is for the game's server, which checks it with the store
    std::string buyer;                      // as the game has named them; "": it hasn't
  };

  virtual ~PlatformStore() = default;
  // Always answers, once.
  virtual void Buy(const std::string& sku, const std::string& buyer, engine::Callback<Outcome> answer) = 0;
  virtual std::vector<Payment> Unfinished() const = 0;  // the oldest first
  virtual void Finish(const std::string& transaction) = 0;

  static PlatformStore& Instance();
  static void Use(std::shared_ptr<PlatformStore> other);  // until the game begins anew
};
