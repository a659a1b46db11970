#pragma once
#include "core/RandomNorv.h"
#include "engine/animation/Tween.h"
#include "engine/core/Curve.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Material.h"
#include "toolkit/framework/Transition.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

namespace engine {
class ParticleSystem;
}
namespace KovraEngine {
class DriftCar;
}

namespace UI {

// The sparks at the tip of the bar while the boost burns down.
class HUDBoostBarBurndownParticles : public engine::Component {
 public:
  void SetStrength(float t);  // 0 to 1
  void Play();
  void Stop();  // sparks in flight burn out
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  std::vector<engine::Ref<engine::ParticleSystem>> mParticles;
  std::vector<float> mParticleEmissionRates;  // per second, for each system
  engine::Ref<engine::ParticleSystem> m_ParticleSystem, m_FlashEmitter;
  engine::Curve m_EmissionCurve = engine::Curve::Constant(1);
};

// The player's boost meter. Its first part lights up segment by segment; beyond that a bar grows, which glows when full and burns
// down while the car boosts.
class HUDBoostBar : public DataBinderBehaviour<engine::Ref<KovraEngine::DriftCar>> {
 public:
  ENUM_IN_CLASS(BarState, Empty, Stage1, Stage2, Full, Burndown)
  ENUM_IN_CLASS(GUIUpdateRate, FPS_MAX, FPS_30, FPS_15)
  GUIUpdateRate UpdateRate = GUIUpdateRate::FPS_MAX;  // updates in each frame, in every second one, or in every third

  BarState State() const { return mState; }
  void SetState(BarState state);
  void StartBurndown() { SetState(BarState::Burndown); }
  void StopBurndown();
  void UpdateState(Transition transition);
  void NewUpdate() { UpdateState(Transition::Animated); }
  void SetFillTarget(float value);        // 0 to 1
  float GetCarBoostValue() const;         // 0 to 1
  void TriggerResponse(bool isPortrait);  // the screen's orientation has changed

  void ImpulseGlow(float strength, float duration);  // duration: s until the glow has faded
  void Punch(float scale);                           // jumps to that scale, and shrinks back
  void ShakeUI(float amplitude);                     // shakes the whole HUD; units
  void ShootPulse(float duration);                   // s for the full length of the bar
  // Speeds of the two layers of streaks over the bar; strengthBoost: 0 to 2, how much brighter they are than usual.
  void SetSpeedLineParams(float speed1, float speed2, float strengthBoost, Transition transition);

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnDestroyed() override;
  void OnBinding(engine::Ref<KovraEngine::DriftCar>) override { UpdateState(Transition::Instant); }

 private:
  void OnStandardUpdate(Transition transition);
  void OnBurndownUpdate();
  void OnBurndownStart();
  void OnBurndownStop();
  void AdvanceFill(Transition transition);
  void UpdateFill();
  void UpdateFlare();
  void UpdateGlow();
  void UpdateSegmentAlphas();
  void UpdateSpeedLines(Transition transition);
  float ComputeGlowAlpha() const;
  float Pulse() const;  // 0 to 1
  // From 0 at the last segment to 1 a fifth of the bar further on.
  float Stage2FadeIn() const { return engine::Clamp01((mFillCurrent - mStage1TotalPerc) / .2f); }
  void StopShake();

  BarState mState = BarState::Empty;
  int currentFrame = 0;
  engine::Ref<engine::Tween> mShakeTween, mGlowImpulseTween;
  float mStage1TotalPerc = 0;                                           // end of the segments, as a share of the bar
  float mFillCurrent = 0, mFillTarget = 0, mFillAlpha = 0;              // 0 to 1
  float mFillWidth = 0;                                                 // units
  float mFastFillTimer = 0;                                             // s of fast filling so far
  double mLastFastFillTime = 0;                                         // s of real time, of the last effect for fast filling
  float mSpeedLinesAlphaTarget = 0, mSpeedLineParamBlendTime = 1;       // mSpeedLineParamBlendTime: s
  engine::Vector3 mSpeedLineParamTarget{0}, mSpeedLineParamCurrent{0};  // x and y: speeds; z: strengthBoost
  engine::Owned<engine::Material> mSpeedLinesMaterial;
  float mGlowAlphaAdd = 0;       // brightness that the last impulse still adds
  bool mHadGlowImpulse = false;  // from the first impulse on, the glow no longer fades in

  int m_SegmentCount = 30;  // segments of a full bar, including those that m_Fill replaces
  std::vector<engine::Ref<engine::Graphic>> m_SegmentFills;
  engine::Ref<engine::CanvasGroup> m_FillCanvas, m_FlareContainer;
  engine::Ref<engine::RectTransform> m_FillContainer;
  engine::Ref<engine::Graphic> m_Fill, m_Glow, m_FlareGlow, m_BurndownPulse, m_SpeedLines;
  engine::Ref<HUDBoostBarBurndownParticles> m_BurndownParticles;
  float m_MinFillWidth = 52;                                   // units; a shorter fill keeps this width and slides out
  float m_GlowPulseRate = 20;                                  // radians per second
  float m_GlowStrengthNormal = .1f, m_GlowStrengthFull = .3f;  // opacity at the peak of a pulse
  engine::Curve m_FlareGlowIntensity = engine::Curve::Linear(0, 0, 1, 1);
  FloatRange m_SpeedLinesAlphaRange{.25f, 1};  // for an empty and for a full bar
};

}  // namespace UI
