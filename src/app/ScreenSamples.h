#pragma once
#include "toolkit/framework/UIScreenType.h"

// For those who look at one screen alone: gives it something to show, where the game would have left it something. True: the
// screen is on its way already.
bool ShowSample(UIScreenType screen);
