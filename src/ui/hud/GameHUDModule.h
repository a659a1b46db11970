#pragma once
#include <map>
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/core/Pointers.h"
#include "engine/core/Routine.h"
#include "game/race/session/GameEvents.h"
#include "toolkit/framework/Transition.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/KovraButton.h"

class ChallengeInfo;
class DConvoData;
class DRace;
class UIPopupBase;
struct DamageInflictedEvent;
struct TakedownEvent;
namespace KovraEngine {
class DriftCar;
class ScriptedSequence;
enum class cinematicOverlayRequestType;
}  // namespace KovraEngine

namespace UI {

namespace Popups {
class ConversationPopup;
}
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

// The module of the race screen that owns all HUD widgets. It enables the widgets that the race mode needs, gives each one its data
// source, and turns race events into prompts, shakes and hints. It receives events only while it is visible.
//   GameHUDModule.cpp           set-up by race mode, fades, layout
//   GameHUDModuleEvents.cpp     reactions to race events
//   GameHUDModuleTutorials.cpp  lessons and their popups
//   GameHUDModuleHints.cpp      driving hints, and the lessons of the first takedown
class GameHUDModule : public UIModule {
 public:
  struct ShakeSettings {
    // Duration: s. StrengthMultiplier: factor for the amplitude of each shake. MaxStrength: units.
    float Duration = .6f, StrengthMultiplier = 1, MaxStrength = 20;
    int Vibrato = 10;       // swings per second
    float Randomness = 90;  // degrees by which the direction of a swing may deviate
    void Declare(engine::Declaration& d);
  };
  // The thumbs and arrows that accompany the driving lessons.
  struct TutorialHUD {
    // SteeringHiddenButton: invisible target of the lessons' popups.
    engine::Ref<engine::RectTransform> TutorialContainer, SteeringHiddenButton;
    engine::Ref<engine::Animator> TutorialAnimator;
    engine::Ref<HUDTutorialTapSteer> TapSteeringControl;
    engine::Ref<UIThumbprint> Thumbprint;
    // The thumbprint's places in the lessons for steering, boost and brake.
    engine::Ref<engine::RectTransform> SteeringThumbProxy, BoostThumbProxy, BreakThumbProxy;
    engine::Ref<HUDSteeringArrows> DragSteeringArrows;
    void Initialize();
    void DeactivateAll();
    void AnimateSteeringArrows();
    void StopSteeringArrows();
    void Declare(engine::Declaration& d);
  };
  struct CinematicOverlays {
    engine::Ref<engine::RectTransform> TapToDrop;  // a template
    void Declare(engine::Declaration& d);
  };
  struct ResumeCountdownOverlay {
    engine::Ref<engine::RectTransform> Overlay;
    engine::Ref<engine::TextLabel> CountdownText;
    void Declare(engine::Declaration& d);
  };

  void Initialize();                                              // for the loaded race
  void SetVisible(bool visible, Transition transition) override;  // always at once
  // Fades begin after the delay, in s of real time.
  void FadeTo(float alpha, float delay, engine::Callback<> onComplete = nullptr);
  void FadeIn(float delay, engine::Callback<> onComplete = nullptr) { FadeTo(1, delay, std::move(onComplete)); }
  void FadeOut(float delay, engine::Callback<> onComplete = nullptr) { FadeTo(0, delay, std::move(onComplete)); }
  void FadeInFromClear(float delay, engine::Callback<> onComplete = nullptr);
  void FadeInBoostBar();        // at once, despite its name
  void Shake(float amplitude);  // units, before the factor of ShakeSettings
  void ShakeStop();
  engine::Ref<HUDBoostBar> BoostBar() const { return m_BoostBar; }
  static bool SteeringIndicatorEnabled();

  // ---- data sources of widgets: times in s, progress as a share of the track
  static float GameTimeRemainingProvider();
  static float GameTimeElapsedProvider();
  static float GameTimeSurvivalProvider();  // left to survive; without a limit, the elapsed time
  static float GameProgressProvider();
  float GameTimeChallengePBProvider() const;  // personal best; 0 outside challenges

  // ---- called by controls and animations in the template
  void OnInstaRespawnPressed();
  void OnHideInstaRespawnButton(bool immediate);
  void OnSensitivityChanged(float amount);  // 0 to 1
  void MovePopupsToBack();                  // behind the screens
  void OnGameEngineShutdown();

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void AtDestruction() override;
  void EachFrame() override {}  // fades with tweens instead of the base class's transition
  void Declare(engine::Declaration& d) override;

 private:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  using Popup = engine::Ref<Popups::ConversationPopup>;

