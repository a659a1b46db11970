#pragma once
#include "toolkit/framework/UIScreenType.h"

// Opens a screen that shows the data of a race, a case or a new car, with sample data. Returns false for all other screens, which
// the caller can open without data.
bool OpenWithSampleData(UIScreenType screen);
