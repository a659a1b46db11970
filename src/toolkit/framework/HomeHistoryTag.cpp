/*
 * Passes tab and item to the screen switch, bundled as its custom history tag.
 */
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/UIScreenManager.h"

void GoHome(MainNavModules index, std::any tag) {
  UIScreenManager::SwitchScreen(
      UIScreenType::Home, {.recordScreenHistory = false, .customHistoryTag = HomeHistoryTag{index, std::move(tag)}});
}