  // GameHUDModule.cpp
  void ResetAll();
  void SetupForMode();
  // warningValue: s, below which the timer warns; 0: never.
  void ShowTimer(engine::Ref<HUDTimer> timer, float (*source)(), float warningValue = 0);
  void ShowProgress(engine::Ref<HUDProgressCounter> counter, const std::string& label = "");
  void SetupRankList();
  bool ShouldShowRankList() const;
  void InitializeMinimapPosition();
  void CreateLensDirt();
  void DestroyLensDirt();
  void OnEngineStateChanged(const EngineStateEvent& event);
  void OnRaceIntroComplete();
  void CreateAllCarFloatingInfo();
  void CreateCarFloatingInfoIfRequired(Car car);

  // GameHUDModuleEvents.cpp
  void OnHudEventReceived(const EngineHUDEvent& ev);
  void OnRaceEnded(bool didWin);
  void ShowFinalWarning(const char* content);  // content: name of one of the prompt's contents
  void OnWrongWayStarted();
  void ShowMissionObjectivePrompt(float delay);  // delay: s of real time; the same in the next two
  void ShowMessagePrompt(float delay, const std::string& message, engine::Callback<> onComplete);  // as a banner
  void ShowPopupPrompt(float delay, const std::string& message, engine::Callback<> onComplete);    // told by a character
  void OnMissionObjectivePromptClosed();
  void OnScriptedSequenceEnded(const EngineHUDEvent& ev);
  void OnRaceExtenderRequest();
  void OnRaceExtenderCallback(engine::Ref<UIPopupBase> popup);
  void ShowResumeCountdown(const EngineHUDEvent& ev);
  void HideResumeCountdown();
  void OnRaceTachoStart(const EngineHUDEvent& ev);
  void OnTakedown(const TakedownEvent& ev);
  void AnnounceTakedown(const TakedownEvent& ev, bool isLatest);  // isLatest: no newer message has been shown since the takedown
  void ShowTakedownPoints(const TakedownEvent& ev);
  void ShowPlayerHealthGain(float gain);
  void ShowCashBonus(int amount, bool force);  // force: even in endless takedown races, which show no cash
  void OnOpponentSpawned(const EngineHUDEvent& ev);

  void OnCinematicOverlayOpen(KovraEngine::cinematicOverlayRequestType requestType);
  void OnCinematicOverlayClose(float delay);  // s of real time

  // GameHUDModuleTutorials.cpp
  void CacheTutorialPopups();       // those of the driving lessons, once a lesson begins
  void CacheAsyncTutorialPopups();  // those of the hints, at the beginning of each race
  bool IsTutorialPopupCached(HUD_EVENT_TYPE type) const {
    return mCachedPopupsByEventType && mCachedPopupsByEventType->contains(type);
  }
  Popup CachedPopup(HUD_EVENT_TYPE type) const;  // null if not cached
  void DestroyCachedPopups();
  void ShowCachedPopup(Popup popup);
  void ClearPopup();                          // closes the open conversation
  void DelayCloseTutorialPopup(float delay);  // s of real time
  void TriggerResponse(bool);                 // positions popup and thumbprint for the present orientation; ignores its argument
  void OnTutorialEvent(const EngineHUDEvent& ev);
  void OnTutorialSteerEvent();
  void OnTutorialBoostEvent(const std::string& message);  // "prompt" begins the lesson, "complete" ends it
  void OnTutorialTakedownEvent();
  void OnTutorialJumpEvent();
  void OnTutorialBrakeEvent();
  void OnTutorialSteerPopupClosed(engine::Ref<UIPopupBase>);
  void OnTutorialBoostPopupClosed(engine::Ref<UIPopupBase>);
  void OnTutorialJumpPopupClosed(engine::Ref<UIPopupBase>);
  void OnTutorialBrakePopupClosed(engine::Ref<UIPopupBase>);
  void PlaySwipe(const char* flag, const char* state);  // flag and state of the TutorialAnimator
  // True while a lesson is about to open. The race can't be paused then: the lesson would cover the pause menu, and wait for a race
  // that stands still.
  bool IsLessonPending() const;
  void ReleaseSteeringIndicator();
  // key: sprite of the equivalent key, for keyboard players.
  engine::Ref<UIThumbprint> ActivateTutorialThumbprint(engine::Ref<engine::RectTransform> proxy, const std::string& key = "");
  engine::Ref<UIThumbprint> RepositionThumbprint(engine::Ref<engine::RectTransform> proxy);
  void OnControlsChanged();
  static void UpdateLessonText(Popup popup, engine::Row<DConvoData> lesson);
  static engine::Ref<engine::Tween> CallLater(float delay, engine::Callback<> call);  // s of real time

  // GameHUDModuleHints.cpp
  void RaiseAttentionOnBoostBar();
  void EndRaisingAttentionOnBoostBar();
  void OnBoostReminderEvent();
  void OnBoostReminderEventEnd(engine::Ref<UIPopupBase>) { EndRaisingAttentionOnBoostBar(); }
  void CloseHints();
  void CloseHint(HUD_EVENT_TYPE type);
  void OnDrivingTroubleEvent();
  void OnDrivingTroubleEventEnd(engine::Ref<UIPopupBase>);
  void OnClosingPauseMenuAfterTroubleDriving();
  void OnBrakeReminder();
  void OnTapControlsReminder();
  // timeout: s of race time
  engine::Routine Hint_WaitForActionOrCloseHint(Popup popup, bool (*isDone)(), double timeout = INFINITY);
  void OnDamageInflictedByPlayer(const DamageInflictedEvent& ev);
  void OnRampageStarted();
  // sequence: slows the race down; null leaves its speed.
  void ShowLessonInSlowMotion(engine::Row<DConvoData> line, engine::Ref<KovraEngine::ScriptedSequence> sequence);

