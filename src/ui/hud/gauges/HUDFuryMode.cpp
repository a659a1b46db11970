/*
 * Shows the player's fury pool as a ring that fills up, and the remaining time as the same ring
 * burning down. Binding subscribes to the events of the race and of the car's fury mode. These
 * change mState through SetState, which switches flames and starts the one-time effects, while
 * UpdateState eases the ring towards mProgressTarget and combines the glow's impulse with its
 * pulse. Takedowns of a streak additionally play a text animation and show their points.
 */
#include "ui/hud/gauges/HUDFuryMode.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/particles/ParticleSystem.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/FuryMode.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "ui/hud/gauges/HUDEffects.h"
#include "ui/hud/gauges/HUDTakedownInfo.h"
#include "ui/hud/gauges/HUDTakedownScore.h"

using namespace engine;
using KovraEngine::Gameplay::EndlessTakedown::FuryMode;

namespace UI {

REGISTER(HUDFuryMode);

void HUDFuryMode::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Container);
  FIELD(m_BarContainer);
  FIELD(m_ProgressFill);
  FIELD(m_ProgressEnd);
  FIELD(m_FillParticles);
  FIELD(m_Glow);
  FIELD(m_Icon);
  FIELD(m_IconFlames);
  FIELD(m_IconFlamesBurndown);
  FIELD(m_BurndownEnd);
  FIELD(m_BurndownGlowPulseRate);
  FIELD(m_BurndownGlowPulseStrength);
  FIELD(m_BurndownFlashParticles);
  FIELD(m_StreakAnimator);
  FIELD(m_RampageText);
  FIELD(m_StreakXText);
  FIELD(m_StreakXCountText);
  FIELD(m_TakedownInfo);
}

void HUDFuryMode::AtCreation() {
  mGlowGroup = m_Glow->object->Get<CanvasGroup>();
  // The template's emission rates have to be saved before SetFillFlameStrength sets the first one
  // to 0 below, since all later strengths are factors of them.
  mFillParticleEmissionRate = m_FillParticles->settings.rate;
  mIconFlameEmissionRate = m_IconFlames->settings.rate;
  m_IconFlamesBurndown->object->SetActive(false);
  m_BurndownFlashParticles->Clear();
  m_BurndownFlashParticles->Stop();
  SetFillFlameStrength(0);
  SetFlames(false);
  m_FillParticles->Clear();
  m_RampageText->SetText(UICopy::General_Rampage()->copy());
}

KovraEngine::Gameplay::EndlessTakedown::FuryModeState* HUDFuryMode::FuryState() const {
  // Null without fury mode. The handlers of its events can do without a check, as they are
  // subscribed only when it exists.
  return mFuryMode ? &mFuryMode->State() : nullptr;
}

void HUDFuryMode::OnBinding(Ref<GameEngine> race) {
  m_TakedownScore = object->Parent()->Get<HUDTakedownScore>(Scope::Descendants, Inactive::Include);
  // Stays null if there is no player car or if the car has no fury mode. The ring then remains
  // without events.
  mFuryMode = race->PlayerCar() ? race->PlayerCar()->object->Get<FuryMode>() : nullptr;
  if (mFuryMode) {
    FuryState()->Started.Add<&HUDFuryMode::OnFuryModeStarted>(this);
    FuryState()->Stopped.Add<&HUDFuryMode::OnFuryModeStoppped>(this);
    FuryState()->PoolValueChanged.Add<&HUDFuryMode::OnFuryPoolChanged>(this);
  }
  race->TakedownEventManager()->OnTakedown.Add<&HUDFuryMode::OnTakedown>(this);
}

void HUDFuryMode::OnUnbinding(Ref<GameEngine> race) {
  if (mFuryMode) {
    FuryState()->Started.Remove<&HUDFuryMode::OnFuryModeStarted>(this);
    FuryState()->Stopped.Remove<&HUDFuryMode::OnFuryModeStoppped>(this);
    FuryState()->PoolValueChanged.Remove<&HUDFuryMode::OnFuryPoolChanged>(this);
  }
  // The race or its manager may be gone already when the widget is unbound.
  if (race && race->TakedownEventManager()) race->TakedownEventManager()->OnTakedown.Remove<&HUDFuryMode::OnTakedown>(this);
  // Has to come last, since FuryState needs it to reach the events above.
  mFuryMode = nullptr;
}

