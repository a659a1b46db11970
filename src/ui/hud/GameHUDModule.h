#pragma once
#include <functional>
#include <string>
#include <utility>
#include "engine/animation/Tween.h"
#include "engine/core/Pointers.h"
#include "game/race/session/GameEvents.h"
#include "toolkit/framework/Transition.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/KovraButton.h"

class ChallengeInfo;
class DRace;
class UIPopupBase;
struct TakedownEvent;
namespace KovraEngine {
class DriftCar;
enum class cinematicOverlayRequestType;
}  // namespace KovraEngine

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
class HUDLessons;
class HUDProgressCounter;
class HUDPrompt;
class HUDRacePosition;
class HUDRankList;
class HUDScoreTarget;
class HUDSpeedo;
class HUDStatisticsManager;
class HUDSteeringIndicator;
class HUDTakedownAnimation;
class HUDTakedownCounter;
class HUDTakedownInfo;
class HUDTakedownScore;
class HUDTimer;
class InstaRespawnButton;
class UITacho;
class UITrackMap;

// The module of the race screen that owns all HUD widgets. It shows the widgets that the race mode needs, gives each one its data
// source, and turns race events into prompts and shakes. HUDLessons teaches the controls. The module receives events only while it
// is visible.
//   GameHUDModule.cpp        set-up by race mode, layout
//   GameHUDModuleRace.cpp    fades, reactions to the states of the race, and what belongs to the cars and the camera
//   GameHUDModuleEvents.cpp  reactions to race events
class GameHUDModule : public UIModule {
 public:
  struct ShakeSettings {
    float Duration = .6f;          // s
    float StrengthMultiplier = 1;  // factor for the amplitude of each shake
    float MaxStrength = 20;        // units
    int Vibrato = 10;              // swings per second
    float Randomness = 90;         // how far the direction of a swing may deviate, in degrees
    void Declare(engine::Declaration& d);
  };
  struct CinematicOverlays {
    // Template of the hint in the game's first film, in which a tap lets a helicopter drop the car
    engine::Ref<engine::RectTransform> TapToDrop;
    void Declare(engine::Declaration& d);
  };
  struct ResumeCountdownOverlay {
    engine::Ref<engine::RectTransform> Overlay;
    engine::Ref<engine::TextLabel> CountdownText;
    void Declare(engine::Declaration& d);
  };

  void Initialize();                                              // prepares the HUD for the loaded race
  void SetVisible(bool visible, Transition transition) override;  // ignores the transition: always at once
  static bool SteeringIndicatorEnabled();                         // depends on the player's settings
  void OnInstaRespawnPressed();                                   // called by the respawn button

  // ---- fades. The delay is in s of real time.
  void FadeTo(float alpha, float delay = 0, engine::Callback<> onComplete = nullptr);
  void FadeIn(float delay = 0, engine::Callback<> onComplete = nullptr) { FadeTo(1, delay, std::move(onComplete)); }
  void FadeOut(float delay = 0, engine::Callback<> onComplete = nullptr) { FadeTo(0, delay, std::move(onComplete)); }
  void FadeInFromClear(float delay = 0, engine::Callback<> onComplete = nullptr);

  // ---- shakes
  void Shake(float amplitude);  // units, before the factor of ShakeSettings
  void ShakeStop();

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void AtDestruction() override;
  void EachFrame() override {}  // fades with tweens instead of the base class's transition
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  engine::Ref<HUDBoostBar> BoostBar() const { return m_BoostBar; }
  void FadeInBoostBar();  // shows the bar at once, despite its name
  void OnHideInstaRespawnButton(Transition transition);
  void OnSensitivityChanged(float amount);  // 0 to 1
  void MovePopupsToBack();                  // behind the screens

 private:
  using Car = engine::Ref<KovraEngine::DriftCar>;

  // ---- data sources of widgets: times in s, progress as a share of the track
  static float GameTimeRemainingProvider();
  static float GameTimeElapsedProvider();
  static float GameTimeSurvivalProvider();  // time that the player still has to survive; without a limit, the elapsed time
  static float GameProgressProvider();
  float GameTimeChallengePBProvider() const;  // personal best; 0 outside challenges

  // ---- set-up
  void ResetAll();
  void SetupForAllModes();  // shows the widgets that every race needs
  void SetupForMode();
  static void ShowTimer(engine::Ref<HUDTimer> timer, std::function<float()> source);
  static void ShowCountdown(engine::Ref<HUDTimer> timer);  // shows the time left, and warns when it is short
  static void ShowProgress(engine::Ref<HUDProgressCounter> counter, const std::string& label = "");
  void SetupRankList();
  bool ShouldShowRankList() const;

  // ---- layout
  void PlaceMap();
  void InitializeMinimapPosition();
  void TriggerResponse(bool isPortrait);  // called after a rotation of the device

  // ---- states of the race
  void OnEngineStateChanged(const EngineStateEvent& event);
  void OnPauseEnded();
  void OnGameEngineShutdown();
  void OnRaceIntroComplete();
  void CreateAllCarFloatingInfo();
  void CreateCarFloatingInfoIfRequired(Car car);
  void CreateLensDirt();
  void DestroyLensDirt();