  engine::Ref<HUDHeader> m_Header;
  engine::Ref<engine::RectTransform> m_ScreenContainer, m_OverlaysContainer;
  engine::Ref<engine::CanvasGroup> m_LeftGroup;  // rank list, map and pause button
  // The map, and its two possible places.
  engine::Ref<engine::RectTransform> m_LeftLowerContainer, m_LeftLowerPositionHigh, m_LeftLowerPositionLow;
  engine::Ref<engine::RectTransform> m_MinimapRightPosition, m_StatisticsLeftPosition;  // for the inverted minimap layout
  engine::Ref<HUDSpeedo> m_Speedo;
  engine::Ref<HUDBoostBar> m_BoostBar;
  engine::Ref<UITacho> m_Tacho;
  engine::Ref<UITrackMap> m_TrackMap;
  // The major timer stands in the middle, the others at the right. m_PBTimer shows the personal best.
  engine::Ref<HUDTimer> m_TimerMajor, m_TimerMinor, m_PBTimer;
  engine::Ref<HUDRacePosition> m_RacePosition;
  engine::Ref<HUDRankList> m_RankList;
  engine::Ref<HUDDistance> m_DistanceMajor;
  engine::Ref<HUDDistanceScore> m_DistanceScore;
  engine::Ref<HUDProgressCounter> m_ProgressMajor, m_ProgressMinor;
  engine::Ref<HUDScoreTarget> m_ScoreTarget;
  engine::Ref<HUDAirtimeCounter> m_AirtimeCounter;
  engine::Ref<HUDFloatingInfoManager> m_FloatingInfoManager;
  engine::Ref<HUDTakedownCounter> m_TakedownCounter;
  engine::Ref<HUDTakedownScore> m_TakedownScore;
  engine::Ref<HUDTakedownInfo> m_TakedownInfo;
  engine::Ref<HUDTakedownAnimation> m_TakedownAnimation;
  engine::Ref<HUDFuryMode> m_FuryMode;
  engine::Ref<HUDDestructionCounter> m_DestructionCounter;
  engine::Ref<HUDCashBonusDevice> m_CashBonus;
  engine::Ref<HUDStatisticsManager> m_Statistics;
  engine::Ref<HUDSteeringIndicator> m_SteeringIndicator;
  engine::Ref<InstaRespawnButton> m_InstaRespawnButton;
  engine::Ref<KovraButton> m_PauseButton;
  engine::Ref<HUDPrompt> m_PromptWarning, m_PromptObjective;
  engine::Ref<engine::SceneObject> m_ObjectiveCaption;  // hidden while the objective prompt shows another message
  engine::Ref<engine::Image> m_hintBoostBarHighlight, m_hintPauseHighlight;
  engine::Ref<engine::CanvasGroup> m_hintPauseButtonArrow;
  engine::Ref<engine::RectTransform> landTutPopupPosition, portTutPopupPosition, portTutPopupPositionHigh, portTutPopupPositionLow;
  ResumeCountdownOverlay m_ResumeCountdown;
  TutorialHUD m_TutorialHud;
  CinematicOverlays m_CinematicOverlays;
  ShakeSettings m_ShakeSettings;
  float m_MissionObjectivePromptDuration = 3;  // s

  engine::Row<DRace> mCurrentRace;
  engine::Shared<ChallengeInfo> mCurrentChallenge;  // null outside challenges
  engine::Subscription mPauseGuard;                 // prevents a pause while a lesson is about to open
  engine::Ref<HUDLensDirt> mLensDirt;
  engine::Ref<engine::Tween> mFadeTween, mShakeTween, mMessagePromptHideDelay, mTakedownDelay, missionBriefSeq,
      mDelaySwipeArrowsAppearance, mDelayLesson, tutorialDragArrowsSequence;
  float mCurrentShakeStrength = 0;                                          // units; 0 while no shake runs
  HUD_EVENT_TYPE typeOfPopup = HUD_EVENT_TYPE::NA;                          // event that opened the last tutorial or mission brief
  std::optional<std::map<HUD_EVENT_TYPE, Popup>> mCachedPopupsByEventType;  // created before they are needed; empty outside a race
  Popup mPopupMissionBrief, drivingTroublePopup;
  engine::Shared<DConvoData> mObjective;               // text of the mission brief
  engine::Ref<engine::RectTransform> mCurrentOverlay;  // visible copy of TapToDrop
};

}  // namespace UI