// Shows the present state at once, since the HUD may reappear in the middle of a race or of fury mode.
void HUDFuryMode::AtEnable() {
  if (mFuryMode && FuryState()->Active()) SetState(BarState::Burndown);
  else if (mFuryMode && FuryState()->PoolPercentage() > 0) SetState(BarState::Filling);
  else SetState(BarState::Empty);
  // The other states set their target on entry, but OnBurndownStart doesn't.
  if (mState == BarState::Burndown) mProgressTarget = FuryState()->TimeRemainingPercentage();
  // Skips the easing, so that the ring doesn't sweep up from an old value.
  mProgressCurrent = mProgressTarget;
  SetProgressFill(mProgressCurrent);
}

// ---- each frame

void HUDFuryMode::UpdateState(Transition transition) {
  const bool isBurning = mState == BarState::Burndown;
  // The ring has two meanings: time left while fury mode runs, otherwise the filled share of the
  // pool.
  if (mFuryMode) mProgressTarget = isBurning ? FuryState()->TimeRemainingPercentage() : FuryState()->PoolPercentage();
  const float glowPulse = isBurning ? HUDEffects::PulseStrength(m_BurndownGlowPulseRate) * m_BurndownGlowPulseStrength : 0;
  mGlowAlpha = Clamp01(mGlowAlphaAdd + glowPulse);

  constexpr float easeRate = 10;  // 1/s; the higher, the faster the ring follows the pool
  const float blend = transition == Transition::Instant ? 1 : Clock::realDelta * easeRate;
  mProgressCurrent = Lerp(mProgressCurrent, mProgressTarget, blend);
  // Each blend covers only a part of the remaining distance, so the ring would approach its target
  // without quite reaching it. An exact 0 matters to UpdateRingEndAlphas, which hides the bright
  // end only then.
  if (std::abs(mProgressCurrent - mProgressTarget) < .01f) mProgressCurrent = mProgressTarget;
  SetProgressFill(mProgressCurrent);
  PlaceRingEnds();
  UpdateRingEndAlphas();
  mGlowGroup->SetAlpha(mGlowAlpha);
}

void HUDFuryMode::SetProgressFill(float fill) {
  m_ProgressFill->SetFillAmount(fill);
  m_Glow->SetFillAmount(fill);
}

// Places the bright end, the flames and the sparks at the leading end of the ring, which grows clockwise from the top.
void HUDFuryMode::PlaceRingEnds() {
  constexpr float radius = 56.5f;  // units; that of the ring in the template
  // Progress 0 gives 90 degrees, the top of the ring. A quarter gives 0 degrees, which is the
  // point (56.5, 0) on the right, and a half gives the bottom.
  const float angle = Pi / 2 - 2 * Pi * mProgressCurrent;
  const Vector2 position = Vector2(std::cos(angle), std::sin(angle)) * radius;
  for (auto& ringEnd : {m_ProgressEnd, m_BurndownEnd}) {
    ringEnd->rect.SetAngle(angle * Rad2Deg);
    ringEnd->rect.SetAnchoredPosition(position);
  }
  RectOf(*m_FillParticles->object).SetAnchoredPosition(position);
}

void HUDFuryMode::UpdateRingEndAlphas() {
  constexpr float easeRate = 6;  // 1/s; the higher, the faster the bright end appears and disappears
  const float pulse = Lerp(.8f, 1.f, HUDEffects::PulseStrength(/*rate=*/20));
  mProgressEndAlphaScaleCurrent = Lerp(mProgressEndAlphaScaleCurrent, mProgressEndAlphaScaleTarget, Clock::realDelta * easeRate);
  // On an empty ring the end disappears at once, without waiting for the easing.
  m_ProgressEnd->SetAlpha(mProgressCurrent > 0 ? mProgressEndAlphaScaleCurrent * pulse : 0);
  constexpr float fadeOutShare = .1f;  // the ring's burning end fades out while less than this share is left
  // With .05 of the time left, the burning end is at half its opacity.
  m_BurndownEnd->SetAlpha(pulse * std::min(mProgressCurrent / fadeOutShare, 1.f));
}

