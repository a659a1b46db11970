#pragma once
#include <string>
#include "engine/interface/Fields.h"
#include "toolkit/framework/ComponentCachedRectTransform.h"
#include "ui/hud/ThumbPulse.h"

namespace UI {

// A thumb with a pulsing ring that shows where to touch. While the player touches the screen, the thumb fades out, or looks pressed
// if SetHideOnInput is false. Keyboard players see the equivalent key instead. For each lesson, call Show and then StartPulse.
class UIThumbprint : public ComponentCachedRectTransform {
 public:
  void Initialize();
  void Show();        // begins to react to touches; the thumb appears with StartPulse; the object has to be active
  void Hide();        // fades out, then deactivates the object
  void StartPulse();  // begins once the screen isn't touched
  void StopPulse();
  void SetKey(const std::string& spriteName);  // such as "key/up"; "" if there is no equivalent key
  bool IsActive() const { return mActive; }    // true between Show and Hide; the object stays active while the thumb fades out
  engine::Ref<engine::Image> ThumbImage() const { return m_ThumbImage; }
  void SetHideOnInput(bool to) { m_HideThumbOnInput = to; }

  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  bool HideOnInput() const { return m_HideThumbOnInput; }

 private:
  void UpdateSprite();
  void OnInputStart();
  void OnInputEnd();
  engine::Ref<engine::Tween> FadeThumb(float alpha, float duration);
  bool mActive = false;
  bool mPulsing = false;      // the ring pulses whenever the screen isn't touched
  bool mInputActive = false;  // the player touches the screen
  bool m_HideThumbOnInput = true;
  ThumbPulse mPulse;
  engine::Ref<engine::Image> m_ThumbImage;
  engine::Ref<engine::Graphic> m_ThumbPulse;
  engine::SpriteName m_ThumbActiveImage = "control/thumb-down";  // shown while the player touches the screen
  engine::SpriteName m_ThumbInactiveImage = "control/thumb";
  engine::SpriteName m_Key;  // shown to keyboard players instead; empty if there is no equivalent key
};

}  // namespace UI
