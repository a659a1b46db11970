#include "ui/hud/gauges/HUDProgressCounter.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

using namespace engine;

namespace UI {

REGISTER(HUDProgressCounter);

void HUDProgressCounter::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_LabelText);
  FIELD(m_ValueText);
  FIELD(m_UpdateRate);
  FIELD(m_ValueFormat);
}

void HUDProgressCounter::Initialize() {
  if (!mStrings) mStrings.emplace(101, m_ValueFormat);
}

void HUDProgressCounter::EachFrame() {
  if (Clock::realTime - mLastUpdateTime >= m_UpdateRate) UpdateValue(GetValue());
}

void HUDProgressCounter::UpdateValue(float value, Redraw redraw) {
  if (!mStrings) return;
  mLastUpdateTime = Clock::realTime;
  const bool isStillZero = mCurrentValue == 0 && value == 0;
  if (redraw == Redraw::IfChanged && isStillZero) return;
  constexpr float tolerance = .001f;  // percent; 0.6f * 100 may exceed 60
  mCurrentValue = int(std::ceil(value * 100 - tolerance));
  ProcessOffset();
  m_ValueText->SetText(mStrings->Get(std::max(0, mCurrentValue)));
}

// The offset is the first value of at least 2 % after 0 %. From there on, the rest of the track counts as 100 %.
void HUDProgressCounter::ProcessOffset() {
  if (!offsetFirstValue) return;
  const bool isFirstValue = mPreviousValue == 0 && mCurrentValue >= 2 && mCurrentValue < 100;
  if (!offset && isFirstValue) offset = mCurrentValue;
  if (offset) mCurrentValue = int(100.f / float(100 - *offset) * float(mCurrentValue - *offset));
  mPreviousValue = mCurrentValue;
}

}  // namespace UI
