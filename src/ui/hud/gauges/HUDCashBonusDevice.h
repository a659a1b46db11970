#pragma once
#include "engine/interface/Graphics.h"

namespace UI {

// Shows cash that was won during the race: counts up, and hides when its animation ends. Cash that is won meanwhile is added to the
// running count.
class HUDCashBonusDevice : public engine::Component {
 public:
  void Play(int amount);
  void Hide();
  void OnAnimationEnd() { Hide(); }  // called by an event at the end of the animation
  void AtDisable() override { Hide(); }
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void ClearCachedValue() { mCachedAmount = 0; }

 private:
  void ShowValue(int value);
  bool IsCounting() const { return mCachedAmount > 0; }
  int mCachedAmount = 0;        // total of the running count; 0 once it is complete
  int mCurrentValue = 0;        // the amount that is currently displayed
  int mCountSpeed = 0;          // cash per step
  double mLastCountUpdate = 0;  // s of real time
  engine::Ref<engine::RectTransform> m_Container;
  engine::Ref<engine::RectTransform> m_LayoutGroup;
  engine::Ref<engine::TextLabel> m_ValueText;
  float m_CountUpRate = .03f;   // s between two steps of the counting number
  float m_CountUpDuration = 1;  // time in s that the number takes to count up to the full amount
};

}  // namespace UI
