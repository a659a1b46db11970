#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "game/meta/cases/PendingCase.h"
#include "toolkit/framework/UIScreenManager.h"

// What the screen of rewards shows next, and where it leads afterwards. Whoever sends the player there says it before, or while
// it is open.
struct PendingRewards {
  static void SetupRewards(engine::Shared<PendingCase> pending, bool sendRewards);  // none: nothing more of that case
  static void OpenWithNavigationTarget(UIScreenType next, bool recordHistory, bool forceTransition, std::any customHistoryTag = {});
  static engine::Static<PendingRewards> Now;
  static engine::Static<engine::Event<>> OnMore;  // something came while that screen is open

  Row<DCase> of;
  engine::Shared<RewardData> rewards;
  Row<DVersusBonus> bonus;
  bool sendToServer = false;
  engine::Shared<PendingCase> raceCase;      // won by a race, while all slots are full
  UIScreenType target = UIScreenType::None;  // None: back
};
