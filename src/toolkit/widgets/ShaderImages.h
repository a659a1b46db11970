#pragma once
#include "engine/interface/Graphics.h"
#include "engine/render/Texture.h"

// Pictures that are drawn with special shaders.
namespace UI {

// A picture with a highlight that runs around its edge.
class ShineBorderImage : public engine::Image {
 public:
  ShineBorderImage() { SetShader("Kovra/UI/Shine Border"); }
  void AtLoaded() override {
    Image::AtLoaded();
    GetMaterial()->SetFloat("_RotationSpeed", m_ShineRotationSpeed);
  }
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  // to: the shape of the highlight; null: a soft spot
  void SetShineTexture(engine::Ref<engine::Texture> to) { GetMaterial()->SetTexture("_ShineTex", to); }

 private:
  float m_ShineRotationSpeed = 10;  // turns a minute
};

// A picture whose colours can be burnt as in paint programs, or changed in hue, saturation and value. Both effects are off by
// default.
template <class Picture> class ColorEffects : public Picture {
 public:
  ColorEffects() { this->SetShader("Kovra/UI/Default - Advanced"); }
  void AtLoaded() override {
    Picture::AtLoaded();
    Apply();
  }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetBurn(bool enabled, engine::Color color, float strength) {
    burnEnabled = enabled;
    burnColor = color;
    burnStrength = strength;
    Apply();
  }
  void SetHsv(bool enabled, engine::Vector3 to) {
    hsvEnabled = enabled;
    hsv = to;
    Apply();
  }

 private:
  void Apply();
  bool burnEnabled = false;
  bool hsvEnabled = false;
  engine::Color burnColor;
  float burnStrength = 0;        // 0 to 1
  engine::Vector3 hsv{1, 1, 1};  // hue in turns; factors for saturation and value
};
class AdvancedImage : public ColorEffects<engine::Image> {};        // used only by the widgets demo yet
class AdvancedRawImage : public ColorEffects<engine::RawImage> {};  // not used yet

}  // namespace UI
