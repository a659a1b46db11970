#pragma once
#include "engine/core/Callback.h"
#include "engine/core/Transform.h"
#include "game/data/store/DPurchase.h"
#include "game/profile/server/DServerCall.h"

// What is bought for money. The platform's store takes the payment, then the game's server gives the goods for it, once. What the
// game was ended before is claimed at the next start.
class Purchases {
 public:
  ENUM_IN_CLASS(Outcome, Paid, Cancelled, Failed)
  using Answer = engine::Callback<Row<DPurchase>, Outcome>;

  static void Buy(Row<DPurchase> purchase, const Answer& answer);  // the payment only; always answers
  // Gets everything that is paid for, and shows it: coins fly from the origin (none: nothing flies), cases wait to be opened and
  // cars to be revealed. The last call, or none, and how it ended.
  static void Claim(engine::Ref<engine::Transform> origin, const delegateLoaded& answer);
};
