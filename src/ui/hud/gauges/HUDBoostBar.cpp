/*
 * Turns the boost of the bound car into segments, a growing bar, glow, flare and speed lines.
 * AfterFrame runs UpdateState, which sets mFillTarget, moves mFillCurrent towards it, picks the
 * state from the fill and then sets opacities and widths from both. SetState runs the one-time
 * effects of a change, while the update methods redraw what is continuous. The fill has to advance
 * before the state is chosen, and the state has to be known before the glow is computed. Blends
 * and tweens use real time, so that slow motion doesn't stretch them.
 */
#include "ui/hud/gauges/HUDBoostBar.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "ui/hud/gauges/HUDBoostBarBurndownParticles.h"
#include "ui/hud/gauges/HUDEffects.h"

using namespace engine;

namespace UI {

REGISTER(HUDBoostBar);

// Where strengthBoost isn't given, it keeps the 0 of the struct.
static constexpr HUDBoostBar::SpeedLineParams speedLinesAtRest{.speed1 = 20, .speed2 = 20};
static constexpr HUDBoostBar::SpeedLineParams speedLinesWhenFull{.speed1 = 50, .speed2 = 50, .strengthBoost = 1};
static constexpr HUDBoostBar::SpeedLineParams speedLinesOfBurndown{.speed1 = 20, .speed2 = 20, .strengthBoost = 2};

void HUDBoostBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(UpdateRate);
  FIELD(m_SegmentCount);
  FIELD(m_SegmentFills);
  FIELD(m_FillCanvas);
  FIELD(m_FillContainer);
  FIELD(m_Fill);
  FIELD(m_MinFillWidth);
  FIELD(m_Glow);
  FIELD(m_GlowPulseRate);
  FIELD(m_GlowStrengthNormal);
  FIELD(m_GlowStrengthFull);
  FIELD(m_FlareContainer);
  FIELD(m_FlareGlow);
  FIELD(m_FlareGlowIntensity);
  FIELD(m_BurndownParticles);
  FIELD(m_BurndownPulse);
  FIELD(m_SpeedLines);
  FIELD(m_SpeedLinesAlphaRange);
}

void HUDBoostBar::AtCreation() {
  // Divides the segments that exist by those that would fill the whole meter. With 10 segments of
  // 30 the bar takes over at a fill of .333.
  mStage1TotalPerc = float(m_SegmentFills.size()) / float(m_SegmentCount);
  if (Ref<Material> material = m_SpeedLines->GetMaterial()) {
    // The bar works on its own copy, so that its changes to the shader values don't reach other
    // graphics with the same material. The copy has to exist before SetSpeedLineParams, since
    // UpdateSpeedLines does nothing without it.
    mSpeedLinesMaterial = material->Copy();
    m_SpeedLines->SetMaterial(mSpeedLinesMaterial.get());
  }
  m_SpeedLines->SetAlpha(0);
  SetSpeedLineParams(speedLinesAtRest);
  m_BurndownPulse->SetAlpha(0);
  m_BurndownParticles->object->SetActive(false);
}

// The tween writes to mGlowAlphaAdd through a captured this, so it must not outlive the bar.
void HUDBoostBar::OnDestroyed() { Kill(mGlowImpulseTween); }

void HUDBoostBar::AtEnable() {
  // The stored look may be outdated after a time in which the bar was disabled, so it jumps to the
  // present values instead of animating there.
  UpdateState(Transition::Instant);
  ResponsiveOrientationTrigger::OnChanged.Add<&HUDBoostBar::TriggerResponse>(this);
}

void HUDBoostBar::AtDisable() { ResponsiveOrientationTrigger::OnChanged.Remove<&HUDBoostBar::TriggerResponse>(this); }

// Ends the effects when the device is rotated, since the bar has moved. The next update starts them at its new position.
void HUDBoostBar::TriggerResponse(bool) { StopBurndown(); }

// The result is at least 1, since AfterFrame divides by it.
static int FramesPerUpdate(HUDBoostBar::GUIUpdateRate rate) {
  switch (rate) {
    case HUDBoostBar::GUIUpdateRate::FPS_30: return 2;
    case HUDBoostBar::GUIUpdateRate::FPS_15: return 3;
    default: return 1;
  }
}

void HUDBoostBar::AfterFrame() {
  ++currentFrame;
  if (currentFrame % FramesPerUpdate(UpdateRate) == 0) UpdateState(Transition::Animated);
}

float HUDBoostBar::GetCarBoostValue() const {
  if (!Data()) return 0;
  const KovraEngine::DriftHandling& handling = *Data()->Handling();
  // During a boost the bar shows what is left of it, otherwise the boost collected so far.
  return handling.IsBoosting() ? handling.BoostLeftTimer() : handling.BoostP();
}

