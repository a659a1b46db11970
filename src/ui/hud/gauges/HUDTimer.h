#pragma once
#include <algorithm>
#include <cmath>
#include <functional>
#include "engine/animation/Sequence.h"
#include "engine/interface/Graphics.h"
#include "game/race/session/GameEvents.h"
#include "toolkit/widgets/NumberCountAnimator.h"
#include "ui/hud/HUDStrings.h"
#include "ui/hud/IHUDInitialize.h"
#include "ui/hud/Redraw.h"

namespace UI {

class HUDWarningSignaler;

// Remaining or elapsed race time, as its provider determines, in minutes, seconds and hundredths. It turns red and signals a
// warning when little time is left. Added time is announced beside it and counted up.
class HUDTimer : public engine::Component, public IHUDInitialize {
 public:
  static constexpr float LowTime = 10;  // s; the usual warning value of countdowns

  using ValueProviderDelegate = std::function<float()>;  // s
  ValueProviderDelegate ValueProvider;
  void Initialize() override;
  void SetWarningValue(float to) { mWarningValue = std::max(to, 0.f); }  // s, below which the timer warns; 0: never

  // The parts of a time in s. Full hours aren't shown.
  static int GetMinutes(float time) { return int(std::floor(std::fmod(time / 60, 60.f))); }
  static int GetSeconds(float time) { return int(std::floor(std::fmod(time, 60.f))); }
  static int GetCentiseconds(float time) { return int(std::floor((time - std::floor(time)) * 100)); }

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  float WarningValue() const { return mWarningValue; }
  bool ShowTimeExtensions() const { return mShowTimeExtensions; }
  void SetShowTimeExtensions(bool to) { mShowTimeExtensions = to; }

 private:
  float GetTimeValue() const { return ValueProvider ? std::max(ValueProvider(), 0.f) : 0; }
  void UpdateValue(float time, Redraw redraw = Redraw::IfChanged);  // shows the time, and warns if little is left
  bool IsCountingUp() const { return mCountUpRemaining > 0; }
  bool IsInWarning() const { return mWarningValue > 0 && mCurrentValue <= mWarningValue && !IsCountingUp(); }
  void UpdateWarning(Redraw redraw, bool isNextSecond);  // isNextSecond: the displayed second has changed, so the warning ticks
  void OnHudEvent(const EngineHUDEvent& event);

  // ---- time extensions, in s
  void PlayTimeAddedFx(float seconds);
  void StartCountUp(float seconds);
  void ShowTimeExtension(float amount);
  void OnExtensionShown();
  void PulseContainerSegment(engine::Color color);
  void PunchTimer();

  bool mInitialized = false;  // the widget may be active before its first race
  bool mShowTimeExtensions = true;
  bool mWasInWarning = false;
  float mCurrentValue = 0;     // s, on display; while it counts up, less than the real time
  float mWarningValue = 0;     // s
  double mLastUpdateTime = 0;  // s of real time
  HUDStrings mStringsMin{60, "00:"};
  HUDStrings mStringsSec{60, "00:"};
  HUDStrings mStringsCent{100, "00"};
  engine::Ref<HUDWarningSignaler> mWarningSignaler;
  engine::Ref<engine::Tween> mValuePunchTween;

  // After an extension, the display counts up from the time before the extension to the real time. Meanwhile it shows
  // mCountUpValue.
  float mCountUpValue = 0;      // s
  float mCountUpRemaining = 0;  // seconds still to be added; 0 or less if the timer isn't counting up

  float mTimeExtensionTotal = 0;              // s; sum of the extensions that are being shown
  engine::Vector2 mTimeExtensionPosition{0};  // position of the extension's text while it isn't animated
  engine::Ref<engine::Sequence> mTimeExtensionTween;
  NumberCountAnimator mTimeExtensionAnimator;

  engine::Ref<engine::RectTransform> m_ValueContainer;
  engine::Ref<engine::TextLabel> m_ValueMin;
  engine::Ref<engine::TextLabel> m_ValueSec;
  engine::Ref<engine::TextLabel> m_ValueCent;
  engine::Ref<engine::TextLabel> m_TimeExtensionText;
  engine::Color m_TimeExtensionPulseColor;
  engine::Color m_TextWarningColor{1, 0, 0, 1};
  float m_UpdateRate = .01f;  // s between two updates, if a frame takes less
};

}  // namespace UI
