#pragma once
#include <string_view>
#include <vector>
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Texture.h"
#include "toolkit/framework/AnimationDefinition.h"

namespace UI {

// Tints all graphics below it in the hierarchy.
class CanvasGroupTint : public engine::RectPart {
 public:
  engine::Color GetColor() const { return m_Color; }
  void SetColor(engine::Color to) {  // visible from the next frame on
    m_Color = to;
    mDirty = true;
  }
  void UpdateRendererList();  // has to be called when graphics are added or removed further below
  void UpdateTint();
  void AtCreation() override { UpdateRendererList(); }
  void AtEnable() override { UpdateTint(); }
  void AtChildrenChanged() override { UpdateRendererList(); }
  void EachFrame() override { UpdateTint(); }
  void Declare(engine::Declaration& d) override;

 private:
  std::vector<engine::Ref<engine::Graphic>> mRenderers;
  engine::Color m_Color;
  bool mDirty = false;
};
namespace CanvasGroupTintExtensions {  // tweens whose target is the tint
engine::Ref<engine::Tween> DOColor(engine::Ref<CanvasGroupTint> tint, engine::Color endValue, float duration);
engine::Ref<engine::Tween> DOFade(engine::Ref<CanvasGroupTint> tint, float endValue, float duration);
}  // namespace CanvasGroupTintExtensions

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
  void SetShineTexture(engine::Ref<engine::Texture> to) { GetMaterial()->SetTexture("_ShineTex", to); }  // null for a soft spot

 private:
  float m_ShineRotationSpeed = 10;  // turns a minute
};

// A picture with a colour burn effect, and with changes in hue, saturation and value.
template <class Picture> class Advanced : public Picture {
 public:
  Advanced() { this->SetShader("Kovra/UI/Default - Advanced"); }
  static void SetShaderFeature(engine::Material& material, std::string_view keyword, bool enabled);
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
class AdvancedImage : public Advanced<engine::Image> {};
class AdvancedRawImage : public Advanced<engine::RawImage> {};

}  // namespace UI

// A highlight that sweeps over a panel at regular intervals.
class Sheen : public engine::RectPart {
 public:
  void Animate(bool active);  // true starts one sweep, false stops the running one
  bool IsDistanceOverriden() const { return overrideDistance != 0; }
  void AtCreation() override;
  void EachFrame() override;
  void AtDestruction() override { Animate(false); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetAnimationActive(bool active) { SetEnabled(active); }  // enables the periodic sweeps

  // ---- not called by the game yet
  void ResetPosition();

  // ---- not called by the game yet
  float ComputeDistance() const { return rect.Width() + 1.5f * sheenImage->rect.Width(); }  // for a whole sweep, in units

 private:
  engine::Ref<engine::Graphic> sheenImage;
  // 0: the default
  float overridePeriod = 0;    // s
  float overrideSpeed = 0;     // units/s
  float overrideDistance = 0;  // units

  bool animateAtCreation = true;           // sweeps at regular intervals
  bool immediatelyStartAnimating = false;  // sweeps once as soon as it exists
  engine::Vector2 direction{1, 0};
  AnimationDefinition anim = AnimationDefinition::Get("sheen");  // its duration is a speed, its delay the period
  engine::Vector2 startingAnchorPosition{0};
};

// Scrolls the texture of the raw image on the same object.
class RawImageAnimateUV : public engine::Component {
 public:
  void AtCreation() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RawImage> mImage;
  engine::Vector2 m_Speed{0};  // textures/s
};

// Plays the frames of a sprite sheet in a raw image, row by row from the top left.
class RawImageSpriteSheetLooper : public engine::Component {
 public:
  engine::Event<> OnEndOfSpriteSheetReached;
  void SetToFirstFrame() { SetFrame(startFrameOffset); }
  void SetFrame(int frameIndex);  // wraps around after the last frame
  void StepUvRect() { SetFrame(frame + 1); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetSpriteSheet(engine::Ref<engine::Texture> to) { rawImage->SetTexture(to); }
  engine::Ref<engine::Texture> SpriteSheet() const { return rawImage->GetTexture(); }
  void SetUvRectTopLeftCorner() { SetFrame(0); }
  void PlayAnimationOnceFromStart(float fps);  // continues to the end while the object is inactive

 private:
  engine::Routine Play(float fps);
  engine::Ref<engine::RawImage> rawImage;
  int rowCount = 5;     // frames in a row
  int columnCount = 5;  // frames in a column
  int startFrameOffset = 0;
  int frame = 0;
};
