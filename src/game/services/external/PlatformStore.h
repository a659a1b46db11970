#pragma once
#include <memory>
#include <string>
#include <vector>
#include "engine/core/Callback.h"

// The platform's store, which takes the payments for what the game sells. It keeps each payment until the game calls Finish, when
// the player has received the goods, even if the game ends in between. This platform has no such store: a practice sheet takes its
// place, says that nothing is charged, and treats a confirmation as a payment.
class PlatformStore {
 public:
  enum class Outcome { Paid, Cancelled, Failed };
  struct Payment {
    std::string sku;          // the store's code for the product
    std::string transaction;  // id of the payment
    std::string receipt;      // proof of purchase, which the game's server checks with the store
    std::string buyer;        // the buyer that was passed to Buy; "" if there was none
  };

  virtual ~PlatformStore() = default;
  // Starts a purchase. The callback is always called, exactly once. buyer: any text, which Unfinished returns with the payment. The
  // game passes its server and player, so that nobody else gets the goods (src/ui/store/Purchases.cpp).
  virtual void Buy(const std::string& sku, const std::string& buyer, engine::Callback<Outcome> callback) = 0;
  virtual std::vector<Payment> Unfinished() const = 0;  // the oldest first
  virtual void Finish(const std::string& transaction) = 0;

  static PlatformStore& Instance();
  static void SetInstance(std::shared_ptr<PlatformStore> instance);  // replaces the instance until the game restarts
};
