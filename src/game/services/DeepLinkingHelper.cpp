#include "game/services/DeepLinkingHelper.h"
#include "core/extensions/EnumHelpers.h"
#include "toolkit/framework/HomeHistoryTag.h"

void DeepLinkingHelper::DeepLinkToScreen(UIScreenType screen, std::any data, bool forceScreenTransition) {
  if (screen != UIScreenManager::CurrentScreen())
    UIScreenManager::SwitchScreen(screen, forceScreenTransition, true, std::move(data));
  else if (auto current = UIScreenManager::GetCurrentScreenInstance()) current->ParseHistoryTag(data);
}

bool DeepLinkingHelper::ParseDeepLink(const std::string& type, const std::string& id, bool forceScreenTransition) {
  const auto go = [&](MainNavModules tab, std::any item = {}) {
    DeepLinkToScreen(UIScreenType::Home, HomeHistoryTag{tab, std::move(item)}, forceScreenTransition);
    return true;
  };
  switch (EnumHelpers::ToEnum(type, eDeepLinkType::NULL_)) {
    case eDeepLinkType::SpecialOffer: return go(MainNavModules::Store);
    case eDeepLinkType::Challenge:
    case eDeepLinkType::SpecialEvent: return go(MainNavModules::Events, id);
    case eDeepLinkType::Garage:
    case eDeepLinkType::Garage_Upgrade:
    case eDeepLinkType::Garage_Customise: return go(MainNavModules::Garage);
    default: return false;
  }
}
