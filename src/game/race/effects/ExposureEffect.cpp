/*
 * Flashes a colour over a camera's picture by moving the material's _Blend up to 1 and back to 0.
 * Flash stores both durations and starts the first phase, EachFrame derives the blend from the
 * time since that phase began, and Apply draws the picture through the material. A flash ends by
 * disabling the component: AtDisable calls Clear, which sets the state to None, and that also
 * releases the waiting routines.
 */
#include "game/race/effects/ExposureEffect.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

REGISTER(ExposureEffect);

static const engine::PropertyId exposureBlend = "_Blend";  // how much of the flash is visible, 0 to 1

void ExposureEffect::Declare(engine::Declaration& d) {
  ImageEffect::Declare(d);
  FIELD(m_Strength);
}
void ExposureEffect::AtCreation() {
  mMaterial = engine::Material::Create("Kovra/Post Effects/Exposure");
  SetEnabled(false);
}

void ExposureEffect::Flash(engine::Color color, float strength, float durationIn, float durationOut) {
  static const engine::PropertyId colorId = "_Color", strengthId = "_Strength";
  // Also ends a running flash. Past this line at least one duration is positive, and a phase
  // without duration is skipped, so EachFrame never divides by 0.
  if (durationIn <= 0 && durationOut <= 0) return SetEnabled(false);
  mFadeInTime = durationIn;
  mFadeOutTime = durationOut;
  if (mMaterial) {
    mMaterial->SetColor(colorId, {color.r * strength, color.g * strength, color.b * strength, color.a * strength});
    mMaterial->SetFloat(strengthId, m_Strength);
  }
  SetEnabled(true);
  StartFade(durationIn > 0 ? FadeState::FadeIn : FadeState::FadeOut);
}
void ExposureEffect::StartFade(FadeState state) {
  mFadeState = state;
  mFadeStartTime = engine::Clock::realTime;
  if (mMaterial) mMaterial->SetFloat(exposureBlend, state == FadeState::FadeOut ? 1.f : 0.f);
}
void ExposureEffect::Clear() {
  mFadeState = FadeState::None;
  if (mMaterial) mMaterial->SetFloat(exposureBlend, 0);
}

void ExposureEffect::EachFrame() {
  if (mFadeState == FadeState::None) return SetEnabled(false);
  const bool isFadingIn = mFadeState == FadeState::FadeIn;
  // With a fade-in of 0.2 s, 0.05 s after its start give 0.25, which is also the blend. The same
  // progress in a fade-out gives a blend of 0.75.
  const float progress = float(engine::Clock::realTime - mFadeStartTime) / (isFadingIn ? mFadeInTime : mFadeOutTime);
  if (progress < 1) {
    if (mMaterial) mMaterial->SetFloat(exposureBlend, isFadingIn ? progress : 1 - progress);
  } else if (isFadingIn && mFadeOutTime > 0) {
    // The fade-out counts from this frame, so a late end of the fade-in doesn't shorten it.
    StartFade(FadeState::FadeOut);
  } else {
    SetEnabled(false);
  }
}

void ExposureEffect::Apply(engine::RenderTexture& source, engine::RenderTexture& destination) {
  if (mMaterial) Draw(source, destination, *mMaterial);
  else Copy(source, destination);
}

// These two routines keep a reference to this object, to notice if it is destroyed while they wait.
engine::Routine ExposureEffect::WaitForFadeToComplete() {
  const engine::Ref<ExposureEffect> self = this;
  while (self && self->mFadeState != FadeState::None) co_await engine::NextFrame();
}
engine::Routine ExposureEffect::WaitWhile(FadeState state) {
  const engine::Ref<ExposureEffect> self = this;
  while (self && self->mFadeState == state) co_await engine::NextFrame();
}
