#pragma once
#include "engine/core/Scene.h"
#include "game/data/DData.h"
#include "toolkit/framework/UIScreenBase.h"

class DServerCall;

// The screens between the splash and the first real one.
namespace UI {

// Starts the session with the server; until that succeeds, the player is asked to try again.
class StartupScreen : public UIScreenBase {
 public:
  StartupScreen() { screenType = UIScreenType::Startup; }
  engine::Routine OnScreenOpen() override;

 private:
  void OnServerInit(Row<DServerCall> item, int error);
  void OnNeedToRetry();
  bool makingServerCall = false;
};

// Leads a known player to UserStart, and a new one to the age gate. Despite its name, it updates nothing.
class UpdatingContentScreen : public UIScreenBase {
 public:
  UpdatingContentScreen() { screenType = UIScreenType::UpdatingContent; }
  engine::Routine OnScreenOpen() override;
  void HandleBackButton() override {}

 private:
  void GoToGame();  // opens UserStart for a known player, the age gate for a new one
};

// Waits until the server responds, claims rewards for a new version or a returning player, and opens the first screen, which the
// tutorial may choose.
class UserStartScreen : public UIScreenBase {
 public:
  UserStartScreen() { screenType = UIScreenType::UserStart; }
  engine::Routine OnScreenOpen() override;

 private:
  engine::Routine KeepQuerying();  // after a moment, checks again whether the server responds
  void OnLatencyCheckPerformed(Row<DServerCall> item, int error);
  void OnFinishedLogin();  // tasks after each login, whichever screen follows
  engine::Routine ContinueWithoutReward();
  void OpenFirstScreen();
  bool processingUserStart = false;
  engine::Ref<engine::RunningRoutine> keepQueryingRoutine;  // runs KeepQuerying
};

}  // namespace UI
