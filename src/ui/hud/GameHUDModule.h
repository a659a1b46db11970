#pragma once
#include <map>
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/core/Routine.h"
#include "ui/framework/KovraButton.h"
#include "ui/framework/UIModule.h"
#include "race/session/GameEvents.h"

class ChallengeInfo;
class ConversationPopup;
class DConvoData;
class DRace;
struct DamageInflictedEvent;
struct TakedownEvent;
namespace KovraEngine { class DriftCar; }

namespace UI {

class HUDAirtimeCounter;
class HUDBoostBar;
class HUDCashBonusDevice;
class HUDDestructionCounter;
class HUDDistance;
class HUDDistanceScore;
class HUDFloatingInfoManager;
class HUDFuryMode;
class HUDHeader;
class HUDLensDirt;
class HUDProgressCounter;
class HUDPrompt;
class HUDRacePosition;
class HUDRankList;
class HUDScoreTarget;
class HUDSpeedo;
class HUDStatisticsManager;
class HUDSteeringArrows;
class HUDSteeringIndicator;
class HUDTakedownAnimation;
class HUDTakedownCounter;
class HUDTakedownInfo;
class HUDTakedownScore;
class HUDTimer;
class HUDTutorialTapSteer;
class InstaRespawnButton;
class UITacho;
class UIThumbprint;
class UITrackMap;

// The module of the race screen that owns all that is on the glass during a race. It switches on what the race's mode needs,
// gives each widget its source, and turns what the race tells into prompts, shakes and hints. It listens while it is shown.
//   GameHUDModule.cpp           set-up by game mode, fades, places
//   GameHUDModuleEvents.cpp     what the race tells, as it happens
//   GameHUDModuleTutorials.cpp  popups that teach, and hints
class GameHUDModule : public UIModule {
 public:
  struct ShakeSettings {
    float Duration = .6f, StrengthMultiplier = 1, MaxStrength = 20;    // s; units
    int Vibrato = 10;
    float Randomness = 90;                             // degrees
    void Declare(engine::Declaration& d);
  };
  struct TutorialHUD {
    engine::Ref<engine::RectTransform> TutorialContainer, SteeringHiddenButton;
    engine::Ref<engine::Animator> TutorialAnimator;
    engine::Ref<HUDTutorialTapSteer> TapSteeringControl;
    engine::Ref<UIThumbprint> Thumbprint;
    engine::Ref<engine::RectTransform> SteeringThumbProxy, BoostThumbProxy, BreakThumbProxy;     // where the thumbprint goes
    engine::Ref<HUDSteeringArrows> DragSteeringArrows;
    void Initialize();
    void DeactivateAll();
    void AnimateSteeringArrows();
    void StopSteeringArrows();
    void Declare(engine::Declaration& d);
  };
  struct CinematicOverlays {
    engine::Ref<engine::RectTransform> TapToDrop;      // a template
    void Declare(engine::Declaration& d);
  };
  struct ResumeCountdownOverlay {
    engine::Ref<engine::RectTransform> Overlay;
    engine::Ref<engine::TextLabel> CountdownText;
    void Declare(engine::Declaration& d);
  };

  void Initialize();                                   // for the race that has loaded
  void SetVisible(bool visible, bool instant) override;                // always at once
  void FadeTo(float alpha, float delay, engine::Callback<> onComplete = nullptr);
  void FadeIn(float delay, engine::Callback<> onComplete = nullptr) { FadeTo(1, delay, std::move(onComplete)); }
  void FadeOut(float delay, engine::Callback<> onComplete = nullptr) { FadeTo(0, delay, std::move(onComplete)); }
  void FadeInFromClear(float delay, engine::Callback<> onComplete = nullptr);
  void FadeInBoostBar();
  void Shake(float amplitude);
  void ShakeStop();
  engine::Ref<HUDBoostBar> BoostBar() const { return m_BoostBar; }
  static bool SteeringIndicatorEnabled();

  // ---- what widgets show: s, and a share of the track
  static float GameTimeRemainingProvider();
  static float GameTimeElapsedProvider();
  static float GameTimeSurvivalProvider();
  static float GameProgressProvider();
  float GameTimeChallengePBProvider() const;           // the player's best

  // ---- for controls and animations in the template
  void OnInstaRespawnPressed();
  void OnHideInstaRespawnButton(bool immediate);
  void OnSensitivityChanged(float amount);             // 0 to 1
  void MovePopupsToBack();
  void OnGameEngineShutdown();

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void AtDestruction() override;
  void EachFrame() override {}                         // its fades are tweens
  void Declare(engine::Declaration& d) override;

 private:
  using Car = engine::Ref<KovraEngine::DriftCar>;

  engine::Ref<HUDHeader> m_Header;
  engine::Ref<engine::RectTransform> m_ScreenContainer, m_OverlaysContainer;
  engine::Ref<engine::CanvasGroup> m_LeftGroup;
  engine::Ref<engine::RectTransform> m_LeftLowerContainer, m_LeftLowerPositionHigh, m_LeftLowerPositionLow, m_MinimapRightPosition,
      m_StatisticsLeftPosition;
  engine::Ref<HUDBoostBar> m_BoostBar;
  engine::Ref<KovraButton> m_PauseButton;
  engine::Ref<HUDPrompt> m_PromptWarning, m_PromptObjective;
  ResumeCountdownOverlay m_ResumeCountdown;
  ShakeSettings m_ShakeSettings;
  float m_MissionObjectivePromptDuration = 3;          // s

  Row<DRace> mCurrentRace;
  engine::Shared<ChallengeInfo> mCurrentChallenge;
  engine::Ref<engine::Tween> mFadeTween, mShakeTween, mMessagePromptHideDelay;
  float mCurrentShakeStrength = 0;
};

}  // namespace UI
