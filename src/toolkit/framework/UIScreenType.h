#pragma once
#include <string>
#include "engine/core/EnumNames.h"

// The full screens, each implemented by the class of its name: Home by HomeScreen.
ENUM(UIScreenType, None = -1, Loading, UpdatingContent, UserStart, Login, Home, Rewards, Game, GameEnd, CarReveal, Startup, AgeGate,
    Training, TrainingIntro, COUNT)

// The location of a screen's template.
struct UIScreenAsset {
  UIScreenType type = UIScreenType::None;
  std::string path;
  explicit operator bool() const { return !path.empty(); }
};
