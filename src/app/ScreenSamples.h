#pragma once
#include "toolkit/framework/UIScreenType.h"

// Provides sample data for screens that normally get it from the game, so that they can be opened directly. Returns true if that
// opens the screen already.
bool ShowSample(UIScreenType screen);
