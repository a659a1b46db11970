#pragma once
#include "engine/core/EnumNames.h"
#include "toolkit/framework/UIScreenManager.h"

ENUM(eDeepLinkType, NULL_ = -1, Case, SpecialOffer, Challenge, SpecialEvent, Garage, Garage_Upgrade, Garage_Customise)

// Ways into the middle of the game.
struct DeepLinkingHelper {
  // By the name of an eDeepLinkType, in whatever letters; id: of the event that it leads to. False: it leads nowhere.
  static bool ParseDeepLink(const std::string& type, const std::string& id, bool forceScreenTransition);
  static void DeepLinkToScreen(UIScreenType screen, std::any data, bool forceScreenTransition);
};
