#pragma once
#include <any>
#include "engine/core/EnumNames.h"

ENUM(MainNavModules, Store, Garage, Race, Events, Crews)  // the tabs of the home screen

// Tells the home screen what to open: a tab, and in it an item, such as a car in the garage. The screen history contains such tags,
// so the back key returns to the tab and item where the player was.
struct HomeHistoryTag {
  MainNavModules index = MainNavModules::Store;  // the tab
  std::any tag;                                  // the item; its type depends on the tab, see ParseHistoryTag of its module
};

// Opens the home screen with this tab, without an entry in the screen history.
void GoHome(MainNavModules index, std::any tag = {});
