#include "ui/settings/SettingsUI.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/audio/AudioManager.h"
#include "game/boot/DQuality.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy/Settings.h"
#include "game/profile/UserSettingsData.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;
using KovraAudio::AudioManager;

namespace UI::Settings {

REGISTER(SettingsUI);

void SettingsUI::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_RefreshOnEnable);
  OPTIONAL(m_SfxVolume);
  OPTIONAL(m_MusicVolume);
  OPTIONAL(m_SensitivitySlider);
  OPTIONAL(m_GraphicsQualitySlider);
  OPTIONAL(m_ResolutionSlider);
  OPTIONAL(m_SteerControlSelector);
  OPTIONAL(m_BoostControlSelector);
  OPTIONAL(m_OrientationSelector);
  OPTIONAL(m_InvertSteeringDragToggle);
  OPTIONAL(m_InvertSteeringTapToggle);
  OPTIONAL(m_SteeringIndicatorToggle);
  OPTIONAL(m_GraphicsQualityLabel);
  OPTIONAL(m_ResolutionLabel);
}

// Shows or hides the row of a control, including its label.
static void ShowRow(Component& control, bool visible) { control.object->Parent()->SetActive(visible); }

void Track(const char* action, const std::vector<std::string>& label) {
  Data_Common::Tracking().Event_Race()->LogEvent({.category = {"Settings"}, .action = {action}, .label = label});
}
void PlayToggleSound(bool isOn) {
  if (isOn) Data_Audio::sounds().UISettingsToggleOn()->Play();
  else Data_Audio::sounds().UISettingsToggleOff()->Play();
}

template <auto Handler> void SettingsUI::HandleChangeByPlayer() {
  if (!isRefreshing) (this->*Handler)();
}
template <auto Handler, class Control> void SettingsUI::Subscribe(Ref<Control> control) {
  if (control) control->onChange.template Add<&SettingsUI::HandleChangeByPlayer<Handler>>(this);
}
template <class F> void SettingsUI::ChangeControls(F change) {
  isRefreshing = true;
  change();
  isRefreshing = false;
}

void SettingsUI::AtCreation() {
  Subscribe<&SettingsUI::OnSFXChanged>(m_SfxVolume);
  Subscribe<&SettingsUI::OnMusicChanged>(m_MusicVolume);
  Subscribe<&SettingsUI::OnSensitivityChanged>(m_SensitivitySlider);
  Subscribe<&SettingsUI::OnDragSteerInvertedChanged>(m_InvertSteeringDragToggle);
  Subscribe<&SettingsUI::OnTapSteerInvertedChanged>(m_InvertSteeringTapToggle);
  Subscribe<&SettingsUI::OnSteeringIndicatorChanged>(m_SteeringIndicatorToggle);
  Subscribe<&SettingsUI::SetQualityAndResolution>(m_GraphicsQualitySlider);
  Subscribe<&SettingsUI::SetQualityAndResolution>(m_ResolutionSlider);
  UIScreenManager::LanguageChanged.Add<&SettingsUI::Refresh>(this);
}

// Converts a resolution to a step of the slider: 50, 75 and 100 % are the steps 0, 1 and 2.
static float ResolutionToStep(int percent) { return float((percent - 50) / 25); }
static int StepToResolution(float step) { return 50 + int(step) * 25; }

void SettingsUI::Refresh() {
  ChangeControls([this] { ShowStoredSettings(); });
}
void SettingsUI::ShowStoredSettings() {
  if (m_SfxVolume) m_SfxVolume->SetValue(UserSettingsData::SfxVolume());
  if (m_MusicVolume) m_MusicVolume->SetValue(UserSettingsData::MusicVolume());
  if (m_SensitivitySlider) m_SensitivitySlider->SetValue(UserSettingsData::ControlSensitivty());
  if (m_SteerControlSelector)  // the items have the order of UserSettingsData::Steering
    m_SteerControlSelector->SetItems({UICopy::Settings_Controls_Drag(), UICopy::Settings_Controls_Tap()},
        To<&SettingsUI::OnSteerControlsChanged>(this), int(UserSettingsData::SteerControls()));
  UpdateSteeringControls();
  UpdateOrientation();
  if (m_GraphicsQualitySlider) m_GraphicsQualitySlider->SetValue(float(GetQualitySettings()));
  if (m_ResolutionSlider) m_ResolutionSlider->SetValue(ResolutionToStep(GetResolution()));
  RefreshLabelsCopy();
}

