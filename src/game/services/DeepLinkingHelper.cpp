/*
 * Turns a link's type and id into a tab of the home screen, wraps both in a history tag, and hands
 * that to the screen manager or the open screen.
 */
#include "game/services/DeepLinkingHelper.h"
#include "core/extensions/EnumHelpers.h"
#include "toolkit/framework/HomeHistoryTag.h"

void DeepLinkingHelper::DeepLinkToScreen(UIScreenType screen, std::any data, DeepLinkOptions options) {
  // A screen that is already open isn't switched again: it gets the data directly, and options has
  // no effect.
  if (screen != UIScreenManager::CurrentScreen())
    UIScreenManager::SwitchScreen(
        screen, {.forceIfTransitioning = options.forceScreenTransition, .customHistoryTag = std::move(data)});
  else if (auto current = UIScreenManager::GetCurrentScreenInstance()) current->ParseHistoryTag(data);
}

// ---- not called by the game yet

bool DeepLinkingHelper::ParseDeepLink(const std::string& type, const std::string& id, DeepLinkOptions options) {
  // Returns true even if no switch happens, so true only means that the type is known.
  const auto openTab = [&](MainNavModules tab, std::any tag = {}) {
    DeepLinkToScreen(UIScreenType::Home, HomeHistoryTag{tab, std::move(tag)}, options);
    return true;
  };
  switch (EnumHelpers::ToEnum(type, eDeepLinkType::NULL_)) {
    case eDeepLinkType::SpecialOffer: return openTab(MainNavModules::Store);
    case eDeepLinkType::Challenge:
    // The tag holds id as a std::string.
    case eDeepLinkType::SpecialEvent: return openTab(MainNavModules::Events, id);
    case eDeepLinkType::Garage:
    case eDeepLinkType::Garage_Upgrade:
    case eDeepLinkType::Garage_Customise: return openTab(MainNavModules::Garage);
    default: return false;  // also for Case: cases have no screen of their own
  }
}
