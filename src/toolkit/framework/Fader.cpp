#include "toolkit/framework/Fader.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

namespace UI {

REGISTER(Fader);

void Fader::Declare(Declaration& d) {
  Component::Declare(d);
  d.Field("image", m_Image);
  OPTIONAL(waiting);
}

void Fader::OnAwake() {
  mCanvas = object->Get<Canvas>();
  if (Ref<CanvasGroup> group = object->Get<CanvasGroup>()) {
    group->SetAlpha(1);
    group->SetInteractable(true);
    group->SetBlocksTouches(true);
  }
}
void Fader::AtEnable() {
  mFadeCurrentValue = m_Image->GetColor();
  RefreshImage();
}

void Fader::MoveToFront() {
  object->SetAsLastSibling();
  object->SetActive(true);
}

void Fader::RefreshImage() {
  m_Image->SetColor(mFadeCurrentValue);
  m_Image->SetTouchTarget(true);
  mCanvas->SetEnabled(mFadeCurrentValue.a > 0);
}

// ---- fades

bool Fader::IsFading() { return IsInstantiated() && _Instance()->mFading; }
bool Fader::IsFaderOnScreen() {
  return IsInstantiated() && (_Instance()->mFading || _Instance()->mFadeState == FadeState::OnScreen);
}
void Fader::SetFadeDelay(float delay) {
  if (IsInstantiated()) _Instance()->mFadeDelay = delay;
}
void Fader::FadeToColor(float duration, Color color) {
  if (!IsInstantiated()) return;
  _Instance()->MoveToFront();
  if (duration > 0) _Instance()->StartFade(duration, color);
  else _Instance()->ShowAtOnce(color);
}

void Fader::StartFade(float duration, Color color) {
  mFading = true;
  mFadeDuration = duration;
  mFadeStartTime = Timers::UITime();
  mFadeStartValue = mFadeCurrentValue;
  mFadeTargetValue = color;
  mFadeCurrentValue = m_Image->GetColor();  // keeps the colour of a running flash until the first step of the fade
  RefreshImage();
}

void Fader::ContinueFade() {
  mFadeDelay -= Timers::UIDT();
  if (mFadeDelay > 0) return;  // the duration already runs during the delay, so the fade appears part-way through
  const float t = Clamp01(float(Timers::UITime() - mFadeStartTime) / mFadeDuration);
  mFadeCurrentValue = mFadeStartValue.Mix(mFadeTargetValue, t);
  mFading = t < 1;
  RefreshImage();
}

void Fader::ShowAtOnce(Color color) {
  mFading = false;
  if (mFlashRoutine) mFlashRoutine->Stop();
  mFadeCurrentValue = color;
  EndFlash();
}

// Shows the ring once the screen has been black for a while. It disappears together with the black.
void Fader::RefreshRing() {
  constexpr float delay = .3f;          // s
  constexpr float fadeDuration = .25f;  // s
  timeInBlack = mFadeCurrentValue == Black ? timeInBlack + Clock::realDelta : 0;
  if (timeInBlack > 0) waiting->SetAlpha(Clamp01((timeInBlack - delay) / fadeDuration));
  else waiting->SetAlpha(std::min(waiting->Alpha(), mFadeCurrentValue.a));
}

void Fader::EachFrame() {
  if (waiting) RefreshRing();
  if (mFading) ContinueFade();
}

Routine Fader::WaitFadeComplete() {
  while (IsFading()) co_await NextFrame();
}
Routine Fader::WaitFadeToColor(float duration, Color color) {
  FadeToColor(duration, color);
  co_await WaitFadeComplete();
}

// ---- flashes

void Fader::Flash(Color color, float strength, float durationIn, float durationOut) {
  if (mFlashRoutine) mFlashRoutine->Stop();
  mFadeState = FadeState::None;
  m_Image->SetColor(Clear);
  mCanvas->SetEnabled(false);
  if (durationIn <= 0 && durationOut <= 0) return;

  object->SetActive(true);
  SetEnabled(true);
  mCanvas->SetEnabled(true);
  m_Image->SetTouchTarget(false);
  mFlashRoutine = StartRoutine(FlashRoutine(color, strength, durationIn, durationOut));
}

Routine Fader::FlashRoutine(Color color, float strength, float durationIn, float durationOut) {
  if (durationIn > 0) co_await FlashPart(FadeState::FadeIn, color, 0, strength, durationIn);
  if (durationOut > 0) co_await FlashPart(FadeState::FadeOut, color, strength, 0, durationOut);
  EndFlash();
}

Routine Fader::FlashPart(FadeState state, Color color, float from, float to, float duration) {
  mFadeState = state;
  const double start = Clock::realTime;
  float t = 0;
  while (t < 1) {
    t = float(Clock::realTime - start) / duration;
    m_Image->SetColor({color.r, color.g, color.b, Lerp(from, to, t)});
    co_await NextFrame();
  }
}

void Fader::EndFlash() {
  RefreshImage();
  mFadeState = mCanvas->IsEnabled() ? FadeState::OnScreen : FadeState::None;
}

Routine Fader::WaitForFadeToComplete() {
  while (mFadeState == FadeState::FadeIn || mFadeState == FadeState::FadeOut) co_await NextFrame();
}
Routine Fader::WaitWhile(FadeState state) {
  while (mFadeState == state) co_await NextFrame();
}

}  // namespace UI