static bool IsRacePaused() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // Without a race this is false, so a boost then counts as running.
  return race && race->EngineState() == ENGINESTATE::paused;
}

// First determines whether the boost burns down. If it doesn't, the state follows from the fill: see OnStandardUpdate.
void HUDBoostBar::UpdateState(Transition transition) {
  // Without a car the target and the state Burndown stay as they were, and the rest of the update
  // still draws them.
  if (Data()) {
    SetFillTarget(GetCarBoostValue());
    // The effects run in real time, and would go on during a pause.
    if (Data()->Handling()->IsBoosting() && !IsRacePaused()) SetState(BarState::Burndown);
    else StopBurndown();
  }

  AdvanceFill(transition);
  UpdateFill();
  if (mState == BarState::Burndown) OnBurndownUpdate();
  else OnStandardUpdate(transition);
  // mFillAlpha comes from OnStandardUpdate, or from OnBurndownStart for as long as the boost burns
  // down, so this line has to follow the state update.
  m_FillCanvas->SetAlpha(mFillAlpha);
  UpdateFlare();
  UpdateGlow();

  constexpr float speedLinesEaseRate = 10;  // 1/s; the higher, the faster the streaks reach their opacity
  const float speedLinesBlend = transition == Transition::Instant ? 1 : speedLinesEaseRate * Clock::realDelta;
  m_SpeedLines->SetAlpha(Lerp(m_SpeedLines->Alpha(), mSpeedLinesAlphaTarget, speedLinesBlend));
  UpdateSpeedLines(transition);
}

void HUDBoostBar::SetFillTarget(float value) {
  // Clamps before the increase is measured, so that a value above 1 can't pass for a jump when the
  // bar is full already.
  value = Clamp01(value);
  const float increase = value - mFillTarget;
  mFillTarget = value;
  CelebrateFastFilling(increase);
}

// Lights up the bar after a jump, or after steady growth for a moment.
void HUDBoostBar::CelebrateFastFilling(float increase) {
  constexpr float minJump = .3f;            // share of the bar
  constexpr float minGrowth = .1f;          // share of the bar per second
  constexpr float minGrowthDuration = .2f;  // s
  constexpr float minPause = 2;             // s between two celebrations

  // The test for an increase above 0 is needed because the threshold becomes 0 when no game time
  // passes, and an unchanged fill would then count as growth. At 60 frames per second the
  // threshold is about .0017 per frame.
  const bool isGrowing = increase > 0 && increase >= minGrowth * Clock::delta;  // the boost fills in game time
  if (isGrowing) mFastFillTimer += Clock::realDelta;
  else mFastFillTimer = 0;
  const bool hasJumped = increase > minJump;
  const bool hasGrownSteadily = mFastFillTimer > minGrowthDuration;
  if (!hasJumped && !hasGrownSteadily) return;

  // Starts over even if the pause below suppresses the effect, so steady growth has to last
  // another .2 s before it counts again.
  mFastFillTimer = 0;
  if (Clock::realTime - mLastFastFillTime <= minPause) return;
  mLastFastFillTime = Clock::realTime;
  ImpulseGlow(.5f);
  Punch(1.025f);
}

// ---- drawing

void HUDBoostBar::AdvanceFill(Transition transition) {
  constexpr float fillRate = 10;  // share of the bar per second
  // At 60 frames per second a step is at most .167, so an empty bar needs about six updates to
  // fill. An instant transition allows a step of 1, which covers any distance.
  const float maxStep = transition == Transition::Instant ? 1 : fillRate * Clock::realDelta;
  mFillCurrent = Clamp01(mFillCurrent + Clamp(mFillTarget - mFillCurrent, -maxStep, maxStep));
  // StateForFill compares with exactly 0 and 1, so a rounding error left over here could keep the
  // bar from becoming Empty or Full.
  if (std::abs(mFillTarget - mFillCurrent) < .01f) mFillCurrent = mFillTarget;
}

void HUDBoostBar::UpdateFill() {
  const float width = std::max(m_FillContainer->Width() * mFillCurrent, 0.f);
  // In a container of 400 units, a fill of .05 gives a width of 20. With a minimum of 52 the
  // graphic stays 52 wide and moves to x = -32, so that only its last 20 units reach into the
  // container. From a width of 52 on, x is 0.
  mFillWidth = std::max(width, m_MinFillWidth);
  m_Fill->rect.SetWidth(mFillWidth);
  m_Fill->rect.SetAnchoredPosition({width - mFillWidth, m_Fill->rect.AnchoredPosition().y});
}

float HUDBoostBar::Pulse() const { return HUDEffects::PulseStrength(m_GlowPulseRate); }

