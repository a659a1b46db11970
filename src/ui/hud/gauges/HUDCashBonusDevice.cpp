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
  const bool isCounting = mCachedAmount >= 1;
  mCachedAmount += amount;
  mCountTarget = mCachedAmount;
  mCountValue = isCounting && mCurrentValue <= mCountTarget ? mCurrentValue : 0;
  mCountRemaining = mCountTarget - mCountValue;
  const float steps = m_CountUpDuration / m_CountUpRate;
  mCountSpeed = int(std::ceil(float(mCountRemaining) / steps));

  m_Container->object->SetActive(true);
  // Fixes the layout at the width of the final amount, so that the text doesn't move while it counts.
  ShowValue(mCountTarget);
  AnimationHelper::DisableLayoutWorkAround(m_LayoutGroup);
  ShowValue(0);
  if (Ref<Animator> animator = object->Get<Animator>()) animator->Play("Reveal");
}

void HUDCashBonusDevice::EachFrame() {
  if (mCountRemaining < 1 || Clock::realTime - mLastCountUpdate < m_CountUpRate) return;
  mLastCountUpdate = Clock::realTime;
  mCountRemaining -= mCountSpeed;
  mCountValue += mCountSpeed;
  if (mCountValue >= mCountTarget) {
    mCountValue = mCountTarget;
    mCachedAmount = 0;
  }
  if (mCountValue != mCurrentValue) ShowValue(mCountValue);
}

void HUDCashBonusDevice::Hide() {
  mCachedAmount = mCurrentValue = 0;
  m_Container->object->SetActive(false);
}

}  // namespace UI
