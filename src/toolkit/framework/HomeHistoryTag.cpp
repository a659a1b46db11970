#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/UIScreenManager.h"

void GoHome(MainNavModules tab, std::any itsItem) {
  UIScreenManager::SwitchScreen(UIScreenType::Home, false, false, HomeHistoryTag{tab, std::move(itsItem)});
}
