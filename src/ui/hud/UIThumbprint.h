#pragma once
#include "engine/interface/Fields.h"
#include "toolkit/framework/UIExtension.h"
#include "ui/hud/ThumbPulse.h"

namespace UI {

// A thumb with a pulsing ring: touch here. It looks pressed, or goes out of the way, while the player touches the screen. Who
// plays with keys sees the key that does the same.
class UIThumbprint : public ComponentCachedRectTransform {
 public:
  void Initialize();
  void Show();        // on an object that is switched on
  void Hide();        // fades, and switches its object off
  void StartPulse();  // as soon as the player lets go
  void StopPulse();
  void SetKey(const std::string& picture);  // "key/up"; "": there is none
  bool IsActive() const { return mActive; }
  engine::Ref<engine::Image> ThumbImage() const { return m_ThumbImage; }
  bool HideOnInput() const { return m_HideThumbOnInput; }
  void SetHideOnInput(bool to) { m_HideThumbOnInput = to; }

  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  void ShowPicture(bool isPressed);
  void OnInputStart();
  void OnInputEnd();
  engine::Ref<engine::Tween> FadeThumb(float alpha, float duration);
  bool mActive = false, mPulsing = false, mInputActive = false, m_HideThumbOnInput = true;
  ThumbPulse mPulse;
  engine::Ref<engine::Image> m_ThumbImage;
  engine::Ref<engine::Graphic> m_ThumbPulse;
  engine::SpriteName m_ThumbActiveImage = "control/thumb-down", m_ThumbInactiveImage = "control/thumb", m_Key;
};

}  // namespace UI
