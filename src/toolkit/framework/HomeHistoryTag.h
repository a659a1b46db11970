#pragma once
#include <any>
#include "engine/core/EnumNames.h"

ENUM(MainNavModules, Store, Garage, Race, Events, Crews)

// Opens the home screen on one of its tabs, there with an item that the tab knows.
struct HomeHistoryTag {
  MainNavModules index = MainNavModules::Store;
  std::any tag;
};
void GoHome(MainNavModules tab, std::any tag = {});  // at once, without a way back
