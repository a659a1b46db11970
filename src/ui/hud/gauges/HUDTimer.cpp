/*
 * Polls ValueProvider, at most once per m_UpdateRate, and spreads the time over three labels.
 * UpdateValue writes them and then lets UpdateWarning set the colour, the ticking sound and the
 * signaler found among the ancestors. A HUD event with added time starts two separate animations:
 * EachFrame raises the displayed value in steps up to the real time, while a sequence moves and
 * fades the text that names the extension. Before Initialize, UpdateValue leaves the labels alone.
 */
#include "ui/hud/gauges/HUDTimer.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/text/NumberFormat.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "ui/hud/HUDWarningSignaler.h"
#include "ui/hud/gauges/HUDEffects.h"

using namespace engine;

namespace UI {

REGISTER(HUDTimer);

void HUDTimer::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_ValueContainer);
  FIELD(m_ValueMin);
  FIELD(m_ValueSec);
  FIELD(m_ValueCent);
  OPTIONAL(m_TimeExtensionText);
  FIELD(m_TimeExtensionPulseColor);
  FIELD(m_TextWarningColor);
  FIELD(m_UpdateRate);
}

void HUDTimer::AtCreation() {
  // Without this optional text, ShowTimeExtension returns early too, but the count-up and the
  // pulse still run.
  if (!m_TimeExtensionText) return;
  mTimeExtensionAnimator.SetFormatter([](float seconds) {
    const std::string unit = UICopy::General_Time_Unit()->Item(0);  // "s" in the player's language
    return "+" + FormatNumber(std::floor(seconds), "n0") + unit;
  });
  mTimeExtensionAnimator.SetSetter([this](const std::string& text) { m_TimeExtensionText->SetText(text); });
  // Must be read before the first animation moves the text. Each announcement starts from this
  // position, so an interrupted one leaves no offset behind.
  mTimeExtensionPosition = m_TimeExtensionText->rect.AnchoredPosition();
  m_TimeExtensionText->object->SetActive(false);
}

void HUDTimer::Initialize() { mInitialized = true; }

void HUDTimer::AtEnable() {
  GameEvents::EngineHUDEventTriggered.Add<&HUDTimer::OnHudEvent>(this);
  mWarningSignaler = object->Get<HUDWarningSignaler>(Scope::Ancestors, Inactive::Include);
  // Always redraws an unchanged time, and also keeps the warning from ticking for a second that
  // passed while the timer was disabled.
  UpdateValue(GetTimeValue(), Redraw::Always);
}

void HUDTimer::AtDisable() { GameEvents::EngineHUDEventTriggered.Remove<&HUDTimer::OnHudEvent>(this); }
// The sequence moves this timer's text and calls OnExtensionShown on it, so it mustn't outlive the
// timer.
void HUDTimer::AtDestruction() { Kill(mTimeExtensionTween); }

void HUDTimer::OnHudEvent(const EngineHUDEvent& event) {
  // If extensions aren't shown, the display takes over the longer time at its next update, without
  // counting up.
  if (!mShowTimeExtensions) return;
  if (event.eventType == HUD_EVENT_TYPE::countdownTimeExtend || event.eventType == HUD_EVENT_TYPE::timeAdded)
    PlayTimeAddedFx(event.eventParam);
}

// ---- the time

void HUDTimer::UpdateValue(float time, Redraw redraw) {
  if (!mInitialized) return;
  // Set before the return below, so that a time that stands still is also polled only at
  // m_UpdateRate.
  mLastUpdateTime = Clock::realTime;
  if (redraw == Redraw::IfChanged && time == mCurrentValue) return;
  // Compares with the old value, so it has to precede the assignment. From 9.02 to 8.98 the floor
  // changes from 9 to 8, and a warning would tick.
  const bool isNextSecond = std::floor(mCurrentValue) != std::floor(time);
  mCurrentValue = time;
  // 75.5 s is split into 1, 15 and 50.
  m_ValueMin->SetText(mStringsMin.Get(GetMinutes(time)));
  m_ValueSec->SetText(mStringsSec.Get(GetSeconds(time)));
  m_ValueCent->SetText(mStringsCent.Get(GetCentiseconds(time)));
  UpdateWarning(redraw, isNextSecond);
}

void HUDTimer::UpdateWarning(Redraw redraw, bool isNextSecond) {
  // Reads mCurrentValue, which UpdateValue has just set. It is false during a count-up, so the red
  // colour and the ticking pause until that ends.
  const bool isWarning = IsInWarning();
  if (mWarningSignaler) mWarningSignaler->SetSignalling(isWarning);
  if (isWarning && isNextSecond && redraw == Redraw::IfChanged) Data_Audio::sounds().UIGameTimerCount()->Play();
  if (mWasInWarning == isWarning) return;
  mWasInWarning = isWarning;
  constexpr Color white{1, 1, 1, 1};
  for (auto& label : {m_ValueMin, m_ValueSec, m_ValueCent}) label->SetColor(isWarning ? m_TextWarningColor : white);
}

