#pragma once
#include "engine/render/ImageEffect.h"

// Covers the picture of its camera with one colour.
class CameraFader : public engine::ImageEffect {
 public:
  void SetColor(engine::Color to) { m_Color = to; }
  void SetAlpha(float to) { m_Alpha = engine::Clamp01(to); }  // 0 shows the picture, 1 hides it
  void Apply(engine::RenderTexture& source, engine::RenderTexture& destination) override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  engine::Owned<engine::Material> mFadeMaterial;
  engine::Color m_Color{0, 0, 0, 1};
  float m_Alpha = 0;
};
