/*
 * Writes a pair of numbers into two text fields. With a ValueProvider, EachFrame polls it at most
 * once per m_UpdateRate; without one, the owner pushes values through UpdateValue, where both ways
 * meet. Enabling the display or starting the race polls at once.
 */
#include "ui/hud/gauges/HUDScoreTarget.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/hud/gauges/HUDEffects.h"

using namespace engine;

namespace UI {

REGISTER(HUDScoreTarget);

void HUDScoreTarget::Declare(Declaration& d) {
  Component::Declare(d);
  OPTIONAL(m_ValueContainer);
  OPTIONAL(m_LabelText);
  FIELD(m_ScoreText);
  FIELD(m_TargetText);
  FIELD(m_UpdateRate);
}

void HUDScoreTarget::AtEnable() {
  GameEvents::EngineStateChanged.Add<&HUDScoreTarget::OnGameStateChanged>(this);
  UpdateImmediately();
}

void HUDScoreTarget::AtDisable() { GameEvents::EngineStateChanged.Remove<&HUDScoreTarget::OnGameStateChanged>(this); }
void HUDScoreTarget::AtDestruction() { ValueChanged.RemoveAll(); }

void HUDScoreTarget::EachFrame() {
  if (!ValueProvider || Clock::realTime - mLastUpdate < m_UpdateRate) return;
  mLastUpdate = Clock::realTime;
  UpdateValue(ValueProvider());
}

void HUDScoreTarget::UpdateImmediately() {
  if (!ValueProvider) return;
  // Restarts the interval, so that EachFrame doesn't poll again right after this.
  mLastUpdate = Clock::realTime;
  UpdateValue(ValueProvider(), Redraw::Always);
}

void HUDScoreTarget::UpdateValue(ScoreTarget value, Redraw redraw) {
  // A new display already holds 0 of 0 without having written it, so showing that value first
  // takes Redraw::Always.
  if (redraw == Redraw::IfChanged && value == mCurrentValue) return;
  mCurrentValue = value;
  const auto format = [&](int number) {
    return ValueStringProvider ? ValueStringProvider(number) : StringHelpers::FormatValueCommas(number);
  };
  m_ScoreText->SetText(format(value.Score));
  m_TargetText->SetText(format(value.Target));
  ValueChanged();
}

void HUDScoreTarget::Punch(float scale) {
  if (m_ValueContainer) HUDEffects::Punch(m_ValueContainer, scale, .25f);
}

}  // namespace UI
