#pragma once
#include <any>
#include <string>
#include "engine/core/EnumNames.h"
#include "toolkit/framework/UIScreenManager.h"

ENUM(eDeepLinkType, NULL_ = -1, Case, SpecialOffer, Challenge, SpecialEvent, Garage, Garage_Upgrade, Garage_Customise)

struct DeepLinkOptions {
  bool forceScreenTransition = false;  // opens the screen even while the game is opening a different screen
};

// Opens another screen at a certain place, such as a tab of the home screen. Deep links are addresses of such places.
struct DeepLinkingHelper {
  // data: what the screen shows, such as a HomeHistoryTag for a tab of the home screen
  static void DeepLinkToScreen(UIScreenType screen, std::any data, DeepLinkOptions options = {});

  // ---- not called by the game yet
  // type: name of an eDeepLinkType, case-insensitive; id: the linked event. Returns false if the link leads nowhere.
  static bool ParseDeepLink(const std::string& type, const std::string& id, DeepLinkOptions options = {});
};
