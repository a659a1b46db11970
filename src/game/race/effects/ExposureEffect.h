#pragma once
#include "engine/core/Routine.h"
#include "engine/render/ImageEffect.h"

// Dazzles the player: flashes a colour over the picture of its camera. UI::Fader does the same for the whole screen, including
// menus. Runs in real time, so that neither slow motion nor a pause delays it. Disabled between flashes.
class ExposureEffect : public engine::ImageEffect {
 public:
  ENUM_IN_CLASS(FadeState, None, FadeIn, FadeOut)
  // Starts a flash, which replaces a running one. strength: of this flash, 0 to 1. Durations in s.
  void Flash(engine::Color color, float strength, float durationIn, float durationOut);
  void Clear();

  void Apply(engine::RenderTexture& source, engine::RenderTexture& destination) override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDisable() override { Clear(); }
  void EachFrame() override;

  // ---- not called by the game yet
  void FlashWhite(float strength, float durationIn, float durationOut) { Flash({1, 1, 1, 1}, strength, durationIn, durationOut); }
  void FlashFullWhite(float durationIn, float durationOut) { FlashWhite(1, durationIn, durationOut); }
  FadeState State() const { return mFadeState; }
  engine::Routine WaitForFadeToComplete();  // waits for the whole flash
  engine::Routine WaitForFadeInToComplete() { return WaitWhile(FadeState::FadeIn); }
  engine::Routine WaitForFadeOutToComplete() { return WaitWhile(FadeState::FadeOut); }

 private:
  engine::Routine WaitWhile(FadeState state);
  void StartFade(FadeState state);
  engine::Owned<engine::Material> mMaterial;
  float m_Strength = 1;  // factor for all flashes; set by the template
  FadeState mFadeState = FadeState::None;
  double mFadeStartTime = 0;  // s, real time
  float mFadeInTime = 0;      // s
  float mFadeOutTime = 0;     // s
};
