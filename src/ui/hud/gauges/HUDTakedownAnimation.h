#pragma once
#include "engine/interface/Graphics.h"

namespace UI {

// The banner that follows a takedown.
class HUDTakedownAnimation : public engine::Component {
 public:
  void Play();
  void Hide();
  void OnAnimationComplete() { Hide(); }  // called by the animation's last frame
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RectTransform> m_Container;
  engine::Ref<engine::TextLabel> m_StyleText;  // for the style of the takedown; not used by the game yet, and always hidden
};

}  // namespace UI
