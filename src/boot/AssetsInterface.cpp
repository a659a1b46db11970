// What the interface's frame needs of the game's assets: templates of screens and popups, shared timings.
#include "boot/Assets.h"
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "engine/render/Material.h"

using engine::Templates;

bool Assets::HasTemplate(const std::string& path) {
  return Templates::Exists(path) || engine::ComponentName::Find(path.substr(path.rfind('/') + 1));
}

engine::Ref<engine::SceneObject> Assets::MakeTemplate(const std::string& path, engine::Ref<engine::SceneObject> parent) {
  if (path.empty()) return nullptr;
  try {
    return Templates::Make(path, parent);
  } catch (const std::exception& fault) {
    engine::LogError(fault.what());
    return nullptr;
  }
}

// A template is named after the class that it is for; a class that isn't there has none.
static std::string PathOf(const std::string& folder, const std::string& className) {
  const std::string path = folder + className;
  return Assets::HasTemplate(path) ? path : "";
}

std::vector<UIScreenAsset> Assets::screenTemplatePaths() {
  std::vector<UIScreenAsset> all;
  for (auto& [name, value] : engine::EnumNames<UIScreenType>::All())
    if (value >= 0 && value < int(UIScreenType::COUNT)) all.push_back({UIScreenType(value), PathOf("screens/", std::string(name) + "Screen")});
  return all;
}

std::string Assets::GetScreenPath(UIScreenType type) {
  for (const UIScreenAsset& asset : screenTemplatePaths()) if (asset.type == type) return asset.path;
  return "";
}

std::vector<UIPopupAsset> Assets::popupTemplatePaths() {
  using T = UIPopupType;
  static constexpr std::pair<T, const char*> classes[] = {
      {T::Message, "MessagePopup"}, {T::Conversation, "ConversationPopup"}, {T::Races, "RacesPopup"}, {T::Leaderboard, "LeaderboardPopup"},
      {T::Share, "SharePopup"}, {T::GoldToCash, "GoldToCashPopup"}, {T::CaseInfo, "CaseInfoPopup"}, {T::NameGenerator, "NameGeneratorPopup"},
      {T::RacingForPinks, "RacingForPinksPopup"}, {T::SpecialEvent_Returned, "SpecialEventReturnedPopup"}, {T::Settings, "SettingsPopup"},
      {T::News, "NewsPopup"}, {T::ConfirmStorePurchase, "ConfirmStorePurchasePopup"}, {T::Races_VersusEnter, "VersusEnterPopup"},
      {T::Races_ExtenderGoldPurchase, "RaceExtenderGoldPurchasePopup"}, {T::CaseContent, "CaseContentPopup"}, {T::Skip, "SkipPopup"},
      {T::Races_Extender, "RaceExtenderPopup"}, {T::Tutorial_Notification, "TutorialNotificationPopup"}, {T::Garage_CarsGrid, "GarageGridPopup"},
      {T::Garage_Purchase, "GaragePurchasePopup"}, {T::Garage_Rush, "GarageRushPopup"}, {T::CasePrizes, "CasePrizesPopup"},
      {T::LoggedAnotherDevice, "LoggedInAnotherDevicePopup"}, {T::Races_UpgradeRequired, "UpgradeRequiredPopup"}, {T::Missions, "MissionPopup"},
      {T::Versus, "VersusPopup"}, {T::Versus_Leagues, "VersusLeaguesPopup"}, {T::SocialLogin, "SocialLoginPopup"},
      {T::Privacy_Underage, "PrivacyUnderagePopup"}, {T::Privacy_Terms, "PrivacyTermsPopup"}, {T::Privacy_TermsNotice, "PrivacyTermsNoticePopup"},
      {T::Privacy_TermsNoticeFull, "PrivacyTermsNoticeFullPopup"}, {T::Privacy_UnderageShop, "PrivacyUnderageShopPopup"},
      {T::CaseSlotsFull, "CaseSlotsFullPopup"}, {T::Store_UpgradePurchase, "UpgradePurchasePopup"}, {T::Garage_Car, "GarageCarPopup"},
      {T::CarRestrictionsCalendar, "CarRestrictionsCalendarPopup"}, {T::CriticalNewsPopup, "CriticalNewsPopup"},
      {T::SpecialEvent_Complete, "SpecialEventCompletePopup"}, {T::HeroOffer, "HeroOfferPopup"}, {T::RewardBonusCard, "RewardBonusCardPopup"},
      {T::ChainEventEntry, "ChainEventEntryPopup"}, {T::ChainEvent_Complete, "ChainEventCompletePopup"}, {T::ChallengeOffer, "ChallengeOfferPopup"},
      {T::DeprecatedCarsPopup, "DeprecatedCarsPopup"}, {T::SalePopup, "SalePopup"}};
  std::vector<UIPopupAsset> all;
  for (auto& [type, name] : classes) all.push_back({type, PathOf("popups/", name)});
  return all;
}

engine::Ref<engine::Material> Assets::glowMaterial() {
  static const engine::Owned<engine::Material> glow = engine::Material::Create("Interface/Glow");
  return glow.get();
}
