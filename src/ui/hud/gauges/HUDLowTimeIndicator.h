#pragma once
#include "engine/animation/Animator.h"
#include "engine/interface/Graphics.h"
#include "ui/hud/HUDStrings.h"
#include "ui/hud/Redraw.h"

namespace UI {

// A countdown above the player's car for the last ten seconds of a race with a time limit.
class HUDLowTimeIndicator : public engine::Component {
 public:
  void AtCreation() override { mAnimator = object->Get<engine::Animator>(); }
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override { UpdateState(); }
  void Declare(engine::Declaration& d) override;

 private:
  static float TimeRemaining();  // s; 0 without a time limit
  void UpdateState(Redraw redraw = Redraw::IfChanged);
  void SetVisible(bool to);
  HUDStrings mStringsSec{10, "0"};          // "0" to "9"
  HUDStrings mStringsCent{100, ":00"};      // ":00" to ":99", hundredths
  engine::Ref<engine::Animator> mAnimator;  // may be absent
  double mLastUpdateTime = 0;               // s of real time
  bool mActive = false;                     // the countdown is visible

  engine::Ref<engine::RectTransform> m_Container;
  engine::Ref<engine::TextLabel> m_ValueSeconds;
  engine::Ref<engine::TextLabel> m_ValueCents;
  float m_UpdateRate = .1f;  // s between two updates
};

}  // namespace UI