// ---- states

void HUDFuryMode::SetState(BarState state) {
  // A repeated state has no effect, so pool changes during Filling don't restart the entry
  // effects.
  if (mState == state) return;
  const BarState previousState = std::exchange(mState, state);
  // Runs before the entry effects, so that the punch of a new burndown replaces the weaker one
  // that ends the old.
  if (previousState == BarState::Burndown) OnBurndownStop();
  // None only leaves the old state. It has no look of its own, and the next SetState counts as a
  // change again.
  if (state == BarState::None) return;

  // While fury mode runs, the ring has a burning end, otherwise a bright one. The other flames burn unless the pool is empty.
  const bool isBurning = state == BarState::Burndown;
  const bool hasFlames = state != BarState::Empty;
  m_ProgressEnd->object->SetActive(!isBurning);
  m_BurndownEnd->object->SetActive(isBurning);
  SetFlames(hasFlames);
  SetFillFlameStrength(hasFlames ? 1 : 0);
  if (state == BarState::Empty) OnEmptyStart();
  else if (state == BarState::Filling) OnFillingStarted();
  else OnBurndownStart();
}

void HUDFuryMode::OnEmptyStart() {
  mProgressTarget = 0;
  // ImpulseGlow switches the glow on again.
  m_Glow->object->SetActive(false);
  SetIconFlameStrength(0);
}

void HUDFuryMode::OnFillingStarted() {
  // Requires a fury mode. The callers enter Filling only if there is one.
  mProgressTarget = FuryState()->PoolPercentage();
  ImpulseGlow(.5f, 1);
}

void HUDFuryMode::OnBurndownStart() {
  HUDEffects::ShakeHUD(6);
  Punch({.icon = 1.8f, .bar = 1.2f});
  ImpulseGlow(1, 2);
  SetIconFlameStrength(1);
  m_IconFlamesBurndown->object->SetActive(true);
  m_IconFlamesBurndown->Play();
  m_BurndownFlashParticles->Emit(4);
  // The trembling loops until it is stopped, so an earlier one has to end, and the container has
  // to be back in place, before the next begins.
  HUDEffects::StopTrembling(mShakeTween);
  mShakeTween = HUDEffects::Tremble(m_Container);
}

void HUDFuryMode::OnBurndownStop() {
  Punch({.icon = 1.2f, .bar = 1.1f});
  m_IconFlamesBurndown->object->SetActive(false);
  HUDEffects::StopTrembling(mShakeTween);
}

// ---- race events

void HUDFuryMode::OnFuryModeStarted() {
  SetState(BarState::None);  // so that the entry effects also play if the meter is burning already
  SetState(BarState::Burndown);
  m_StreakAnimator->Play("RevealRampage");
}

void HUDFuryMode::OnFuryPoolChanged() {
  // While the ring burns down it shows time, so the pool mustn't change its target or its state.
  if (mState == BarState::Burndown) return;
  const float poolPercentage = FuryState()->PoolPercentage();
  // Has to be compared before the target is overwritten below. Only growth is celebrated, and a
  // shrinking pool just lowers the ring.
  if (poolPercentage > mProgressTarget) {
    ImpulseGlow(1, 2);
    Punch({.icon = 1.1f, .bar = 1.1f});
    HUDEffects::ShakeHUD(4);
    m_BurndownFlashParticles->Emit(1);
  }
  mProgressTarget = poolPercentage;
  // Squared, so that the flames stay small for long and grow quickly near the end: half a pool
  // gives a quarter of the sparks.
  SetIconFlameStrength(poolPercentage * poolPercentage);
  SetState(poolPercentage > 0 ? BarState::Filling : BarState::Empty);
}

