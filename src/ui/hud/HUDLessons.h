#pragma once
#include <cmath>
#include <map>
#include <string>
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/core/Pointers.h"
#include "engine/core/Routine.h"
#include "game/race/session/GameEvents.h"
#include "toolkit/widgets/KovraButton.h"

class DConvoData;
class DRace;
class UIPopupBase;
struct DamageInflictedEvent;
namespace KovraEngine {
class ScriptedSequence;
}

namespace UI {

namespace Popups {
class ConversationPopup;
}
class HUDFloatingInfoManager;
class HUDFuryMode;
class HUDRankList;
class HUDSteeringArrows;
class HUDSteeringIndicator;
class HUDTakedownAnimation;
class HUDTutorialTapSteer;
class UIThumbprint;

// Teaches the player during a race: lessons in the first races, later hints for players who have trouble. Each is a conversation
// popup, accompanied by a thumbprint, arrows or highlights at the controls. The HUD module on the same object forwards the race's
// events.
//   HUDLessons.cpp        driving lessons
//   HUDLessonsHints.cpp   hints, and the lessons of the first takedown
//   HUDLessonsPopups.cpp  cache and place of the popups, and the objective of training races
class HUDLessons : public engine::Component {
 public:
  // The thumbs and arrows that accompany the driving lessons.
  struct TutorialHUD {
    engine::Ref<engine::RectTransform> TutorialContainer;
    engine::Ref<engine::RectTransform> SteeringHiddenButton;  // invisible target of the lessons' popups
    engine::Ref<engine::Animator> TutorialAnimator;
    engine::Ref<HUDTutorialTapSteer> TapSteeringControl;
    engine::Ref<UIThumbprint> Thumbprint;
    engine::Ref<HUDSteeringArrows> DragSteeringArrows;
    // Positions of the thumbprint in the lessons for steering, boosting and braking
    engine::Ref<engine::RectTransform> SteeringThumbProxy;
    engine::Ref<engine::RectTransform> BoostThumbProxy;
    engine::Ref<engine::RectTransform> BreakThumbProxy;  // for the brake, despite its spelling

    void Initialize();
    void ActivateForFirstRace();
    void DeactivateAll();
    void AnimateSteeringArrows();
    void StopSteeringArrows();
    void Declare(engine::Declaration& d);
  };

  // ---- called by the HUD module
  void HideAll();
  void BeginRace(engine::Row<DRace> race);
  void RestartRace();  // called when a race restarts; its lessons are then shown again
  void DestroyCachedPopups();
  void OnHudEvent(const EngineHUDEvent& ev);
  void OnClosingPauseMenuAfterTroubleDriving();  // closes the hint that sends players with trouble to the settings
  void PlacePopup();                             // positions popup and thumbprint for the present orientation
  void CloseHints();          // called before a more important text appears, since only one popup can be read at a time
  void CompleteOpenLesson();  // continues the lesson as if the player had done what it asks for, and closes it
  // Returns true while a lesson is about to open. The race can't be paused then: the lesson would cover the pause menu, and wait
  // for a race that stands still.
  bool IsLessonPending() const;

  // Opens the popup in which a character tells the objective of a training race. It closes after delay + duration, in s of real
  // time.
  void ShowPopupPrompt(float delay, float duration, const std::string& message, engine::Callback<> onComplete);
  bool IsPopupPromptOpen() const { return bool(mPopupMissionBrief); }

  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  using Popup = engine::Ref<Popups::ConversationPopup>;

  // ---- popups, each for one type of event. They are created ahead of time, so that opening one costs no frame during the race.
  void CacheTutorialPopups();       // creates the popups of the driving lessons, when the race announces the lessons
  void CacheAsyncTutorialPopups();  // creates the popups of the hints, at the beginning of each race
  bool IsTutorialPopupCached(HUD_EVENT_TYPE type) const { return mCachedPopupsByEventType.contains(type); }
  Popup CachedPopup(HUD_EVENT_TYPE type) const;  // null if not cached
  void ShowCachedPopup(HUD_EVENT_TYPE type);
  void ClearPopup();  // closes the open conversation
  static void UpdateLessonText(Popup popup, engine::Row<DConvoData> lesson);
  engine::Ref<engine::RectTransform> PopupPosition() const;  // one of those that the template sets