// ---- sound

void SettingsUI::OnSFXChanged() {
  UserSettingsData::SetSfxVolume(m_SfxVolume->Value());
  AudioManager::SFXVolume(m_SfxVolume->Value());
}
void SettingsUI::OnMusicChanged() {
  UserSettingsData::SetMusicVolume(m_MusicVolume->Value());
  AudioManager::MusicVolume(m_MusicVolume->Value());
}

// ---- steering

void SettingsUI::UpdateSteeringControls() {
  const bool usesTap = UserSettingsData::SteerControls() == UserSettingsData::Steering::Tap;
  const auto show = [](Ref<Toggle> toggle, bool visible, bool value) {
    if (!toggle) return;
    ShowRow(*toggle, visible);
    toggle->SetValue(value);
  };
  show(m_InvertSteeringDragToggle, !usesTap, UserSettingsData::DragSteeringFlippedControls());
  show(m_InvertSteeringTapToggle, usesTap, UserSettingsData::TapSteeringFlippedControls());
  show(m_SteeringIndicatorToggle, !usesTap, UserSettingsData::SteeringIndicator());
  UpdateBoostControls();
}

void SettingsUI::OnSensitivityChanged() { UserSettingsData::SetControlSensitivty(m_SensitivitySlider->Value()); }
void SettingsUI::OnSteerControlsChanged(int index) {
  if (isRefreshing || index == int(UserSettingsData::SteerControls())) return;
  UserSettingsData::SetSteerControls(UserSettingsData::Steering(index));
  ChangeControls([this] { UpdateSteeringControls(); });
}

static void ReportInverted(bool isInverted) {
  PlayToggleSound(isInverted);
  Track("Toggle", {"Controls", isInverted ? "Inverted" : "Normal"});
}

void SettingsUI::OnDragSteerInvertedChanged() {
  UserSettingsData::SetDragSteeringFlippedControls(m_InvertSteeringDragToggle->Value());
  ReportInverted(m_InvertSteeringDragToggle->Value());
}

void SettingsUI::OnTapSteerInvertedChanged() {
  UserSettingsData::SetTapSteeringFlippedControls(m_InvertSteeringTapToggle->Value());
  ReportInverted(m_InvertSteeringTapToggle->Value());
}

void SettingsUI::OnSteeringIndicatorChanged() {
  UserSettingsData::SetSteeringIndicator(m_SteeringIndicatorToggle->Value());
  PlayToggleSound(m_SteeringIndicatorToggle->Value());
}

// ---- selectors

// Fills the selector and selects the stored value. Returns the selected value: the first one if the stored one isn't available.
template <class Items, class Value>
static Value SetUpSelector(Ref<ListSelector> selector, const Items& items, Value storedValue, Callback<int> onChosen) {
  auto selected = std::ranges::find(items, storedValue, [](auto& item) { return item.value; });
  if (selected == items.end()) selected = items.begin();
  std::vector<Row<DCopy>> labels;
  for (auto& item : items) labels.push_back(item.label);
  selector->SetItems(std::move(labels), std::move(onChosen), int(selected - items.begin()));
  ShowRow(*selector, items.size() > 1);
  return selected->value;
}

// Returns the available controls for the boost. Force touch isn't one of them, since screens here don't measure pressure.
std::vector<SettingsUI::ListSelectorItem<UserSettingsData::Boost>> SettingsUI::BoostControlTypes() {
  if (UserSettingsData::SteerControls() == UserSettingsData::Steering::Tap)
    return {{Boost::SwipeUp, UICopy::Settings_Controls_Boost_SwipeUp()}};
  return {{Boost::SwipeUp, UICopy::Settings_Controls_Boost_SwipeUp()},
      {Boost::DoubleTap, UICopy::Settings_Controls_Boost_DoubleTap()},
      {Boost::MultiTouchTap, UICopy::Settings_Controls_Boost_MultiTouchTap()}};
}

