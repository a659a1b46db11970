#pragma once
#include "engine/core/Routine.h"
#include "engine/render/Camera.h"

// Flashes of light over all that its camera sees: for whoever blinds the player. Their times are real ones, so that neither
// slow motion nor a pause holds them up. Switched off between them.
class ExposureEffect : public engine::ImageEffect {
 public:
  ENUM_IN_CLASS(FadeState, None, FadeIn, FadeOut)
  void Flash(engine::Colour color, float strength, float durationIn, float durationOut);  // s; in place of one that runs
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
  void Begin(FadeState state);
  engine::Owned<engine::Material> mMaterial;
  float m_Strength = 1;  // of all its flashes
  FadeState mFadeState = FadeState::None;
  double begun = 0;                       // s, real time
  float durationIn = 0, durationOut = 0;  // s
};