  // ---- events of the race. Delays are in s of real time.
  void OnHudEventReceived(const EngineHUDEvent& ev);  // calls the following functions
  // The end
  void OnRaceEnded(bool didWin);
  void ShowFinalWarning(const char* content);  // content: name of one of the prompt's contents
  // Objectives and messages
  void OnWrongWayStarted();
  void ShowMissionObjectivePrompt(float delay);
  void OnMissionObjectivePromptClosed();
  void ShowMessagePrompt(float delay, const std::string& message, engine::Callback<> onComplete = nullptr);
  // Continuing after a wreck or a pause
  void OnRaceExtenderRequest();
  void OnRaceExtenderCallback(engine::Ref<UIPopupBase> popup);
  void ShowResumeCountdown(const EngineHUDEvent& ev);
  void HideResumeCountdown();
  // Cinematics and the start
  void OnScriptedSequenceEnded(const EngineHUDEvent& ev);
  void OnCinematicOverlayOpen(KovraEngine::cinematicOverlayRequestType requestType);
  void OnCinematicOverlayClose(float delay);
  void OnRaceTachoStart(const EngineHUDEvent& ev);
  // Opponents, takedowns and rewards
  void OnOpponentSpawned(const EngineHUDEvent& ev);
  void OnTakedown(const TakedownEvent& ev);
  void AnnounceTakedown(const TakedownEvent& ev);
  void ShowTakedownBanner();
  void ShowTakedownPoints(const TakedownEvent& ev);
  void ShowPlayerHealthGain(float gain);
  void ShowCashBonus(int amount);

  // ---- set by the template: layout
  engine::Ref<HUDHeader> m_Header;
  engine::Ref<engine::RectTransform> m_ScreenContainer;     // the gauges at the edges, except those in the header
  engine::Ref<engine::RectTransform> m_OverlaysContainer;   // prompts and other parts that are shown above the gauges
  engine::Ref<engine::CanvasGroup> m_LeftGroup;             // rank list, map and pause button
  engine::Ref<engine::RectTransform> m_LeftLowerContainer;  // the map, at one of the next two positions
  engine::Ref<engine::RectTransform> m_LeftLowerPositionHigh;
  engine::Ref<engine::RectTransform> m_LeftLowerPositionLow;
  // Positions for players who have chosen the inverted minimap layout
  engine::Ref<engine::RectTransform> m_MinimapRightPosition;
  engine::Ref<engine::RectTransform> m_StatisticsLeftPosition;

  // ---- set by the template: gauges. "Major" gauges are in the middle of the header; "minor" gauges are smaller, at its right.
  engine::Ref<HUDSpeedo> m_Speedo;
  engine::Ref<HUDBoostBar> m_BoostBar;
  engine::Ref<UITacho> m_Tacho;
  engine::Ref<UITrackMap> m_TrackMap;
  engine::Ref<HUDTimer> m_TimerMajor;
  engine::Ref<HUDTimer> m_TimerMinor;
  engine::Ref<HUDTimer> m_PBTimer;  // the personal best, at the place of m_TimerMinor
  engine::Ref<HUDRacePosition> m_RacePosition;
  engine::Ref<HUDRankList> m_RankList;
  engine::Ref<HUDDistanceScore> m_DistanceScore;
  engine::Ref<HUDProgressCounter> m_ProgressMajor;
  engine::Ref<HUDProgressCounter> m_ProgressMinor;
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
  // Not shown by any race mode yet
  engine::Ref<HUDDistance> m_DistanceMajor;
  engine::Ref<HUDScoreTarget> m_ScoreTarget;

  // ---- set by the template: buttons, prompts and overlays
  engine::Ref<InstaRespawnButton> m_InstaRespawnButton;
  engine::Ref<KovraButton> m_PauseButton;
  engine::Ref<HUDPrompt> m_PromptWarning;
  engine::Ref<HUDPrompt> m_PromptObjective;
  engine::Ref<engine::SceneObject> m_ObjectiveCaption;  // hidden while the objective prompt shows another message
  ResumeCountdownOverlay m_ResumeCountdown;
  CinematicOverlays m_CinematicOverlays;
  ShakeSettings m_ShakeSettings;
  float m_MissionObjectivePromptDuration = 3;  // s

  // ---- state
  engine::Ref<HUDLessons> mLessons;  // the driving lessons, a component of the same object
  engine::Row<DRace> mCurrentRace;
  engine::Shared<ChallengeInfo> mCurrentChallenge;  // null outside challenges
  engine::Subscription mPauseGuard;  // prevents a pause while a lesson is about to open: see GameEngine::RegisterPauseGuard
  engine::Ref<HUDLensDirt> mLensDirt;
  engine::Ref<engine::RectTransform> mCurrentOverlay;  // visible copy of TapToDrop
  engine::Ref<engine::Tween> mFadeTween;
  engine::Ref<engine::Tween> mTakedownDelay;  // until a takedown is announced
  // The shake
  engine::Ref<engine::Tween> mShakeTween;
  float mCurrentShakeStrength = 0;  // units; 0 while no shake runs
  // The message on display
  engine::Ref<engine::Tween> mMessagePromptHideDelay;
  engine::Callback<> mOnMessageClosed;  // called when the message closes or is replaced
  int mMessageCount = 0;                // lets a delayed takedown banner notice that a newer message has appeared
};

}  // namespace UI
