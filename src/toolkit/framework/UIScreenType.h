#pragma once
#include <string>
#include "engine/core/EnumNames.h"

// The full screens, each served by the class of its name: Home by HomeScreen.
ENUM(UIScreenType, None = -1, Loading, UpdatingContent, UserStart, Login, Home, Rewards, Game, GameEnd, CarReveal, Startup, AgeGate,
    Training, TrainingIntro, COUNT)

// Where a screen's template is.
struct UIScreenAsset {
  UIScreenType type = UIScreenType::None;
  std::string path;
  explicit operator bool() const { return !path.empty(); }
};