bool HUDFuryMode::IsStreakAnnounced() const {
  // Without a fury mode the answer is no, so OnTakedown then shows neither the streak nor the
  // points.
  if (mState == BarState::Burndown || !FuryState()) return false;
  const bool isFuryStarting = FuryState()->Pool() >= FuryState()->PoolMax();
  if (isFuryStarting) return false;  // "Rampage" is announced instead
  // Takedowns of the streak after its first one. A single takedown is no streak.
  const int furtherTakedowns = Data()->TakedownEventManager()->Streaks().GetStreakState(Data()->PlayerCar()).Count;
  return furtherTakedowns >= 1;
}

void HUDFuryMode::OnTakedown(const TakedownEvent& ev) {
  if (!IsStreakAnnounced()) return;
  TriggerComboSequence(ev);
  ShowTakedownPoints(ev);
}

void HUDFuryMode::TriggerComboSequence(const TakedownEvent& ev) {
  constexpr int largestTextStreak = 5;  // takedowns; the font sizes grow with the streak up to this length
  // Limits only the font sizes. A streak of 3 gives sizes 49 and 100, and from 5 on they stay at
  // 55 and 120, while the text still shows the real count.
  const float streak = float(std::min(ev.StreakCount, largestTextStreak));
  const float xSize = 40 + 3 * streak;  // font sizes; the number grows faster than the x before it
  const float countSize = 70 + 10 * streak;
  m_StreakXText->SetFontSize(xSize);
  m_StreakXCountText->SetFontSize(countSize);
  m_StreakXCountText->SetText(std::to_string(ev.StreakCount));
  m_StreakAnimator->Play("RevealStreak");
}

void HUDFuryMode::ShowTakedownPoints(const TakedownEvent& ev) {
  // The score widget is optional. If there is one, the points also get its place and a callback
  // that triggers its update.
  if (!m_TakedownScore) return m_TakedownInfo->Play(ev);
  const auto updateScore = To<&HUDTakedownScore::TriggerScoreUpdate>(m_TakedownScore.Get());
  m_TakedownInfo->Play(ev, m_TakedownScore->ScoreRectTransform(), updateScore);
}

// ---- effects

void HUDFuryMode::SetFlames(bool active) {
  // Sets only the target. UpdateRingEndAlphas eases the bright end towards it, while the particles
  // start or stop at once.
  mProgressEndAlphaScaleTarget = active ? 1 : 0;
  for (auto& flames : {m_FillParticles, m_IconFlames}) {
    if (active) flames->Play();
    else flames->Stop();
  }
}

void HUDFuryMode::SetFillFlameStrength(float strength) { m_FillParticles->settings.rate = mFillParticleEmissionRate * strength; }
void HUDFuryMode::SetIconFlameStrength(float strength) { m_IconFlames->settings.rate = mIconFlameEmissionRate * strength; }

void HUDFuryMode::ImpulseGlow(float strength, float duration) {
  // Needed because OnEmptyStart deactivates the glow.
  m_Glow->object->SetActive(true);
  // The former impulse would otherwise keep writing to mGlowAlphaAdd.
  Kill(mGlowImpulseTween);
  mGlowAlphaAdd = strength;
  mGlowImpulseTween = Tween::Value(this, strength, 0, duration, [this](float to) { mGlowAlphaAdd = to; })->SetUnscaled();
}

void HUDFuryMode::Punch(PunchScales scales) {
  HUDEffects::Punch(m_Icon, scales.icon, .4f);
  HUDEffects::Punch(m_BarContainer, scales.bar, .25f);
}

void HUDFuryMode::DisplayOnTop(bool onTop) {
  // Looks up the present canvas first, so that repeated calls with the same value neither add a
  // second one nor destroy a missing one.
  Ref<Canvas> canvas = object->Get<Canvas>();
  if (onTop && !canvas) object->Add<Canvas>()->DrawSeparately(1);
  if (!onTop && canvas) canvas->Destroy();
}

}  // namespace UI
