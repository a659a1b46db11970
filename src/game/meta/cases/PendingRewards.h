#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "game/meta/cases/PendingCase.h"
#include "toolkit/framework/UIScreenManager.h"

struct PendingRewardsOptions {
  bool sendRewards = false;  // the screen sends the contents of the case to the server; no case needs that yet
};

// The rewards that the rewards screen shows next, and the screen that follows. `Current` is the only object: callers fill it before
// the rewards screen opens or while it is open, and the screen reads it.
struct PendingRewards {
  static engine::Static<PendingRewards> Current;

  // ---- set by SetupRewards
  Row<DCase> openedCase;               // null if the rewards don't come from a case
  engine::Shared<RewardData> rewards;  // contents of the case
  Row<DVersusBonus> bonus;             // of the league in which the case was won; null: none
  bool sendToServer = false;           // see PendingRewardsOptions::sendRewards

  // ---- kept by SetupRewards, and cleared by the screen once used
  engine::Shared<PendingCase> raceCase;      // won in a race while all slots were full: the screen asks what to do with it
  UIScreenType target = UIScreenType::None;  // screen that opens afterwards; None: the previous screen

  // The screen will show the contents of this case, which is then no longer pending. Null: it will only show other rewards that are
  // due, such as a level-up.
  static void SetupRewards(engine::Shared<PendingCase> pending, PendingRewardsOptions options = {});
  // Opens the rewards screen, and makes `next` the target. If the screen is open already, it continues with the new rewards.
  static void OpenWithNavigationTarget(UIScreenType next, const ScreenSwitchOptions& options = {});
  static engine::Static<engine::Event<>> OnRewardsAdded;  // raised for the open screen by OpenWithNavigationTarget
};
