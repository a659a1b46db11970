/*
 * Shows the health of the bound car as a fill that eases towards it. Binding and enabling set the
 * view at once; after that UpdateView moves the fill in each frame, picks the colours, starts or
 * ends the fade, and flashes when the health has dropped. The fade and the flash each keep a
 * tween, which is killed before a new state is set.
 */
#include "ui/hud/markers/HUDFloatingInfoHealthBar.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/vehicle/physics/DriftCar.h"

using namespace engine;

namespace UI {

REGISTER(HUDFloatingInfoHealthBar);

void HUDFloatingInfoHealthBar::FillColor::Declare(Declaration& d) {
  FIELD(Threshold);
  FIELD(Top);
  FIELD(Bottom);
}

void HUDFloatingInfoHealthBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Fill);
  OPTIONAL(m_Flash);
  FIELD(m_Colors);
  FIELD(m_FadeOutThreshold);
  FIELD(m_FlashOnDamage);
  OPTIONAL(m_DamageLimitMarker);
}

void HUDFloatingInfoHealthBar::AtCreation() {
  mGroup = object->Get<CanvasGroup>();
  SetupFlashFill();
  if (mMaxWidth <= 0) SetWidth(Rect().Width());  // takedown targets set it before the bar is active
}

void HUDFloatingInfoHealthBar::SetupFlashFill() {
  if (!m_Flash) return;
  m_Flash->SetAlpha(0);
  m_Flash->object->SetParent(m_Fill->object->Parent(), KeptPose::Local);
  m_Flash->object->SetAsLastSibling();
  m_Flash->rect.SetPlace(m_Fill->rect.Place());
  m_Flash->object->SetActive(false);
}

// A width of 0 or less counts as unset: AtCreation then takes the object's own width.
void HUDFloatingInfoHealthBar::SetWidth(float width) {
  mMaxWidth = std::max(width, 0.f);
  Rect().SetWidth(mMaxWidth);
}

// The marker is placed only here, so a limit or width that is set later doesn't move it until the
// next binding.
void HUDFloatingInfoHealthBar::OnBinding(Ref<KovraEngine::DriftCar>) {
  UpdateDamageMarker();
  UpdateImmediately();
}

void HUDFloatingInfoHealthBar::UpdateImmediately() {
  if (!HasBoundData()) return;
  UpdateView(Transition::Instant);
  const bool isHidden = IsHealthy() && !AlwaysShow;
  // Has to come after UpdateView, which may have begun a delayed fade. SetAlpha ends it, so that a
  // healthy bar is hidden at once.
  SetAlpha(isHidden ? 0 : 1);
}

void HUDFloatingInfoHealthBar::UpdateView(Transition transition) {
  constexpr float easeRate = 6;  // 1/s; the higher, the faster the bar follows the health
  // The previous target, not the displayed fill, is compared below, so one drop causes one flash
  // although the fill shrinks over many frames.
  const float previousHealth = std::exchange(mFillTarget, Data()->HealthP());
  // At 60 frames per second the factor is 6 / 60 = .1: after a drop from 1 to .5 the fill shows
  // .95, then .905.
  mFillCurrent = transition == Transition::Instant ? mFillTarget : Lerp(mFillCurrent, mFillTarget, Clock::realDelta * easeRate);
  const bool hasSettled = std::abs(mFillCurrent - mFillTarget) < .005f;
  if (hasSettled) mFillCurrent = mFillTarget;
  m_Fill->rect.SetWidth(mFillCurrent * mMaxWidth);
  if (m_Flash && m_Flash->object->IsSwitchedOn()) FitFlash();

  // Reached in every settled frame; FadeOut returns while a fade is pending, so the delay isn't
  // restarted.
  if (hasSettled && IsHealthy()) FadeOut(/*delay=*/1);
  else SetAlpha(1);  // also ends a fade
  UpdateColor();
  // A bar that is bound to another car may have shown more health before, which is no damage.
  const bool isDamaged = transition == Transition::Animated && mFillTarget < previousHealth;
  if (isDamaged && m_FlashOnDamage) Flash();
}

// m_Colors begins with the lowest threshold; the template has to list them in this order.
void HUDFloatingInfoHealthBar::UpdateColor() {
  if (m_Colors.empty()) return;
  // With thresholds .3, .6 and 1, a health of .5 takes the colours of .6. At full health none is
  // greater, and the last entry applies.
  const auto found = std::ranges::find_if(m_Colors, [&](const FillColor& c) { return c.Threshold > mFillTarget; });
  const FillColor& colors = found == m_Colors.end() ? m_Colors.back() : *found;
  m_Fill->SetColor(colors.Top);
  m_Fill->SetLower(colors.Bottom);
}

void HUDFloatingInfoHealthBar::UpdateDamageMarker() {
  if (!m_DamageLimitMarker) return;
  const bool isVisible = AlwaysShow && DamageLimitRatio > 0;
  m_DamageLimitMarker->object->SetActive(isVisible);
  if (isVisible)
    m_DamageLimitMarker->rect.SetAnchoredPosition({DamageLimitRatio * mMaxWidth, m_DamageLimitMarker->rect.AnchoredPosition().y});
}

// ---- fades and flash

void HUDFloatingInfoHealthBar::SetAlpha(float alpha) {
  if (!mGroup) return;  // the bar isn't created yet
  Kill(mFadeTween);
  mGroup->SetAlpha(alpha);
}

void HUDFloatingInfoHealthBar::FadeOut(float delay) {
  const bool isVisible = mGroup && mGroup->Alpha() > 0;
  if (!isVisible || AlwaysShow || mFadeTween) return;
  mFadeTween = Tween::Fade(mGroup, 0, .5f)->SetEase(Ease::Linear)->SetUnscaled()->SetDelay(delay);
}

void HUDFloatingInfoHealthBar::ShowImmediately() {
  if (!HasBoundData()) return;
  // Has to precede UpdateView, because FadeOut does nothing at an alpha of 0 and the bar would not
  // fade again after being shown.
  SetAlpha(1);
  UpdateView(Transition::Animated);  // the fill still grows gradually
  Flash();
}

void HUDFloatingInfoHealthBar::FitFlash() { m_Flash->rect.SetSize(m_Fill->rect.Size()); }

void HUDFloatingInfoHealthBar::Flash() {
  if (!m_Flash) return;
  Kill(mFlashTween);
  m_Flash->SetAlpha(1);
  FitFlash();
  m_Flash->object->SetActive(true);
  // Stays opaque for .2 s, then fades for .3 s; a further hit starts this anew.
  mFlashTween = Tween::Fade(m_Flash, 0, .3f)
                    ->SetEase(Ease::InQuad)
                    ->SetUnscaled()
                    ->SetDelay(.2f)
                    ->OnComplete(To<&HUDFloatingInfoHealthBar::HideFlash>(this));
}

void HUDFloatingInfoHealthBar::HideFlash() { m_Flash->object->SetActive(false); }

}  // namespace UI
