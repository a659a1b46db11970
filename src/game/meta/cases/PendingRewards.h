#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "game/meta/cases/PendingCase.h"
#include "toolkit/framework/UIScreenManager.h"

struct PendingRewardsOptions {
  bool sendRewards = false;  // the screen sends the contents of the case to the server; no case needs that yet
};

// The rewards that the rewards screen shows next, and the screen that follows it. Current is the only object. The functions change
// it, before the rewards screen opens or while it is open.
struct PendingRewards {
  // Chooses what the rewards screen shows next: the contents of this case, which is then no longer pending. Null: only other
  // rewards that are due, such as a level-up.
  static void SetupRewards(engine::Shared<PendingCase> pending, PendingRewardsOptions options = {});
  // Opens the rewards screen, which leads to `next` afterwards. If it is open already, it shows the new rewards.
  static void OpenWithNavigationTarget(UIScreenType next, const ScreenSwitchOptions& options = {});

  static engine::Static<PendingRewards> Current;
  static engine::Static<engine::Event<>> OnRewardsAdded;  // new rewards were set up while the screen is open

  Row<DCase> openedCase;
  engine::Shared<RewardData> rewards;
  Row<DVersusBonus> bonus;    // bonus for the league in which the case was won
  bool sendToServer = false;  // see PendingRewardsOptions::sendRewards

  // ---- kept by SetupRewards()
  engine::Shared<PendingCase> raceCase;      // won in a race while all slots were full: the screen asks what to do with it
  UIScreenType target = UIScreenType::None;  // screen that opens afterwards; None: the previous screen
};
