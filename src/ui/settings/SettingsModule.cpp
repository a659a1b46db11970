#include "ui/settings/SettingsModule.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/boot/Main.h"
#include "game/boot/Version.h"
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/Countries.h"
#include "game/data/sheets/ui/CreditsCopy.h"
#include "game/data/sheets/ui/LegalCopy.h"
#include "game/profile/Profile.h"
#include "game/profile/ProfileRoutines.h"
#include "game/profile/UserData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/CountryFlag.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/TranslationElement.h"
#include "ui/account/NameGeneratorPopup.h"
#include "ui/account/SocialSettingsModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/settings/SettingsUI.h"

using namespace engine;

namespace UI {

REGISTER(SettingsModule);
REGISTER(SettingsTextModule);
REGISTER(SettingsLanguageModule);
REGISTER(SettingsCountryModule);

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
  socialSettings->onPlayerSwapped = To(this, [] { Tutorials().SetAllTutorialsAsCompleted(); });  // the other player knows the game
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
  unitsToggle->SetValue(!UserSettingsData::MetricUnits());  // the toggle is called "Use Imperial Units"
  minimapToggle->SetValue(UserSettingsData::MinimapPositionInverted());
  batterySavingModeToggle->SetValue(UserSettingsData::BatterySavingMode());
  isRefreshing = false;
}

// A player who has never chosen a name has to do so now.
void SettingsModule::OnLogoutConfirmed() {
  if (Storage::User().HasPickedUserName()) return;
  Popups::NameGeneratorPopup::ShowNameGeneratorPopup(/*callback=*/{}, /*backButtonAllowed=*/false);
  Tutorials().SetAllTutorialsAsCompleted();
}

void SettingsModule::UpdateLanguage() { languageButtonLabel->SetText(DCopy::GetLanguageName(DCopy::Language())); }
void SettingsModule::UpdateCountry() { countryIcon->SetSprite(CountryFlag(Storage::User().CountryCode())); }

// Applies to the game's own notifications and to push messages.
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
void SettingsModule::OnPressResyncUserData() {
  Spinner::Show();
  Storage::User().RefreshUserInfo({.fullRefresh = true}, To<&SettingsModule::OnResyncComplete>(this));
}
void SettingsModule::OnResyncComplete(Row<DServerCall>, int) {
  Spinner::Hide();
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) home->SelectTab(MainNavModules::Store);
}

// ---- texts

void SettingsTextModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(credits);
  FIELD(contentLabel);
}

void SettingsTextModule::OnOpen() {
  UIModule::OnOpen();
  std::string text;
  if (credits)
    for (Row<DCopy> row : Data_UI::CreditsCopy()) text += row->copy() + "\n\n";
  else
    for (Row<DCopy> row : Data_UI::LegalCopy()) text += row->copy() + "\n\n";
  contentLabel->SetText(text);
  if (Ref<ScrollView> list = object->Get<ScrollView>(Scope::Descendants)) list->SetNormalizedPosition({0, 1});
}

// ---- choices

void SettingsChoiceModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(button);
}

void SettingsChoiceModule::OnOpen() {
  UIModule::OnOpen();
  for (auto& oldButton : std::exchange(buttons, {})) oldButton.object->Destroy();  // the language may have changed
  for (const Choice& choice : Choices()) {
    const Ref<SceneObject> buttonObject = button->Copy(button->Parent());
    buttonObject->name = choice.id;
    buttonObject->FindDescendant("Caption")->Get<TextLabel>()->SetText(choice.caption);
    if (const Ref<SceneObject> picture = buttonObject->FindDescendant("Picture")) picture->Get<Image>()->SetSprite(choice.picture);
    buttons.push_back(
        {choice.id, buttonObject, buttonObject->Get<KovraButton>()->onClick.Event<>::Add([this, id = choice.id] { Select(id); })});
    buttonObject->SetActive(true);
  }
  button->SetActive(false);
  SelectButton(Current());
  const auto selected = std::ranges::find(buttons, Current(), &ChoiceButton::id);
  const Ref<ScrollView> list = object->Get<ScrollView>(Scope::Descendants);
  Rebuild(list->Content());
  if (selected != buttons.end())
    list->SetNormalizedPosition({0, 1 - float(selected - buttons.begin()) / float(buttons.size() - 1)});
}

void SettingsChoiceModule::SelectButton(const std::string& id) {
  for (auto& choiceButton : buttons) choiceButton.object->FindDescendant("Mark")->SetActive(choiceButton.id == id);
}

// Each language is listed by its own name.
std::vector<SettingsChoiceModule::Choice> SettingsLanguageModule::Choices() const {
  std::vector<Choice> choices;
  for (auto& language : EnumNames<DCopy::eLanguage>::All())
    if (language.value >= 0 && language.value < int(DCopy::eLanguage::LENGTH))
      choices.push_back({std::string(language.name), DCopy::GetLanguageName(DCopy::eLanguage(language.value)), ""});
  return choices;
}
std::string SettingsLanguageModule::Current() const { return std::string(EnumNames<DCopy::eLanguage>::Of(DCopy::Language())); }

// Tells the server the new language, and reloads the news in it.
static Routine SendLanguage(std::string id) {
  const Row<DServerCall> call = Data_Common::ServerCalls().sessionSetLanguage();
  co_await Until([call] { return call->CanStartCall(); });  // an earlier choice may still be on its way
  UserNewsData& news = Storage::User().NewsData();
  call->Call(Value::List{id}, To(&news, [&news](Row<DServerCall>, int error) {
    if (error == ErrorCode::SUCCESS) news.RefreshNewsNow(/*callback=*/{});
  }));
}
void SettingsLanguageModule::Select(const std::string& id) {
  SelectButton(id);
  DCopy::SetLanguage(*EnumNames<DCopy::eLanguage>::Find(id));
  ProfileRoutines::Start(SendLanguage(id));
  OnSelected();
}

std::vector<SettingsChoiceModule::Choice> SettingsCountryModule::Choices() const {
  std::vector<Choice> choices;
  for (Row<DCopy> country : Data_UI::Countries()) {
    const std::string picture = CountryFlag(country->id, "none");
    if (picture != "none") choices.push_back({country->id, country->copy(), picture});
  }
  return choices;
}
std::string SettingsCountryModule::Current() const { return Storage::User().CountryCode(); }

void SettingsCountryModule::Select(const std::string& id) {
  SelectButton(id);
  if (id == Current()) return OnSelected();
  Spinner::Show();
  Data_Common::ServerCalls().profileSetCountry()->Call(Value::List{id}, To<&SettingsCountryModule::OnCountrySet>(this));
}

void SettingsCountryModule::OnCountrySet(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (error != ErrorCode::SUCCESS) {
    ShowUnhandledError(item.Get(), error);
    if (!IsDestroyed()) SelectButton(Current());
    return;
  }
  Storage::User().SetLanguageAndCountry(item, error);
  OnSelected();
}

}  // namespace UI
