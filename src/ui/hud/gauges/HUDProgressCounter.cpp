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
  if (!mStrings) mStrings.emplace(101, m_ValueFormat);  // 0 to 100 %
  offsetFirstValue = false;
  offset.reset();
  UpdateValue(0, Redraw::Always);
}

void HUDProgressCounter::EachFrame() {
  if (Clock::realTime - mLastUpdateTime >= m_UpdateRate) UpdateValue(GetValue());
}

void HUDProgressCounter::UpdateValue(float value, Redraw redraw) {
  if (!mStrings) return;
  mLastUpdateTime = Clock::realTime;
  constexpr float tolerance = .001f;  // percent; 0.6f * 100 may exceed 60
  const int percent = ProcessOffset(int(std::ceil(value * 100 - tolerance)));
  if (redraw == Redraw::IfChanged && percent == mCurrentValue) return;
  mCurrentValue = percent;
  m_ValueText->SetText(mStrings->Get(percent));
}

// The first value above 0 % tells where the race has started. The rest of the track then counts as the whole.
int HUDProgressCounter::ProcessOffset(int percent) {
  if (!offsetFirstValue) return percent;
  const bool isMidTrack = percent >= 2 && percent < 100;  // races from the start line report 1 % first
  if (!offset && percent > 0) offset = isMidTrack ? percent : 0;
  if (!offset) return percent;
  return std::max(100 * (percent - *offset) / (100 - *offset), 0);
}

}  // namespace UI
