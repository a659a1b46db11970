#pragma once
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/Transition.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class GameEngine;
struct TakedownEvent;
namespace engine {
class ParticleSystem;
}
namespace KovraEngine::Gameplay::EndlessTakedown {
class FuryMode;
class FuryModeState;
}  // namespace KovraEngine::Gameplay::EndlessTakedown

namespace UI {

class HUDTakedownInfo;
class HUDTakedownScore;

// The fury meter of endless takedown races. Damage to targets fills the car's fury pool, shown as a ring around an icon. The full
// pool starts fury mode, which players know as "Rampage"; the ring then burns down with the remaining time. The meter also
// announces streaks, that is several takedowns in quick succession.
class HUDFuryMode : public DataBinderBehaviour<engine::Ref<GameEngine>> {
 public:
  ENUM_IN_CLASS(BarState, None, Empty, Filling, Burndown)
  BarState State() const { return mState; }
  void UpdateState(Transition transition);  // lets ring and glow follow fury mode; Instant: without easing
  void DisplayOnTop(bool onTop);            // above the rest of the HUD

  void AtCreation() override;
  void AtEnable() override;
  void EachFrame() override { UpdateState(Transition::Animated); }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Ref<GameEngine> race) override;
  void OnUnbinding(engine::Ref<GameEngine> race) override;
  void OnDestroyed() override { engine::Kill(mGlowImpulseTween); }

 private:
  KovraEngine::Gameplay::EndlessTakedown::FuryModeState* FuryState() const;  // null if the player's car has no fury mode

  // ---- states
  void SetState(BarState state);
  void OnEmptyStart();
  void OnFillingStarted();
  void OnBurndownStart();
  void OnBurndownStop();

  // ---- race events
  void OnFuryModeStarted();
  void OnFuryModeStoppped() { SetState(BarState::Empty); }
  void OnFuryPoolChanged();
  void OnTakedown(const TakedownEvent& ev);
  bool IsStreakAnnounced() const;                      // true from a streak's second takedown, unless fury mode starts or runs
  void TriggerComboSequence(const TakedownEvent& ev);  // announces the streak
  void ShowTakedownPoints(const TakedownEvent& ev);

  // ---- drawing and effects
  void SetProgressFill(float fill);
  void PlaceRingEnds();
  void UpdateRingEndAlphas();
  void SetFlames(bool active);
  void SetIconFlameStrength(float strength);
  void SetFillFlameStrength(float strength);
  void ImpulseGlow(float strength, float duration);
  struct PunchScales {
    float icon;
    float bar;
  };
  void Punch(PunchScales scales);

  // The fury mode of the player's car; null if the display isn't connected to a car
  engine::Ref<KovraEngine::Gameplay::EndlessTakedown::FuryMode> mFuryMode;
  engine::Ref<HUDTakedownScore> m_TakedownScore;  // sibling in the HUD; found when the race is bound, if there is one
  BarState mState = BarState::None;

  // ---- the present look: the ring, its bright end, its glow, and the flames
  float mProgressCurrent = 0;  // displayed share of the ring, which follows mProgressTarget
  float mProgressTarget = 0;
  float mProgressEndAlphaScaleCurrent = 1;  // opacity of the ring's bright end, which follows mProgressEndAlphaScaleTarget
  float mProgressEndAlphaScaleTarget = 1;
  float mGlowAlpha = 0;
  float mGlowAlphaAdd = 0;  // part of the glow's opacity that the last impulse still adds
  engine::Ref<engine::CanvasGroup> mGlowGroup;
  engine::Ref<engine::Tween> mGlowImpulseTween;
  engine::Ref<engine::Tween> mShakeTween;
  // Particles per second at full strength, as set in the template
  float mFillParticleEmissionRate = 0;
  float mIconFlameEmissionRate = 0;

  // ---- set by the template
  engine::Ref<engine::RectTransform> m_Container;
  engine::Ref<engine::RectTransform> m_BarContainer;
  engine::Ref<engine::RectTransform> m_Icon;
  engine::Ref<engine::Image> m_ProgressFill;
  engine::Ref<engine::Image> m_Glow;
  engine::Ref<engine::CanvasGroup> m_ProgressEnd;
  engine::Ref<engine::CanvasGroup> m_BurndownEnd;
  engine::Ref<engine::ParticleSystem> m_FillParticles;
  engine::Ref<engine::ParticleSystem> m_IconFlames;
  engine::Ref<engine::ParticleSystem> m_IconFlamesBurndown;
  engine::Ref<engine::ParticleSystem> m_BurndownFlashParticles;
  float m_BurndownGlowPulseRate = 4;  // radians per second
  float m_BurndownGlowPulseStrength = .5f;
  engine::Ref<engine::Animator> m_StreakAnimator;
  engine::Ref<engine::TextLabel> m_RampageText;
  engine::Ref<engine::TextLabel> m_StreakXText;
  engine::Ref<engine::TextLabel> m_StreakXCountText;
  engine::Ref<HUDTakedownInfo> m_TakedownInfo;
};

}  // namespace UI
