#include "game/race/effects/ExposureEffect.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

REGISTER(ExposureEffect);

static const engine::PropertyId colour = "_Color", blend = "_Blend", strength = "_Strength";

void ExposureEffect::Declare(engine::Declaration& d) {
  ImageEffect::Declare(d);
  FIELD(m_Strength);
}
void ExposureEffect::AtCreation() {
  mMaterial = engine::Material::Create("Kovra/Post Effects/Exposure");
  SetEnabled(false);
}

void ExposureEffect::Flash(engine::Colour color, float howStrong, float in, float out) {
  if (in <= 0 && out <= 0) return SetEnabled(false);
  durationIn = in;
  durationOut = out;
  if (mMaterial) {
    mMaterial->SetColour(colour, {color.r * howStrong, color.g * howStrong, color.b * howStrong, color.a * howStrong});
    mMaterial->SetFloat(strength, m_Strength);
  }
  SetEnabled(true);
  Begin(in > 0 ? FadeState::FadeIn : FadeState::FadeOut);
}
void ExposureEffect::Begin(FadeState state) {
  mFadeState = state;
  begun = engine::Clock::realTime;
  if (mMaterial) mMaterial->SetFloat(blend, state == FadeState::FadeOut);
}
void ExposureEffect::Clear() {
  mFadeState = FadeState::None;
  if (mMaterial) mMaterial->SetFloat(blend, 0);
}

void ExposureEffect::EachFrame() {
  if (mFadeState == FadeState::None) return SetEnabled(false);
  const bool isFadingIn = mFadeState == FadeState::FadeIn;
  const float share = float(engine::Clock::realTime - begun) / (isFadingIn ? durationIn : durationOut);
  if (share < 1) {
    if (mMaterial) mMaterial->SetFloat(blend, isFadingIn ? share : 1 - share);
  } else if (isFadingIn && durationOut > 0) Begin(FadeState::FadeOut);
  else SetEnabled(false);
}

void ExposureEffect::Apply(engine::RenderTexture& source, engine::RenderTexture& destination) {
  if (mMaterial) Draw(source, destination, *mMaterial);
  else Copy(source, destination);
}

engine::Routine ExposureEffect::WaitForFadeToComplete() {
  const engine::Ref<ExposureEffect> self = this;
  while (self && self->mFadeState != FadeState::None) co_await engine::NextFrame();
}
engine::Routine ExposureEffect::WaitWhile(FadeState state) {
  const engine::Ref<ExposureEffect> self = this;
  while (self && self->mFadeState == state) co_await engine::NextFrame();
}