void HUDTimer::EachFrame() {
  if (!mInitialized || !ValueProvider || Clock::realTime - mLastUpdateTime < m_UpdateRate) return;
  float time = GetTimeValue();
  if (IsCountingUp()) {
    constexpr float step = 1;  // seconds added in each frame, so that even a long extension is counted in a moment
    // Example: 5 s are on display, 10 s are added and the provider returns 15. The count-up starts
    // with value 5 and remainder 10, and this step shows 6. It ends when the remainder is used up
    // or the value passes the real time, which keeps running meanwhile.
    mCountUpRemaining -= step;
    mCountUpValue += step;
    PunchTimer();
    const bool hasReachedTime = time < mCountUpValue;
    // Cleared before UpdateValue, so that this same update can warn again if the time is still
    // low.
    if (hasReachedTime) mCountUpRemaining = 0;
    else time = mCountUpValue;
  }
  UpdateValue(time);
}

// ---- time extensions

void HUDTimer::PlayTimeAddedFx(float seconds) {
  // A deduction has no effects. The next update just shows the lower time.
  if (seconds <= 0) return;
  if (mWarningSignaler) mWarningSignaler->StopSignalling();  // ends the header's red warning, which would hide the pulse below
  StartCountUp(seconds);
  ShowTimeExtension(seconds);
  PulseContainerSegment(m_TimeExtensionPulseColor);
}

void HUDTimer::StartCountUp(float seconds) {
  const float time = GetTimeValue();
  // The provider's time is taken to include the extension already, so subtracting it gives the
  // time before.
  mCountUpValue = time - seconds;
  mCountUpRemaining = time - mCurrentValue;
}

void HUDTimer::PulseContainerSegment(Color color) { HUDEffects::PulseHeader(*object, color); }
void HUDTimer::PunchTimer() { HUDEffects::PunchIfIdle(mValuePunchTween, m_ValueContainer, 1.1f); }

// Announces the added time: the text rises and fades in, swells for a moment, then leaves to the right.
void HUDTimer::ShowTimeExtension(float amount) {
  // Times in the animation, in s
  constexpr float fadeInDuration = .35f;
  constexpr float growDuration = .05f;
  constexpr float shrinkDuration = .2f;
  constexpr float fadeOutStart = .85f;
  constexpr float fadeOutDuration = .25f;
  // Distances in units
  constexpr float riseDistance = 30;
  constexpr float leaveDistance = 20;
  if (!m_TimeExtensionText) return;
  // Read before the total grows: above 0, it means that an announcement is still on display. If 10
  // s follow while +5 is shown, the number counts from 5 to 15 instead of starting at 0.
  const float previousTotal = mTimeExtensionTotal > 0 ? mTimeExtensionAnimator.CurrentValue() : 0;
  mTimeExtensionTotal += amount;  // extensions in quick succession show their sum
  // If the old sequence ran on, its end would hide the text and clear the total in the middle of
  // the new announcement.
  Kill(mTimeExtensionTween);
  Ref<RectTransform> textRect = &m_TimeExtensionText->rect;
  m_TimeExtensionText->object->SetActive(true);
  m_TimeExtensionText->SetAlpha(0);
  textRect->SetAnchoredPosition(mTimeExtensionPosition - Vector2(0, riseDistance));
  textRect->SetLocalScale(.75f);

  Ref<Sequence> sequence = Sequence::Create();
  sequence->Insert(0, Tween::Fade(m_TimeExtensionText, 1, fadeInDuration));
  sequence->Insert(0, Tween::AnchorMove(textRect, mTimeExtensionPosition, fadeInDuration));
  sequence->Insert(0, Tween::Scale(textRect, 1, fadeInDuration)->SetEase(Ease::OutBack));
  // The swelling ends at .6 s, the text then rests until .85 s, and it is gone at 1.1 s.
  sequence->Insert(fadeInDuration, Tween::Scale(textRect, 1.2f, growDuration));
  sequence->Insert(fadeInDuration + growDuration, Tween::Scale(textRect, 1, shrinkDuration)->SetEase(Ease::InOutQuad));
  sequence->Insert(fadeOutStart, Tween::Fade(m_TimeExtensionText, 0, fadeOutDuration)->SetEase(Ease::InQuad));
  sequence->Insert(
      fadeOutStart, Tween::AnchorMoveX(textRect, leaveDistance, fadeOutDuration)->SetRelative()->SetEase(Ease::InQuad));
  sequence->SetUnscaled()->OnComplete(To<&HUDTimer::OnExtensionShown>(this));
  mTimeExtensionTween = sequence;
  // The total keeps its fractions: two extensions of 2.5 s show +2 and then +5. The count takes as
  // long as the fade-in, so the number is final when the text swells.
  mTimeExtensionAnimator.FromToFixedDuration(previousTotal, std::floor(mTimeExtensionTotal), fadeInDuration);
}

void HUDTimer::OnExtensionShown() {
  // Makes the next extension count from 0 again.
  mTimeExtensionTotal = 0;
  m_TimeExtensionText->object->SetActive(false);
}

}  // namespace UI
