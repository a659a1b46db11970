#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

namespace UI {

// Shows and hides the arrows of the boost and brake lessons, when the animation on the same object calls for them. Visible arrows
// return when the HUD is enabled again after a pause.
class TutorialHUDAnimationEvents : public engine::Component {
 public:
  void Init();  // applies the current visibility
  // ---- called by the animation, which refers to these names
  void ShowBoostArrows() { Show(mBoostActive, boostArrrows); }
  void ShowBrakeArrows() { Show(mBrakeActive, brakeArrrows); }
  void FadeOutBoostAnim() { FadeOut(mBoostActive, boostArrrows); }
  void FadeOutBrakeArrows() { FadeOut(mBrakeActive, brakeArrrows); }

  void AtEnable() override;
  void Declare(engine::Declaration& d) override;

 private:
  static void Show(bool& isActive, engine::Ref<engine::CanvasGroup> arrows);
  static void FadeOut(bool& isActive, engine::Ref<engine::CanvasGroup> arrows);
  bool mBoostActive = false;
  bool mBrakeActive = false;
  // Spelt like this in the template
  engine::Ref<engine::CanvasGroup> boostArrrows;
  engine::Ref<engine::CanvasGroup> brakeArrrows;
};

}  // namespace UI
