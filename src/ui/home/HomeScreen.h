#pragma once
#include "engine/core/NotBuilt.h"

// The game's main screen.
struct HomeScreen {
  static void OpenForSlotCases(bool, bool) { engine::NotBuilt("HomeScreen::OpenForSlotCases"); }         // recorded; even in a transition
};
