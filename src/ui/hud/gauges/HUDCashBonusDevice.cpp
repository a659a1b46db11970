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
  const bool counting = mCachedAmount >= 1;
  const int total = mCachedAmount + amount;
  mCachedAmount = total;
  mCountTarget = total;
  mCountValue = counting && mCurrentValue <= total ? mCurrentValue : 0;
  mCountRemaining = total - mCountValue;
  mCountSpeed = int(std::ceil(float(mCountRemaining) / (m_CountUpDuration / m_CountUpRate)));
  m_Container->object->SetActive(true);
  ShowValue(total);
  AnimationHelper::DisableLayoutWorkAround(m_LayoutGroup);  // keeps the layout at the total's width while counting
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
