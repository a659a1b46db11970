#pragma once
#include <any>
#include "engine/core/NotBuilt.h"
#include "engine/core/Pointers.h"
#include "ui/framework/UIScreenType.h"

class PendingCase;

// Shows what the player has won.
struct RewardsScreen {
  // For its next opening; no case: only the new level. Whether it sends the rewards.
  static void SetupRewards(engine::Shared<PendingCase>, bool) { engine::NotBuilt("RewardsScreen::SetupRewards"); }
  // The screen that comes after it; whether it is recorded, and whether it opens even in a transition.
  static void OpenWithNavigationTarget(UIScreenType, bool, bool, std::any = {}) { engine::NotBuilt("RewardsScreen::OpenWithNavigationTarget"); }
};