// Also stores the selected control if the stored one isn't available, since races use the stored one.
void SettingsUI::UpdateBoostControls() {
  if (!m_BoostControlSelector) return;
  const Boost stored = UserSettingsData::BoostControls();
  const Boost selected =
      SetUpSelector(m_BoostControlSelector, BoostControlTypes(), stored, To<&SettingsUI::OnBoostControlsChanged>(this));
  if (selected != stored) UserSettingsData::SetBoostControls(selected);
}
void SettingsUI::OnBoostControlsChanged(int index) {
  const Boost chosen = BoostControlTypes().at(size_t(index)).value;
  if (isRefreshing || chosen == UserSettingsData::BoostControls()) return;
  UserSettingsData::SetBoostControls(chosen);
  Track("Select", {"Boost Controls", std::string(EnumNames<Boost>::Of(chosen))});
}

std::vector<SettingsUI::ListSelectorItem<UserSettingsData::Orientation>> SettingsUI::ScreenOrientationTypes() {
  return {
      {Orientation::AutoRotation, UICopy::Settings_AutoRotation()},
      {Orientation::Portrait, UICopy::Settings_Portrait()},
      {Orientation::LandscapeRight, UICopy::Settings_LandscapeRight()},
      {Orientation::LandscapeLeft, UICopy::Settings_LandscapeLeft()},
      {Orientation::PortraitUpsideDown, UICopy::Settings_PortraitUD()},
  };
}
void SettingsUI::UpdateOrientation() {
  if (!m_OrientationSelector) return;
  const Orientation stored = UserSettingsData::SavedScreenOrientation();
  const Orientation selected =
      SetUpSelector(m_OrientationSelector, ScreenOrientationTypes(), stored, To<&SettingsUI::OnScreenOrientationChanged>(this));
  if (selected != stored) UserSettingsData::SetSavedScreenOrientation(selected);
}
void SettingsUI::OnScreenOrientationChanged(int index) {
  const Orientation chosen = ScreenOrientationTypes().at(size_t(index)).value;
  if (isRefreshing || chosen == UserSettingsData::SavedScreenOrientation()) return;
  Screen::SetOrientation(chosen);
  UserSettingsData::SetSavedScreenOrientation(chosen);
}

// ---- graphics

// The id of a preset consists of quality and resolution, such as "Ultra_50p". "Ultra" has the full resolution.
SettingsUI::GraphicsQualityTypes SettingsUI::GetQualitySettings() {
  const std::string id = UserSettingsData::Quality()->id;
  for (auto type : {GraphicsQualityTypes::Low, GraphicsQualityTypes::High, GraphicsQualityTypes::Ultra})
    if (id.starts_with(EnumNames<GraphicsQualityTypes>::Of(type))) return type;
  return GraphicsQualityTypes::Medium;  // also for presets with another name
}
int SettingsUI::GetResolution() {
  const std::string id = UserSettingsData::Quality()->id;
  if (id.find("50") != id.npos) return 50;
  return id.find("75") != id.npos ? 75 : 100;
}

void SettingsUI::RefreshLabelsCopy() {
  const Row<DCopy> quality[] = {UICopy::Settings_GraphicsQuality_Low(), UICopy::Settings_GraphicsQuality_Medium(),
      UICopy::Settings_GraphicsQuality_High(), UICopy::Settings_GraphicsQuality_Ultra()};
  if (m_GraphicsQualityLabel)
    m_GraphicsQualityLabel->SetText(UICopy::Settings_GraphicsQuality()->Vars(quality[int(GetQualitySettings())]->copy()));
  if (m_ResolutionLabel) m_ResolutionLabel->SetText(UICopy::Settings_Resolution()->Vars(std::to_string(GetResolution()) + "%"));
}

void SettingsUI::SetQualityAndResolution() {
  const auto quality = m_GraphicsQualitySlider ? GraphicsQualityTypes(m_GraphicsQualitySlider->Value()) : GetQualitySettings();
  const int resolution = m_ResolutionSlider ? StepToResolution(m_ResolutionSlider->Value()) : GetResolution();
  const std::string qualityName(EnumNames<GraphicsQualityTypes>::Of(quality));
  const std::string suffix = resolution == 100 ? "" : "_" + std::to_string(resolution) + "p";
  UserSettingsData::SetQualityLevel(DQuality::GetQuality(qualityName + suffix));
  LogInfo("PERF - Graphics Quality amount now set to " + std::to_string(int(quality)));
  LogInfo("PERF - Graphics Quality now set to " + qualityName);
  LogInfo("PERF - Res now set to " + std::to_string(resolution));
  RefreshLabelsCopy();
}

}  // namespace UI::Settings
