/*
 * Shows the distance driven and, in the second widget, the checkpoints passed. The distance
 * arrives with HUD events, while the checkpoint count is polled in each frame. Both values are
 * drawn only after Initialize, and only when they change, unless Redraw::Always forces it.
 */
#include "ui/hud/gauges/HUDDistance.h"
#include "core/DzMath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/session/LevelGoalCheck.h"
#include "ui/hud/gauges/HUDEffects.h"

using namespace engine;

namespace UI {

REGISTER(HUDDistance);
REGISTER(HUDDistanceScore);

void HUDDistanceTexts::Show(int meters, TextLabel& wholeText, TextLabel& hundredthsText) const {
  // Both labels come from one whole number, so they always fit together: a distance of 12.5
  // becomes 1250 and is shown as "12" and ".50". Further decimals are cut off, not rounded.
  const int hundredths = int(DzMath::MetersToDistance(float(meters)) * 100);
  wholeText.SetText(mStringsMajor.Get(hundredths / 100));
  hundredthsText.SetText(mStringsMinor.Get(hundredths % 100));
}

// ---- the distance

void HUDDistance::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_ValueLeft);
  FIELD(m_ValueRight);
  FIELD(m_UnitLabel);
}

void HUDDistance::Initialize() {
  // Has to come before UpdateValue, which does nothing until this is set.
  mInitialized = true;
  m_UnitLabel->SetText(UserSettingsData::DistanceUnitName());
  // The stored distance is 0 from the start, so without Redraw::Always the first 0 wouldn't be
  // drawn.
  UpdateValue(0, Redraw::Always);
}

void HUDDistance::AtEnable() { GameEvents::EngineHUDEventTriggered.Add<&HUDDistance::OnHudEvent>(this); }
void HUDDistance::AtDisable() { GameEvents::EngineHUDEventTriggered.Remove<&HUDDistance::OnHudEvent>(this); }

void HUDDistance::OnHudEvent(const EngineHUDEvent& event) {
  if (event.eventType == HUD_EVENT_TYPE::increasedProgress) UpdateValue(event.eventParam);
}

void HUDDistance::UpdateValue(float distance, Redraw redraw) {
  // Events within the same meter don't touch the labels: 41.2 and 41.9 are both 41.
  const int meters = int(std::floor(distance));
  if (!mInitialized || (redraw == Redraw::IfChanged && meters == mCurrentDistance)) return;
  mCurrentDistance = meters;
  mTexts.Show(meters, *m_ValueLeft, *m_ValueRight);
}

// ---- with checkpoints

void HUDDistanceScore::Declare(Declaration& d) {
  HUDDistance::Declare(d);
  FIELD(m_CheckpointText);
  FIELD(m_DistanceContainer);
  FIELD(m_CheckpointContainer);
  FIELD(m_PositivePulseColor);
  FIELD(m_TextPunchScale);
}

void HUDDistanceScore::Initialize() {
  // Comes first, since it sets mInitialized, on which UpdateCheckpoints depends.
  HUDDistance::Initialize();
  UpdateCheckpoints(0, Redraw::Always);
}

void HUDDistanceScore::AtEnable() {
  HUDDistance::AtEnable();
  GameEvents::EngineStateChanged.Add<&HUDDistanceScore::OnGameStateChanged>(this);
  // The count may have changed while the widget was disabled. Redraw::Always shows it without the
  // effects.
  UpdateCheckpoints(GetNumCheckpointsHit(), Redraw::Always);
}

void HUDDistanceScore::AtDisable() {
  HUDDistance::AtDisable();
  GameEvents::EngineStateChanged.Remove<&HUDDistanceScore::OnGameStateChanged>(this);
}

void HUDDistanceScore::OnGameStateChanged(const EngineStateEvent& event) {
  if (event.newState != ENGINESTATE::starting) return;
  UpdateValue(0, Redraw::Always);
  UpdateCheckpoints(GetNumCheckpointsHit(), Redraw::Always);
}

int HUDDistanceScore::GetNumCheckpointsHit() { return LevelGoalCheck::NumCheckpointsHit(); }

void HUDDistanceScore::UpdateCheckpoints(int value, Redraw redraw) {
  value = std::max(value, 0);
  if (!mInitialized || (redraw == Redraw::IfChanged && value == mCurrentCheckpointCount)) return;
  const int previousCount = std::exchange(mCurrentCheckpointCount, value);
  m_CheckpointText->SetText(StringHelpers::TwoDigits(value));
  // Only a rise seen during normal updates is celebrated. A step from 3 to 4 punches the texts,
  // while a reset from 4 to 0 just changes the number.
  if (redraw == Redraw::Always || value <= previousCount) return;
  PunchDistance();
  PunchCheckpointCount();
  PulseContainerSegment(m_PositivePulseColor);
}

void HUDDistanceScore::PunchDistance() { HUDEffects::PunchIfIdle(mPunchDistanceTween, m_DistanceContainer, m_TextPunchScale); }

void HUDDistanceScore::PunchCheckpointCount() {
  HUDEffects::PunchIfIdle(mPunchCheckpointTween, m_CheckpointContainer, m_TextPunchScale);
}

void HUDDistanceScore::PulseContainerSegment(Color color) { HUDEffects::PulseHeader(*object, color); }

}  // namespace UI
