#pragma once
#include <any>
#include <string>
#include "engine/core/EnumNames.h"

// The full screens, each implemented by the class of its name: Home by HomeScreen.
ENUM(UIScreenType, None = -1, Loading, UpdatingContent, UserStart, Login, Home, Rewards, Game, GameEnd, CarReveal, Startup, AgeGate,
    Training, TrainingIntro, COUNT)

// Options of UIScreenManager::SwitchScreen, and of functions that call it.
struct ScreenSwitchOptions {
  bool forceIfTransitioning = false;  // switches even during another switch; otherwise, the call is ignored then
  bool recordScreenHistory = true;    // lets the back key return to the old screen
  std::any customHistoryTag;          // the state in which the new screen opens, see UIScreenBase::ParseHistoryTag
  bool showLoadingScreen = true;
  bool closePopUps = true;
};

// The location of a screen's template.
struct UIScreenAsset {
  UIScreenType type = UIScreenType::None;
  std::string path;
  explicit operator bool() const { return !path.empty(); }
};
