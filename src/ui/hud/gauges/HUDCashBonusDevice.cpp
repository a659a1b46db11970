/*
 * Counts a cash bonus up in steps of equal size. Play sets the total and the step, EachFrame
 * advances the displayed value, and Hide resets both amounts.
 */
#include "ui/hud/gauges/HUDCashBonusDevice.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI {

REGISTER(HUDCashBonusDevice);

void HUDCashBonusDevice::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Container);
  FIELD(m_ValueText);
  FIELD(m_LayoutGroup);
  FIELD(m_CountUpRate);
  FIELD(m_CountUpDuration);
  CALL(OnAnimationEnd);
}

void HUDCashBonusDevice::ShowValue(int value) {
  mCurrentValue = value;
  m_ValueText->SetText("+" + StringHelpers::FormatValueCommas(value));
}

void HUDCashBonusDevice::Play(int amount) {
  if (amount <= 0) return;
  const int startValue = IsCounting() ? mCurrentValue : 0;
  mCachedAmount += amount;
  const float steps = m_CountUpDuration / m_CountUpRate;
  // With .03 s per step and 1 s in total there are about 33 steps, so 250 gives 7.5 and is rounded
  // up to 8. The last step is cut off at 250 by EachFrame. Rounding up also keeps the step at 1 or
  // more, so that a small amount still gets counted.
  mCountSpeed = int(std::ceil(float(mCachedAmount - startValue) / steps));

  m_Container->object->SetActive(true);
  // Fixes the layout at the width of the final amount, so that the text doesn't move while it counts.
  ShowValue(mCachedAmount);
  AnimationHelper::DisableLayoutWorkAround(m_LayoutGroup);
  ShowValue(startValue);
  if (Ref<Animator> animator = object->Get<Animator>()) animator->Play("Reveal");
}

void HUDCashBonusDevice::EachFrame() {
  if (!IsCounting() || Clock::realTime - mLastCountUpdate < m_CountUpRate) return;
  mLastCountUpdate = Clock::realTime;
  ShowValue(std::min(mCurrentValue + mCountSpeed, mCachedAmount));
  // Ends the count but leaves the final number on display until Hide.
  if (mCurrentValue == mCachedAmount) mCachedAmount = 0;
}

void HUDCashBonusDevice::Hide() {
  mCachedAmount = mCurrentValue = 0;
  m_Container->object->SetActive(false);
}

}  // namespace UI
