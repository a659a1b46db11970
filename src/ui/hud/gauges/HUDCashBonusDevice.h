#pragma once
#include "engine/interface/Graphics.h"

namespace UI {

// Cash that was won in the middle of a race: appears, counts up, and goes with the end of its animation. What comes meanwhile
// is added.
class HUDCashBonusDevice : public engine::Component {
 public:
  void Play(int amount);
  void Hide();
  void ClearCachedValue() { mCachedAmount = 0; }
  void OnAnimationEnd() { Hide(); }  // called by the animation's last frame
  void AtDisable() override { Hide(); }
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  void ShowValue(int value);
  int mCachedAmount = 0;                                                        // won and not counted to its end
  int mCurrentValue = 0;                                                        // on display
  int mCountTarget = 0, mCountRemaining = 0, mCountValue = 0, mCountSpeed = 0;  // the last for each step
  double mLastCountUpdate = 0;                                                  // s of real time
  engine::Ref<engine::RectTransform> m_Container, m_LayoutGroup;
  engine::Ref<engine::TextLabel> m_ValueText;
  float m_CountUpRate = .03f, m_CountUpDuration = 1;  // s: a step, all of it
};

}  // namespace UI