void HUDBoostBar::UpdateFlare() {
  constexpr float minPulseAlpha = .8f;
  // The pulse only varies the flare between 80 and 100 percent. Stage2FadeIn keeps it dark as long
  // as the segments aren't full.
  m_FlareContainer->SetAlpha(Stage2FadeIn() * Lerp(minPulseAlpha, 1.f, Pulse()));
  m_FlareGlow->SetAlpha(m_FlareGlowIntensity.Evaluate(mFillCurrent));
}

float HUDBoostBar::ComputeGlowAlpha() const {
  // Among the segments there is no glow, not even from a running impulse.
  if (mFillCurrent < mStage1TotalPerc) return 0;
  const bool isStrong = mFillCurrent >= 1 || mState == BarState::Burndown;
  const float strength = isStrong ? m_GlowStrengthFull : m_GlowStrengthNormal;
  // With a strength of .1 and a pulse of .5 the glow is .05. Right after an impulse the sum is
  // 1.05, which is why it is clamped.
  return Clamp01(mGlowAlphaAdd + strength * Pulse());
}

void HUDBoostBar::UpdateGlow() {
  constexpr float overhang = 10;  // the glow is this many units wider than the bar
  m_Glow->SetAlpha(ComputeGlowAlpha());
  m_Glow->rect.SetWidth(mFillWidth + overhang);
}

void HUDBoostBar::UpdateSegmentAlphas() {
  // With 10 segments that end at .333, a fill of .25 gives 7.5 lit segments: the first seven are
  // opaque, the eighth is at .5 and the others are at 0.
  const float litSegments = Clamp01(mFillCurrent / mStage1TotalPerc) * float(m_SegmentFills.size());
  for (size_t i = 0; i < m_SegmentFills.size(); ++i) m_SegmentFills[i]->SetAlpha(Clamp01(litSegments - float(i)));
}

void HUDBoostBar::SetSpeedLineParams(const SpeedLineParams& params, Transition transition) {
  // The target has to be stored as well as applied, since each later update blends towards it
  // again.
  mSpeedLineParamTarget = params;
  UpdateSpeedLines(transition);
}

void HUDBoostBar::UpdateSpeedLines(Transition transition) {
  if (!mSpeedLinesMaterial) return;
  // Static, so that the property ids are created only once.
  static const PropertyId speed1 = "_Speed1", speed2 = "_Speed2", strengthBoost = "_StrengthBoost", time = "_RealTime";
  const float blend = transition == Transition::Instant ? 1 : Clock::realDelta / mSpeedLineParamBlendTime;
  SpeedLineParams& current = mSpeedLineParamCurrent;
  current.speed1 = Lerp(current.speed1, mSpeedLineParamTarget.speed1, blend);
  current.speed2 = Lerp(current.speed2, mSpeedLineParamTarget.speed2, blend);
  current.strengthBoost = Lerp(current.strengthBoost, mSpeedLineParamTarget.strengthBoost, blend);
  mSpeedLinesMaterial->SetFloat(speed1, current.speed1);
  mSpeedLinesMaterial->SetFloat(speed2, current.speed2);
  mSpeedLinesMaterial->SetFloat(strengthBoost, current.strengthBoost);
  mSpeedLinesMaterial->SetFloat(time, float(std::fmod(Clock::realTime, 1000.)));  // small numbers keep their precision
}

// ---- states

HUDBoostBar::BarState HUDBoostBar::StateForFill() const {
  // Never returns Burndown, because the fill alone can't tell whether a boost is running. A fill
  // of exactly mStage1TotalPerc belongs to Stage2, where all segments are lit.
  if (mFillCurrent <= 0) return BarState::Empty;
  if (mFillCurrent >= 1) return BarState::Full;
  return mFillCurrent < mStage1TotalPerc ? BarState::Stage1 : BarState::Stage2;
}

// Time in s in which the bar appears or disappears, as the state demands.
static float FillFadeTime(HUDBoostBar::BarState state) {
  if (state == HUDBoostBar::BarState::Empty) return .1f;
  if (state == HUDBoostBar::BarState::Stage2) return .05f;
  return .2f;
}

void HUDBoostBar::OnStandardUpdate(Transition transition) {
  // The state has to be set first, as the target opacity and the fade time below depend on it.
  SetState(StateForFill());
  // Also brings back the segments that OnBurndownStart has hidden.
  UpdateSegmentAlphas();

  const float targetAlpha = mState == BarState::Stage2 || mState == BarState::Full ? 1 : 0;
  const float blend = transition == Transition::Instant ? 1 : Clock::realDelta / FillFadeTime(mState);
  mFillAlpha = Lerp(mFillAlpha, targetAlpha, blend);

  // The fuller the meter, the brighter the streaks.
  mSpeedLinesAlphaTarget = mFillCurrent > mStage1TotalPerc ? m_SpeedLinesAlphaRange.Lerp(mFillCurrent) : 0;
}