  // ---- driving lessons
  static engine::Row<DConvoData> SteerLesson();  // the steering lesson for the controls that the player has chosen
  void OnTutorialSteerEvent();
  void OnTutorialBoostEvent(const std::string& message);  // TutorialSystem sends "prompt" and "complete"
  void BeginBoostLesson();
  void EndBoostLesson();
  void OnTutorialJumpEvent();
  void OnTutorialBrakeEvent();
  void OnTutorialSteerPopupClosed(engine::Ref<UIPopupBase>);
  void OnTutorialBoostPopupClosed(engine::Ref<UIPopupBase>);
  void OnTutorialJumpPopupClosed(engine::Ref<UIPopupBase>);
  void OnTutorialBrakePopupClosed(engine::Ref<UIPopupBase>);
  void OnControlsChanged();
  bool IsFirstTutorialRace() const;
  void PlaySwipe(const char* flag, const char* state);  // flag and state of the TutorialAnimator, such as "boost" and "SwipeUp"
  void ReplaceThumbprintByIndicator();                  // at the end of a lesson
  // key: sprite of the equivalent key, for keyboard players.
  engine::Ref<UIThumbprint> ActivateTutorialThumbprint(engine::Ref<engine::RectTransform> place, const std::string& key = "");
  void RepositionThumbprint(engine::Ref<engine::RectTransform> place);

  // ---- hints
  void RaiseAttentionOnBoostBar();
  void EndRaisingAttentionOnBoostBar();
  void OnBoostReminderEvent();
  void OnBoostReminderEventEnd(engine::Ref<UIPopupBase>) { EndRaisingAttentionOnBoostBar(); }
  void OnDrivingTroubleEvent();
  void OnDrivingTroubleEventEnd(engine::Ref<UIPopupBase>);
  void OnBrakeReminder();
  void OnTapControlsReminder();
  // Closes the hint once isDone returns true, that is when the player does what the hint asks for. timeout: s of race time
  engine::Routine Hint_WaitForActionOrCloseHint(Popup popup, bool (*isDone)(), double timeout = INFINITY);

  // ---- the first takedown, the first rampage
  void OnDamageInflictedByPlayer(const DamageInflictedEvent& ev);
  void OnRampageStarted();
  // Shows the line after the delay, in s of real time, while the sequence slows the race down.
  void ShowLessonInSlowMotion(float delay, engine::Row<DConvoData> line, engine::Ref<KovraEngine::ScriptedSequence> sequence);
  void ShowLesson(engine::Row<DConvoData> line, engine::Ref<KovraEngine::ScriptedSequence> sequence);

  // ---- without effect yet, since no race prepares a popup for takedowns
  void OnTutorialTakedownEvent();
  void DelayCloseTutorialPopup(float delay);  // s of real time

  // ---- set by the template
  TutorialHUD m_TutorialHud;
  engine::Ref<engine::Image> m_hintBoostBarHighlight;
  engine::Ref<engine::Image> m_hintPauseHighlight;
  engine::Ref<engine::CanvasGroup> m_hintPauseButtonArrow;
  // Positions of the popups
  engine::Ref<engine::RectTransform> landTutPopupPosition;
  engine::Ref<engine::RectTransform> portTutPopupPosition;
  engine::Ref<engine::RectTransform> portTutPopupPositionHigh;
  engine::Ref<engine::RectTransform> portTutPopupPositionLow;
  // Widgets that lessons explain or avoid
  engine::Ref<HUDSteeringIndicator> m_SteeringIndicator;
  engine::Ref<HUDRankList> m_RankList;
  engine::Ref<HUDFuryMode> m_FuryMode;
  engine::Ref<HUDTakedownAnimation> m_TakedownAnimation;
  engine::Ref<HUDFloatingInfoManager> m_FloatingInfoManager;
  engine::Ref<KovraButton> m_PauseButton;
  engine::Ref<engine::CanvasGroup> m_LeftGroup;  // contains the pause button

  // ---- state
  engine::Row<DRace> mCurrentRace;
  std::map<HUD_EVENT_TYPE, Popup> mCachedPopupsByEventType;  // empty outside a race
  HUD_EVENT_TYPE typeOfPopup = HUD_EVENT_TYPE::NA;           // type of the popup that was opened last
  Popup drivingTroublePopup;
  // The popup with the objective of a training race
  Popup mPopupMissionBrief;                    // null unless open
  engine::Shared<DConvoData> mObjective;       // its text
  engine::Ref<engine::Tween> missionBriefSeq;  // closes it after a while
  engine::Ref<engine::Tween> mDelaySwipeArrowsAppearance;
  engine::Ref<engine::Tween> mDelayLesson;
  engine::Ref<engine::Tween> tutorialDragArrowsSequence;
};

}  // namespace UI
