#pragma once
#include "toolkit/framework/UIScreenType.h"

// Opens a screen that normally gets its data from the game, with sample data. Returns false for all other screens, which the caller
// can open without data.
bool OpenWithSampleData(UIScreenType screen);