// Measures the streaks by the part of the fill beyond the segments. If these end at .333, a fill
// of .5 is a progress of .25, and a range from .25 to 1 gives an opacity of about .44. Below the
// segments' end the progress is negative and the target 0.
void HUDBoostBar::OnBurndownUpdate() {
  m_BurndownParticles->SetStrength(mFillCurrent);
  // The streaks fade out with the bar, which ends where the segments begin.
  const float stage2Progress = (mFillCurrent - mStage1TotalPerc) / (1 - mStage1TotalPerc);
  mSpeedLinesAlphaTarget = stage2Progress > 0 ? m_SpeedLinesAlphaRange.Lerp(stage2Progress) : 0;
}

void HUDBoostBar::SetState(BarState state) {
  // UpdateState asks for a state in each update, so without this return the entry effects would
  // restart all the time.
  if (mState == state) return;
  const BarState previousState = std::exchange(mState, state);
  // The old state is cleaned up before the new one begins. In the reverse order, the speed lines
  // at rest would overwrite those that Full or Burndown has just set.
  if (previousState == BarState::Burndown) OnBurndownStop();
  if (previousState == BarState::Full) SetSpeedLineParams(speedLinesAtRest);  // resets the speed lines, in case the race restarts
  if (state == BarState::Stage2) {
    if (mFillTarget < mStage1TotalPerc) SetFillTarget(mStage1TotalPerc);  // the bar is never shorter than the segments
    ImpulseGlow(2);
    Punch(1.02f);
  } else if (state == BarState::Full) {
    ImpulseGlow(.5f);
    Punch(1.05f);
    ShakeUI(2);
    SetSpeedLineParams(speedLinesWhenFull);
  } else if (state == BarState::Burndown) OnBurndownStart();
}

void HUDBoostBar::OnBurndownStart() {
  // They stay hidden during the whole burndown, since only OnStandardUpdate redraws them. The bar
  // takes their place, which is why mFillAlpha is set to 1 below.
  for (auto& segment : m_SegmentFills) segment->SetAlpha(0);
  ImpulseGlow(.5f);
  ShootPulse(.5f);
  Punch(1.2f);  // also ends the bar's trembling, so it has to come before Tremble
  ShakeUI(6);
  mFillAlpha = 1;
  m_BurndownParticles->object->SetActive(true);
  // Has to come before Play, which emits the flash in the color that SetStrength sets.
  m_BurndownParticles->SetStrength(mFillCurrent);
  m_BurndownParticles->Play();
  SetSpeedLineParams(speedLinesOfBurndown);
  mShakeTween = HUDEffects::Tremble(object->Transform());
}

void HUDBoostBar::OnBurndownStop() {
  // The object stays active, so that the remaining sparks can burn out.
  m_BurndownParticles->Stop();
  SetSpeedLineParams(speedLinesAtRest);
  HUDEffects::StopTrembling(mShakeTween);
}

void HUDBoostBar::StopBurndown() {
  // In other states this does nothing, so UpdateState can call it whenever no boost burns.
  if (mState == BarState::Burndown) SetState(StateForFill());
}

// ---- feedback effects

void HUDBoostBar::Punch(float scale) {
  // Comes first because it rewinds the bar to its resting position. HUDEffects::Punch only kills
  // the tweens of its target, which could leave the bar where the last shake put it.
  HUDEffects::StopTrembling(mShakeTween);
  HUDEffects::Punch(&RectOf(*object), scale, .25f);
}

void HUDBoostBar::ImpulseGlow(float duration) {
  // Otherwise two tweens would write to mGlowAlphaAdd at the same time.
  Kill(mGlowImpulseTween);
  mGlowAlphaAdd = 1;
  mGlowImpulseTween = Tween::Value(this, /*from=*/1, /*to=*/0, duration, [this](float to) { mGlowAlphaAdd = to; })->SetUnscaled();
}

void HUDBoostBar::ShakeUI(float amplitude) { HUDEffects::ShakeHUD(amplitude); }

void HUDBoostBar::ShootPulse(float duration) {
  Ref<Transform> pulse = m_BurndownPulse->object->Transform();
  // The movement belongs to the transform and the fade to the graphic, so both have to be cleared
  // before a new pulse.
  Tween::KillAll(pulse);
  Tween::KillAll(m_BurndownPulse);
  pulse->SetPosition(m_FlareGlow->object->Transform()->Position());
  m_BurndownPulse->SetAlpha(1);
  // At a fill of .6 and a duration of .5 the light runs for .3 s. It keeps its full opacity for
  // the first .15 s and fades out during the rest.
  const float time = mFillCurrent * duration;
  Tween::MoveX(pulse, m_FillContainer->Position().x, time)->SetEase(Ease::Linear)->SetUnscaled();
  Tween::Fade(m_BurndownPulse, 0, time / 2)->SetDelay(time / 2)->SetEase(Ease::InQuad)->SetUnscaled();
}

}  // namespace UI
