/*
 * Polls the remaining time each frame and shows it while it is above 0 and below
 * HUDTimer::LowTime. Visibility is decided in each frame, but the texts are rewritten only at
 * intervals of m_UpdateRate.
 */
#include "ui/hud/gauges/HUDLowTimeIndicator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/data/races/DRace.h"
#include "game/race/session/GameEngine.h"
#include "ui/hud/gauges/HUDTimer.h"

using namespace engine;

namespace UI {

REGISTER(HUDLowTimeIndicator);

void HUDLowTimeIndicator::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Container);
  FIELD(m_ValueSeconds);
  OPTIONAL(m_ValueCents);
  FIELD(m_UpdateRate);
}

void HUDLowTimeIndicator::AtEnable() {
  // Starts hidden; the update below shows the countdown at once if time is already low.
  if (mAnimator) mAnimator->Play("IdleOut");
  else m_Container->object->SetActive(false);
  UpdateState(Redraw::Always);
}

void HUDLowTimeIndicator::AtDisable() {
  mActive = false;
  if (mAnimator) mAnimator->SetBool("Active", false);
}

float HUDLowTimeIndicator::TimeRemaining() {
  const bool hasTimeLimit = GameEngine::currentRace && GameEngine::currentRace->timeLimit > 0;
  // Without a limit or a running race the result is 0, which UpdateState treats as not low.
  return hasTimeLimit && GameEngine::IsInstantiated() ? GameEngine::Instance()->TimeLeft() : 0;
}

void HUDLowTimeIndicator::SetVisible(bool to) {
  mActive = to;
  if (mAnimator) mAnimator->SetBool("Active", to);
  else m_Container->object->SetActive(to);
}

void HUDLowTimeIndicator::UpdateState(Redraw redraw) {
  const float time = TimeRemaining();
  const bool isLow = time > 0 && time < HUDTimer::LowTime;
  // Has to be read before SetVisible changes mActive. It forces fresh digits on appearance, which
  // could otherwise be old ones until the next interval.
  const bool isStarting = isLow && !mActive;
  if (isLow != mActive) SetVisible(isLow);
  if (!isLow) return;
  const bool isDue = isStarting || redraw == Redraw::Always || Clock::realTime - mLastUpdateTime >= m_UpdateRate;
  if (!isDue) return;
  mLastUpdateTime = Clock::realTime;
  m_ValueSeconds->SetText(mStringsSec.Get(HUDTimer::GetSeconds(time)));
  if (m_ValueCents) m_ValueCents->SetText(mStringsCent.Get(HUDTimer::GetCentiseconds(time)));
}

}  // namespace UI
