#include "ui/settings/SettingsModule.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/boot/Main.h"
#include "game/boot/Version.h"
#include "game/data/DCopy.h"
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/CountryFlag.h"
#include "toolkit/widgets/TranslationElement.h"
#include "ui/account/NameGeneratorPopup.h"
#include "ui/account/SocialSettingsModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/settings/SettingsUI.h"

using namespace engine;

namespace UI {

REGISTER(SettingsModule);

// ---- the panel

void SettingsModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(notificationsContainer);
  FIELD(notificationsToggle);
  FIELD(unitsToggle);
  FIELD(minimapToggle);
  FIELD(batterySavingModeToggle);
  FIELD(languageButtonLabel);
  FIELD(countryIcon);
  FIELD(version);
  FIELD(resyncContainer);
  CALL(OnPressPrivacy);
  CALL(OnPressTerms);
  CALL(OnPressEULA);
  CALL(OnPressHelp);
  CALL(OnPressAchievements);
  CALL(OnPressVersion);
  CALL(OnPressResyncUserData);
}

void SettingsModule::AtCreation() {
  UIModule::AtCreation();
  notificationsToggle->onChange.Add<&SettingsModule::ToggleChangedNotification>(this);
  unitsToggle->onChange.Add<&SettingsModule::ToggleChangedUnits>(this);
  minimapToggle->onChange.Add<&SettingsModule::ToggleChangedMinimap>(this);
  batterySavingModeToggle->onChange.Add<&SettingsModule::ToggleChangedBatterySavingMode>(this);
  Storage::User().OnUserInfoChanged.Add<&SettingsModule::UpdateLanguage>(this);
  // A change of quality may also change the battery saving mode.
  UserSettingsData::OnSettingsChanged.Add<&SettingsModule::RefreshSettings>(this);
  const Ref<SocialSettingsModule> socialSettings = object->Get<SocialSettingsModule>();
  socialSettings->onPressed = To(this, [](const std::string& network) { Settings::Track("Connect", {network}); });
  // Skips the tutorials if the player has switched to another account, since its owner knows the game already.
  socialSettings->onPlayerSwapped = To(this, [] { Tutorials().SetAllTutorialsAsCompleted(); });
  socialSettings->onLogoutConfirmed = To<&SettingsModule::OnLogoutConfirmed>(this);
}

void SettingsModule::OnOpen() {
  UIModule::OnOpen();
  RefreshSettings();
  version->SetParam(0, Version::version);
  UpdateLanguage();
  UpdateCountry();
  versionTaps = 0;
  resyncContainer->SetActive(false);
}

void SettingsModule::RefreshSettings() {
  isRefreshing = true;
  notificationsContainer->SetActive(Storage::User().IsAdult());
  notificationsToggle->SetValue(UserSettingsData::Notifications());
  unitsToggle->SetValue(!UserSettingsData::MetricUnits());               // the toggle is called "Use Imperial Units"
  minimapToggle->SetValue(UserSettingsData::MinimapPositionInverted());  // "Invert minimap position"
  batterySavingModeToggle->SetValue(UserSettingsData::BatterySavingMode());
  isRefreshing = false;
}

// A new account has no name yet, so the player has to choose one. This also skips the account's tutorials, since the player knows
// the game from the previous account.
void SettingsModule::OnLogoutConfirmed() {
  if (Storage::User().HasPickedUserName()) return;
  Popups::NameGeneratorPopup::ShowNameGeneratorPopup(/*callback=*/{}, /*backButtonAllowed=*/false);
  Tutorials().SetAllTutorialsAsCompleted();
}

void SettingsModule::UpdateLanguage() { languageButtonLabel->SetText(DCopy::GetLanguageName(DCopy::Language())); }
void SettingsModule::UpdateCountry() { countryIcon->SetSprite(CountryFlag(Storage::User().CountryCode())); }

// Turns the game's own notifications and push messages on or off.
void SettingsModule::ToggleChangedNotification() {
  if (isRefreshing) return;
  const bool isOn = notificationsToggle->Value();
  UserSettingsData::SetNotifications(isOn);
  Settings::PlayToggleSound(isOn);
  Settings::Track("Toggle", {"Notifications", isOn ? "On" : "Off"});
  Spinner::Show();
  Storage::User().SettingsData().SetNotificationSettings(
      isOn, To<&SettingsModule::OnNotificationsChanged>(this), {.showPopup = true});
}

void SettingsModule::OnNotificationsChanged(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (!UserSettingsData::PushNotifications()) UserSettingsData::SetNotifications(false);  // push messages couldn't be enabled
  if (error != ErrorCode::SUCCESS) ShowUnhandledError(item.Get(), error);
  if (!IsDestroyed()) RefreshSettings();
}

void SettingsModule::ToggleChangedUnits() {
  if (isRefreshing) return;
  UserSettingsData::SetMetricUnits(!unitsToggle->Value());
  Settings::PlayToggleSound(unitsToggle->Value());
  Settings::Track("Toggle", {"Units", unitsToggle->Value() ? "Imperial" : "Metric"});
}

void SettingsModule::ToggleChangedMinimap() {
  if (isRefreshing) return;
  UserSettingsData::SetMinimapPositionInverted(minimapToggle->Value());
  Settings::PlayToggleSound(minimapToggle->Value());
}

void SettingsModule::ToggleChangedBatterySavingMode() {
  if (isRefreshing) return;
  const bool isOn = batterySavingModeToggle->Value();
  UserSettingsData::SetBatterySavingMode(isOn);
  UserSettingsData::SetBatterySavingMenus(isOn ? 1 : 0);
  Settings::PlayToggleSound(isOn);
  DeviceConfigurator::SetQualityLevel();  // applies the frame rate for menus at once
}

// ---- links and support

static void LinkOut(const char* name, const DExternalLink& page) {
  Settings::Track("Outbound Link", {name, page.URL()});
  page.LinkOut();
}
void SettingsModule::OnPressPrivacy() { LinkOut("Privacy Policy", *Data_Common::ExternalLinks().Legal_Privacy()); }
void SettingsModule::OnPressTerms() { LinkOut("Terms and Conditions", *Data_Common::ExternalLinks().Legal_Terms()); }
void SettingsModule::OnPressEULA() { LinkOut("EULA", *Data_Common::ExternalLinks().Legal_EULA()); }
void SettingsModule::OnPressAchievements() { UIPopupManager::Open(UIPopupType::Achievements); }
void SettingsModule::OnPressHelp() {
  Settings::Track("Open", {"Support"});
  Main::OpenHelpShift();
}

void SettingsModule::OnPressVersion() {
  constexpr int tapsToReveal = 6;
  ++versionTaps;
  if (versionTaps >= tapsToReveal) resyncContainer->SetActive(true);
}

// For purchases that haven't arrived: loads the profile again, then opens the store, where the player sees whether they are there.
void SettingsModule::OnPressResyncUserData() {
  Spinner::Show();
  Storage::User().RefreshUserInfo({.fullRefresh = true}, To<&SettingsModule::OnResyncComplete>(this));
}

void SettingsModule::OnResyncComplete(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item.Get(), error);
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (!home) return;
  UIPopupManager::CloseAllActivePopups();  // the settings would cover the store
  home->SelectTab(MainNavModules::Store);
}

}  // namespace UI
