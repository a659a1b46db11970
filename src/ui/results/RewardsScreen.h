#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Pointers.h"

class PendingCase;

// Shows what the player has won.
struct RewardsScreen {
  // For its next opening; no case: only the new level. Whether it sends the rewards.
  static void SetupRewards(engine::Shared<PendingCase>, bool) { engine::NotBuilt("RewardsScreen::SetupRewards"); }
};
