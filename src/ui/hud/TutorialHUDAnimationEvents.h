#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

namespace UI {

// The arrows of the lessons about boost and brake: the animation beside it calls them up and sends them away. They are back when
// the HUD returns from a pause.
class TutorialHUDAnimationEvents : public engine::Component {
 public:
  void Init();  // shows what should be seen now
  void ShowBoostArrows() { Show(mBoostActive, boostArrrows); }
  void ShowBrakeArrows() { Show(mBrakeActive, brakeArrrows); }
  void FadeOutBoostAnim() { FadeOut(mBoostActive, boostArrrows); }
  void FadeOutBrakeArrows() { FadeOut(mBrakeActive, brakeArrrows); }
  void AtEnable() override;
  void Declare(engine::Declaration& d) override;

 private:
  static void Show(bool& isActive, engine::Ref<engine::CanvasGroup> arrows);
  static void FadeOut(bool& isActive, engine::Ref<engine::CanvasGroup> arrows);
  bool mBoostActive = false, mBrakeActive = false;
  engine::Ref<engine::CanvasGroup> boostArrrows, brakeArrrows;
};

}  // namespace UI
