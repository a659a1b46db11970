#pragma once
#include <any>
#include "engine/core/EnumNames.h"

ENUM(MainNavModules, Store, Garage, Race, Events, Crews)

// Tells the home screen which tab to open, and with which item; the tab defines what the tag holds.
struct HomeHistoryTag {
  MainNavModules index = MainNavModules::Store;  // the tab
  std::any tag;
};
void GoHome(
    MainNavModules index, std::any tag = {});  // opens the home screen with this tab, without an entry in the screen history
