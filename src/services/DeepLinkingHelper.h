#pragma once
#include "ui/framework/UIScreenManager.h"

// Ways into the middle of the game.
class DeepLinkingHelper {
 public:
  static void DeepLinkToScreen(UIScreenType screen, std::any data, bool forceScreenTransition) {
    if (screen != UIScreenManager::CurrentScreen()) UIScreenManager::SwitchScreen(screen, forceScreenTransition, true, std::move(data));
    else if (auto current = UIScreenManager::GetCurrentScreenInstance()) current->ParseHistoryTag(data);
  }
};
