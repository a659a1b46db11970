#pragma once
#include "engine/core/Routine.h"
#include "engine/render/Camera.h"

// Flashes a colour over the whole picture of its camera, to dazzle the player. Runs in real time, so that neither slow motion nor a
// pause delays it. Disabled between flashes.
class ExposureEffect : public engine::ImageEffect {
 public:
  ENUM_IN_CLASS(FadeState, None, FadeIn, FadeOut)
  // Starts a flash, which replaces a running one. Durations in s.
  void Flash(engine::Color color, float strength, float durationIn, float durationOut);
  void FlashWhite(float strength, float durationIn, float durationOut) { Flash({1, 1, 1, 1}, strength, durationIn, durationOut); }
  void FlashFullWhite(float durationIn, float durationOut) { FlashWhite(1, durationIn, durationOut); }
  void Clear();
  FadeState State() const { return mFadeState; }
  engine::Routine WaitForFadeToComplete();
  engine::Routine WaitForFadeInToComplete() { return WaitWhile(FadeState::FadeIn); }
  engine::Routine WaitForFadeOutToComplete() { return WaitWhile(FadeState::FadeOut); }

  void Apply(engine::RenderTexture& source, engine::RenderTexture& destination) override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDisable() override { Clear(); }
  void EachFrame() override;

 private:
  engine::Routine WaitWhile(FadeState state);
  void StartFade(FadeState state);
  engine::Owned<engine::Material> mMaterial;
  float m_Strength = 1;  // factor for all flashes
  FadeState mFadeState = FadeState::None;
  double fadeStartTime = 0;  // s, real time
  float durationIn = 0;      // s
  float durationOut = 0;     // s
};
