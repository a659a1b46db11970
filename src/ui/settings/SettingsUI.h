#pragma once
#include <string>
#include <vector>
#include "engine/interface/Controls.h"
#include "game/profile/UserSettingsData.h"
#include "toolkit/widgets/ListSelector.h"

namespace UI::Settings {

// The controls for sound, steering and graphics, used by the settings popup and the pause menu. Each control may be absent. Changes
// are stored at once.
class SettingsUI : public engine::Component {
 public:
  ENUM_IN_CLASS(GraphicsQualityTypes, Low, Medium, High, Ultra)
  void Refresh();  // shows the stored settings

  void AtCreation() override;
  void AtEnable() override {
    if (m_RefreshOnEnable) Refresh();
  }
  void Declare(engine::Declaration& d) override;

 private:
  // An item of a selector, with its label.
  template <class T> struct ListSelectorItem {
    T value;
    Row<DCopy> label;
  };
  using Boost = UserSettingsData::Boost;
  using Orientation = UserSettingsData::Orientation;
  static std::vector<ListSelectorItem<Boost>> BoostControlTypes();  // depends on the steering control
  static std::vector<ListSelectorItem<Orientation>> ScreenOrientationTypes();
  static GraphicsQualityTypes GetQualitySettings();  // without the resolution
  static int GetResolution();                        // 50, 75 or 100 %

  // Controls report every change, even changes made by this class. So this class makes its changes within ChangeControls, and
  // handlers added with Subscribe are only called for changes by the player. Selectors call their handlers directly, so these
  // handlers check isRefreshing.
  template <class F> void ChangeControls(F change);
  template <auto Handler, class Control> void Subscribe(engine::Ref<Control> control);
  template <auto Handler> void HandleChangeByPlayer();
  void ShowStoredSettings();
  void UpdateSteeringControls();
  void UpdateBoostControls();
  void UpdateOrientation();
  void RefreshLabelsCopy();
  void SetQualityAndResolution();

  void OnSFXChanged();
  void OnMusicChanged();
  void OnSensitivityChanged();
  void OnSteerControlsChanged(int index);
  void OnBoostControlsChanged(int index);
  void OnScreenOrientationChanged(int index);
  void OnDragSteerInvertedChanged();
  void OnTapSteerInvertedChanged();
  void OnSteeringIndicatorChanged();

  bool m_RefreshOnEnable = true;
  bool isRefreshing = false;  // ChangeControls is running, so changes are ignored
  engine::Ref<engine::Slider> m_SfxVolume;
  engine::Ref<engine::Slider> m_MusicVolume;
  engine::Ref<engine::Slider> m_SensitivitySlider;
  engine::Ref<engine::Slider> m_GraphicsQualitySlider;  // 0 (low) to 3 (ultra)
  engine::Ref<engine::Slider> m_ResolutionSlider;       // 0 (50 %) to 2 (100 %)
  engine::Ref<ListSelector> m_SteerControlSelector;
  engine::Ref<ListSelector> m_BoostControlSelector;
  engine::Ref<ListSelector> m_OrientationSelector;
  engine::Ref<engine::Toggle> m_InvertSteeringDragToggle;
  engine::Ref<engine::Toggle> m_InvertSteeringTapToggle;
  engine::Ref<engine::Toggle> m_SteeringIndicatorToggle;
  engine::Ref<engine::TextLabel> m_GraphicsQualityLabel;
  engine::Ref<engine::TextLabel> m_ResolutionLabel;
};

// ---- also used by the other pages of the settings
void PlayToggleSound(bool isOn);
void Track(const char* action, const std::vector<std::string>& label);  // analytics

}  // namespace UI::Settings
