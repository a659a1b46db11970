#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/UIScreenManager.h"

void GoHome(MainNavModules index, std::any tag) {
  UIScreenManager::SwitchScreen(
      UIScreenType::Home, /*forceIfTransitioning=*/false, /*recordScreenHistory=*/false, HomeHistoryTag{index, std::move(tag)});
}
