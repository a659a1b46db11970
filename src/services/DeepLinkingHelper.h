#pragma once
#include "engine/core/EnumNames.h"
#include "ui/framework/UIScreenManager.h"

ENUM(eDeepLinkType, NULL_ = -1, Case, SpecialOffer, Challenge, SpecialEvent, Garage, Garage_Upgrade, Garage_Customise)

// Ways into the middle of the game.
struct DeepLinkingHelper {
  // By the name of an eDeepLinkType, in whatever letters. False: it leads nowhere.
  static bool ParseDeepLink(const std::string& type, bool forceScreenTransition);
  static void DeepLinkToScreen(UIScreenType screen, std::any data, bool forceScreenTransition);
};
