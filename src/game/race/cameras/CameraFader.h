#pragma once
#include "engine/render/ImageEffect.h"

// Covers the picture of its camera with one colour, to fade it out and in.
class CameraFader : public engine::ImageEffect {
 public:
  void SetAlpha(float to) { m_Alpha = engine::Clamp01(to); }  // 0 shows the picture, 1 hides it
  void Apply(engine::RenderTexture& source, engine::RenderTexture& destination) override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  engine::Color m_Color{0, 0, 0, 1};
  float m_Alpha = 0;
  engine::Owned<engine::Material> mFadeMaterial;
};
