#pragma once
#include "engine/core/Callback.h"
#include "engine/core/Transform.h"
#include "game/data/store/DPurchase.h"
#include "game/profile/server/DServerCall.h"

// Purchases for money. The platform's store takes the payment, then the game's server grants the goods, once. If the game ends
// before that, they are claimed at the next start.
class Purchases {
 public:
  ENUM_IN_CLASS(Outcome, Paid, Cancelled, Failed)
  using PurchaseCallback = engine::Callback<Row<DPurchase>, Outcome>;

  static void Buy(Row<DPurchase> purchase, const PurchaseCallback& callback);  // takes the payment only; always calls back
  // Requests all goods that are paid for, and adds them to the player's possessions. Coins fly from the origin (null: none fly).
  // Cases and new cars are queued, and the caller opens their screens. The callback gets the last call, or null, and its result.
  static void Claim(const delegateLoaded& callback = {}, engine::Ref<engine::Transform> origin = nullptr);
};
