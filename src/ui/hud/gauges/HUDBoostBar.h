#pragma once
#include <vector>
#include "core/Ranges.h"
#include "engine/animation/Tween.h"
#include "engine/core/Curve.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Material.h"
#include "toolkit/framework/Transition.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

namespace KovraEngine {
class DriftCar;
}

namespace UI {

class HUDBoostBarBurndownParticles;

// The player's boost meter. Its first part consists of segments, which light up one by one (Stage1). The rest is a bar that grows
// (Stage2), glows when full, and burns down while the car boosts.
class HUDBoostBar : public DataBinderBehaviour<engine::Ref<KovraEngine::DriftCar>> {
 public:
  ENUM_IN_CLASS(BarState, Empty, Stage1, Stage2, Full, Burndown)
  // The streaks that run over the bar in two layers.
  struct SpeedLineParams {
    float speed1 = 0;  // speeds of the layers, in the units of the shader
    float speed2 = 0;
    float strengthBoost = 0;  // how much brighter the streaks are than usual, from 0 to 2
  };

  BarState State() const { return mState; }
  void UpdateState(Transition transition);

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  ENUM_IN_CLASS(GUIUpdateRate, FPS_MAX, FPS_30, FPS_15)
  GUIUpdateRate UpdateRate = GUIUpdateRate::FPS_MAX;  // the bar updates in each frame, in every second one, or in every third
  void StartBurndown() { SetState(BarState::Burndown); }
  void NewUpdate() { UpdateState(Transition::Animated); }

 protected:
  void OnDestroyed() override;
  void OnBinding(engine::Ref<KovraEngine::DriftCar>) override { UpdateState(Transition::Instant); }

 private:
  float GetCarBoostValue() const;  // 0 to 1
  void TriggerResponse(bool isPortrait);

  // ---- states
  void SetState(BarState state);
  void StopBurndown();
  BarState StateForFill() const;                 // the state that belongs to the present fill while no boost burns down
  void OnStandardUpdate(Transition transition);  // updates the bar while no boost burns down
  void OnBurndownStart();
  void OnBurndownUpdate();
  void OnBurndownStop();

  // ---- drawing
  void SetFillTarget(float value);  // 0 to 1
  void AdvanceFill(Transition transition);
  void CelebrateFastFilling(float increase);  // increase: of the fill, since the last update
  void UpdateFill();
  void UpdateSegmentAlphas();
  // Animated isn't used by the game yet: it blends the streaks within mSpeedLineParamBlendTime.
  void SetSpeedLineParams(const SpeedLineParams& params, Transition transition = Transition::Instant);
  void UpdateSpeedLines(Transition transition);
  void UpdateFlare();
  void UpdateGlow();
  float ComputeGlowAlpha() const;
  float Pulse() const;  // 0 to 1
  // Opacity of the flare: 0 at the last segment, 1 from a fifth of the bar further on.
  float Stage2FadeIn() const { return engine::Clamp01((mFillCurrent - mStage1TotalPerc) / .2f); }

  // ---- feedback effects
  void ImpulseGlow(float duration);  // duration: s until the glow has faded
  void Punch(float scale);           // jumps to that scale, and shrinks back
  void ShakeUI(float amplitude);     // shakes the whole HUD; units
  // A light runs along the filled part, at the same speed whatever its length. duration: s for a full bar
  void ShootPulse(float duration);

  // ---- the present look
  BarState mState = BarState::Empty;
  int currentFrame = 0;  // counts the frames between two updates
  engine::Ref<engine::Tween> mShakeTween;
  engine::Ref<engine::Tween> mGlowImpulseTween;
  float mStage1TotalPerc = 0;    // end of the segments, as a share of the bar
  float mFillCurrent = 0;        // 0 to 1
  float mFillTarget = 0;         // 0 to 1
  float mFillAlpha = 0;          // opacity of the bar that replaces the segments in Stage2
  float mFillWidth = 0;          // units
  float mFastFillTimer = 0;      // s of fast filling so far
  double mLastFastFillTime = 0;  // real time in s at which the effect for fast filling was last shown
  float mGlowAlphaAdd = 0;       // brightness that the last impulse still adds
  float mSpeedLinesAlphaTarget = 0;
  SpeedLineParams mSpeedLineParamTarget;
  SpeedLineParams mSpeedLineParamCurrent;
  static constexpr float mSpeedLineParamBlendTime = .5f;  // s
  engine::Owned<engine::Material> mSpeedLinesMaterial;

  // ---- set by the template
  int m_SegmentCount = 30;                                   // number of segments that would fill the whole meter
  std::vector<engine::Ref<engine::Graphic>> m_SegmentFills;  // the segments of the first part; the rest has only the bar m_Fill
  engine::Ref<engine::CanvasGroup> m_FillCanvas;
  engine::Ref<engine::CanvasGroup> m_FlareContainer;
  engine::Ref<engine::RectTransform> m_FillContainer;
  engine::Ref<engine::Graphic> m_Fill;
  engine::Ref<engine::Graphic> m_Glow;
  engine::Ref<engine::Graphic> m_FlareGlow;
  engine::Ref<engine::Graphic> m_BurndownPulse;
  engine::Ref<engine::Graphic> m_SpeedLines;
  engine::Ref<HUDBoostBarBurndownParticles> m_BurndownParticles;
  float m_MinFillWidth = 52;   // units; a shorter fill keeps this width and slides out
  float m_GlowPulseRate = 20;  // radians per second
  // Opacity at the peak of a pulse
  float m_GlowStrengthNormal = .1f;
  float m_GlowStrengthFull = .3f;
  engine::Curve m_FlareGlowIntensity = engine::Curve::Linear(0, 0, 1, 1);
  FloatRange m_SpeedLinesAlphaRange{.25f, 1};  // opacity of the speed lines with an empty and with a full bar
};

}  // namespace UI
