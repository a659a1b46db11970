#pragma once
#include <any>
#include "engine/core/EnumNames.h"

ENUM(MainNavModules, Store, Garage, Race, Events, Crews)  // the tabs of the home screen

// Tells the home screen what to open: a tab, and in it an item, such as a car in the garage.
struct HomeHistoryTag {
  MainNavModules index = MainNavModules::Store;  // the tab
  std::any tag;                                  // the item, of a type that depends on the tab; empty: none
};
// Opens the home screen with this tab, without an entry in the screen history.
void GoHome(MainNavModules index, std::any tag = {});
