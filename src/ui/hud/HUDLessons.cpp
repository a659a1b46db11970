/*
 * Runs the driving lessons of a race. An event from the HUD module opens a popup that was cached
 * earlier and sets up the thumbprint, arrows or swipe animation beside it; the handler for the
 * popup's closing reports the objective and removes these aids. The boost lesson differs: it ends
 * in two steps, since its thumbprint waits for the "complete" message. The popups must be cached
 * before their events arrive, or the steering, jump and brake lessons are skipped. Delayed steps
 * are kept in tween fields, and a lesson that ends kills them first, so that they can't bring its
 * aids back.
 */
#include "ui/hud/HUDLessons.h"
#include "engine/animation/Sequence.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "game/vehicle/physics/DriftCar.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/hud/GameHUDModule.h"
#include "ui/hud/HUDSteeringArrows.h"
#include "ui/hud/HUDSteeringIndicator.h"
#include "ui/hud/HUDTutorialTapSteer.h"
#include "ui/hud/UIThumbprint.h"
#include "ui/hud/gauges/HUDFuryMode.h"
#include "ui/hud/gauges/HUDRankList.h"
#include "ui/hud/gauges/HUDTakedownAnimation.h"
#include "ui/hud/markers/HUDFloatingInfoManager.h"

using namespace engine;

namespace UI {

REGISTER(HUDLessons);

using enum HUD_EVENT_TYPE;

// Returns true if the steering lesson has to teach tapping, also for keyboard players, since keys steer like taps.
static bool IsSteeredByTaps() {
  return Input::UsesKeyboard() || UserSettingsData::SteerControls() == UserSettingsData::Steering::Tap;
}

Row<DConvoData> HUDLessons::SteerLesson() {
  auto& lessons = Data_UI::TutorialPopup();
  return IsSteeredByTaps() ? lessons.Tutorial_Steer_Tap_Tobrel() : lessons.Tutorial_Steer_Tobrel();
}

// ---- thumbprint and arrows that accompany the lessons

void HUDLessons::TutorialHUD::Declare(Declaration& d) {
  FIELD(TutorialContainer);
  FIELD(SteeringHiddenButton);
  FIELD(TutorialAnimator);
  FIELD(TapSteeringControl);
  FIELD(Thumbprint);
  FIELD(SteeringThumbProxy);
  FIELD(BoostThumbProxy);
  FIELD(BreakThumbProxy);
  FIELD(DragSteeringArrows);
}

void HUDLessons::TutorialHUD::Initialize() {
  Thumbprint->Initialize();
  DragSteeringArrows->Initialize();
  // The animator's flags and state outlast the switching off of its object, which DeactivateAll
  // does. Unscaled time lets the swipes run at normal speed while the race is slowed down.
  TutorialAnimator->SetKeepStateOnDisable(true);
  TutorialAnimator->SetUnscaled(true);
}

void HUDLessons::TutorialHUD::ActivateForFirstRace() {
  TutorialContainer->object->SetActive(true);
  TutorialAnimator->object->SetActive(true);
}

void HUDLessons::TutorialHUD::DeactivateAll() {
  Thumbprint->Hide();
  for (SceneObject* part : {TutorialContainer->object, TutorialAnimator->object, TapSteeringControl->object, Thumbprint->object})
    part->SetActive(false);
}

void HUDLessons::TutorialHUD::AnimateSteeringArrows() { DragSteeringArrows->AnimateSteeringArrows(); }

void HUDLessons::TutorialHUD::StopSteeringArrows() {
  DragSteeringArrows->StopSteeringArrows();
  DragSteeringArrows->Container()->object->SetActive(false);
}

// ---- called by the HUD module

void HUDLessons::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_TutorialHud);
  FIELD(m_hintBoostBarHighlight);
  FIELD(m_hintPauseHighlight);
  FIELD(m_hintPauseButtonArrow);
  FIELD(landTutPopupPosition);
  FIELD(portTutPopupPosition);
  FIELD(portTutPopupPositionHigh);
  FIELD(portTutPopupPositionLow);
  FIELD(m_SteeringIndicator);
  FIELD(m_RankList);
  FIELD(m_FuryMode);
  FIELD(m_TakedownAnimation);
  FIELD(m_FloatingInfoManager);
  FIELD(m_PauseButton);
  FIELD(m_LeftGroup);
}

void HUDLessons::AtCreation() {
  m_TutorialHud.Initialize();
  UserSettingsData::OnControlsChanged.Add<&HUDLessons::OnControlsChanged>(this);
}

void HUDLessons::AtDestruction() {
  // The event is static and outlives this component, so a handler left in it would be called on a
  // destroyed object.
  UserSettingsData::OnControlsChanged.Remove<&HUDLessons::OnControlsChanged>(this);
  DestroyCachedPopups();
  Kill(missionBriefSeq);
}

void HUDLessons::HideAll() {
  for (SceneObject* highlight : {m_hintBoostBarHighlight->object, m_hintPauseHighlight->object, m_hintPauseButtonArrow->object})
    highlight->SetActive(false);
  m_TutorialHud.DeactivateAll();
}

void HUDLessons::BeginRace(Row<DRace> race) {
  // Must come first, since IsFirstTutorialRace reads it. The popups of the driving lessons aren't
  // created here; they wait for the cacheTutorialPopups event.
  mCurrentRace = race;
  if (IsFirstTutorialRace()) m_TutorialHud.ActivateForFirstRace();
  CacheAsyncTutorialPopups();
}

// Recreates just the hints' popups. Those of the driving lessons follow when the race sends
// cacheTutorialPopups again. mCurrentRace stays as it is.
void HUDLessons::RestartRace() {
  DestroyCachedPopups();
  CacheAsyncTutorialPopups();
}

bool HUDLessons::IsFirstTutorialRace() const { return mCurrentRace && mCurrentRace->IsFirstTutorialRace(); }

// ---- the lessons

void HUDLessons::OnHudEvent(const EngineHUDEvent& ev) {
  switch (ev.eventType) {
    case cacheTutorialPopups: CacheTutorialPopups(); break;
    case tutorial_steer: OnTutorialSteerEvent(); break;
    case tutorial_boost: OnTutorialBoostEvent(ev.eventMessage); break;
    case tutorial_takedown: OnTutorialTakedownEvent(); break;
    case tutorial_jump: OnTutorialJumpEvent(); break;
    case tutorial_brake: OnTutorialBrakeEvent(); break;
    case tutorial_boostReminder: OnBoostReminderEvent(); break;
    case tutorial_drivingTrouble: OnDrivingTroubleEvent(); break;
    case brake_reminder: OnBrakeReminder(); break;
    case tap_reminder: OnTapControlsReminder(); break;
    // The cast throws std::bad_any_cast if the event carries another type, so whoever sends this
    // event must attach a DamageInflictedEvent.
    case playerInflictedDamage: OnDamageInflictedByPlayer(std::any_cast<const DamageInflictedEvent&>(ev.eventObject)); break;
    case furyModeStarted: OnRampageStarted(); break;
    default: break;
  }
}

void HUDLessons::OnTutorialSteerEvent() {
  const Popup popup = CachedPopup(tutorial_steer);
  if (!popup) {  // the race didn't announce its lessons
    LogInfo("Wasn't Steer, currently: " + std::string(EnumNames<HUD_EVENT_TYPE>::Of(typeOfPopup)));
    return;
  }
  // The text is chosen on opening, not on caching, because the player may have changed the
  // controls in between.
  UpdateLessonText(popup, SteerLesson());
  ShowCachedPopup(tutorial_steer);
  m_TutorialHud.TutorialContainer->object->SetActive(true);
  if (IsSteeredByTaps()) {
    // Switching this object on also marks the tapping variant as running: BeginBoostLesson and
    // OnControlsChanged test it to decide whether End is due.
    m_TutorialHud.TapSteeringControl->object->SetActive(true);
    m_TutorialHud.TapSteeringControl->Initialize();
    m_TutorialHud.TapSteeringControl->StartPulse();
  } else {
    ActivateTutorialThumbprint(m_TutorialHud.SteeringThumbProxy)->SetHideOnInput(true);
    m_TutorialHud.AnimateSteeringArrows();
  }
}

// Shows the swipe animation after a short delay. The race stays in slow motion until the player swipes.
void HUDLessons::PlaySwipe(const char* flag, const char* state) {
  // The callback keeps the two pointers, not copies of the text, so the strings must outlive the
  // delay. Literals do.
  const Callback<> play(this, [this, flag, state] {
    const Ref<Animator> animator = m_TutorialHud.TutorialAnimator;
    animator->object->SetActive(true);
    animator->SetBool(flag, true);
    animator->Play(state);
    // An update by zero seconds applies the new state at once; otherwise the object could show its
    // previous pose until the animator's next update.
    animator->Update(/*delta=*/0);
  });
  constexpr float delay = .35f;  // s
  // A lesson that follows quickly replaces the pending swipe, so two of them can't start one after
  // the other.
  Kill(mDelaySwipeArrowsAppearance);
  mDelaySwipeArrowsAppearance = Tween::Delay(delay, play)->SetUnscaled()->SetTarget(this);
}

// message: TutorialSystem sends "prompt" when the player should boost, and "complete" once it happens.
void HUDLessons::OnTutorialBoostEvent(const std::string& message) {
  // Case doesn't matter, and other messages are ignored.
  if (EqualIgnoringCase(message, "prompt")) BeginBoostLesson();
  else if (EqualIgnoringCase(message, "complete")) EndBoostLesson();
}

void HUDLessons::BeginBoostLesson() {
  // The lesson waits for a swipe up; with other controls the player would be stuck.
  UserSettingsData::SetBoostControls(UserSettingsData::Boost::SwipeUp);
  // Unlike the other lessons, this one goes on without a popup: the steering lesson still ends,
  // and the thumbprint and swipe still appear.
  if (const Popup popup = CachedPopup(tutorial_boost)) {
    UpdateLessonText(popup, Data_UI::TutorialPopup().Tutorial_Boost_Tobrel());
    ShowCachedPopup(tutorial_boost);
  }
  // Ends the steering lesson
  Kill(tutorialDragArrowsSequence);
  // The sequence has to be killed before this. If the controls changed .3 s ago, its callback at
  // .6 s would start the arrows again in the middle of the boost lesson.
  m_TutorialHud.StopSteeringArrows();
  if (m_TutorialHud.TapSteeringControl->object->IsSwitchedOn()) m_TutorialHud.TapSteeringControl->End();
  // The thumbprint ignores input here, since a touch alone isn't the boost that the lesson waits
  // for. EndBoostLesson hides it.
  ActivateTutorialThumbprint(m_TutorialHud.BoostThumbProxy, "key/up")->SetHideOnInput(false);
  PlaySwipe("boost", "SwipeUp");
}

void HUDLessons::EndBoostLesson() {
  m_TutorialHud.Thumbprint->Hide();
  m_SteeringIndicator->object->SetActive(GameHUDModule::SteeringIndicatorEnabled());
  // The delay is killed before the flag is cleared. A player who boosts .2 s after the prompt
  // would otherwise see the swipe appear at .35 s, with the flag set again and nothing left to
  // clear it.
  Kill(mDelaySwipeArrowsAppearance);
  m_TutorialHud.TutorialAnimator->SetBool("boost", false);
}

void HUDLessons::OnTutorialJumpEvent() {
  if (!CachedPopup(tutorial_jump)) return;
  // There is no key to show, so keyboard players see only the text.
  if (!Input::UsesKeyboard()) ActivateTutorialThumbprint(m_TutorialHud.SteeringThumbProxy)->SetHideOnInput(false);
  ShowCachedPopup(tutorial_jump);
  // The highlight pulses without end until OnTutorialJumpPopupClosed stops it.
  RaiseAttentionOnBoostBar();
}

void HUDLessons::OnTutorialBrakeEvent() {
  const Popup popup = CachedPopup(tutorial_brake);
  if (!popup) return;
  UpdateLessonText(popup, Data_UI::TutorialPopup().Tutorial_Brake_Wrenna());
  ShowCachedPopup(tutorial_brake);
  ActivateTutorialThumbprint(m_TutorialHud.BreakThumbProxy, "key/down")->SetHideOnInput(false);
  PlaySwipe("brake", "SwipeDown");
}

bool HUDLessons::IsLessonPending() const {
  // The field is null before the first delay and may still hold one that has ended, so both
  // conditions are needed.
  const auto isPending = [](const Ref<Tween>& delay) { return delay && delay->IsPlaying(); };
  return isPending(mDelaySwipeArrowsAppearance) || isPending(mDelayLesson);
}

void HUDLessons::ReplaceThumbprintByIndicator() {
  m_TutorialHud.Thumbprint->Hide();
  // The indicator is unlocked and reset before it is shown, so that it doesn't appear with a state
  // from before the lesson.
  m_SteeringIndicator->SetLock(false);
  m_SteeringIndicator->ResetIndicator();
  m_SteeringIndicator->object->SetActive(GameHUDModule::SteeringIndicatorEnabled());
}

void HUDLessons::OnTutorialSteerPopupClosed(Ref<UIPopupBase>) {
  FTUETracker::CompleteObjective("Steer");
  // The popup can close after the HUD is gone. The objective still counts then, which is why it is
  // reported above, but the widgets must not be touched any more.
  if (IsDestroyed()) return;
  Kill(mDelaySwipeArrowsAppearance);
  m_TutorialHud.StopSteeringArrows();
  ReplaceThumbprintByIndicator();
}

// The thumbprint stays until the player has boosted: see EndBoostLesson.
void HUDLessons::OnTutorialBoostPopupClosed(Ref<UIPopupBase>) {
  FTUETracker::CompleteObjective("Boost", {.triggerOptionalObjective = !IsFirstTutorialRace()});
  if (IsDestroyed()) return;
  // If the popup closes within the .35 s before the swipe appears, the swipe is dropped.
  Kill(mDelaySwipeArrowsAppearance);
}

void HUDLessons::OnTutorialJumpPopupClosed(Ref<UIPopupBase>) {
  FTUETracker::CompleteObjective("Jump");
  if (IsDestroyed()) return;
  EndRaisingAttentionOnBoostBar();
  m_TutorialHud.Thumbprint->Hide();
}

void HUDLessons::OnTutorialBrakePopupClosed(Ref<UIPopupBase>) {
  FTUETracker::CompleteObjective("Brake", {.triggerOptionalObjective = !IsFirstTutorialRace()});
  if (IsDestroyed()) return;
  Kill(mDelaySwipeArrowsAppearance);
  // Braking has no "complete" message, so closing the popup ends the whole lesson, including the
  // swipe that PlaySwipe started.
  m_TutorialHud.TutorialAnimator->SetBool("brake", false);
  ReplaceThumbprintByIndicator();
}

// ---- controls changed during the race

// A player who changes from tapping to dragging during the steering lesson is taught to drag.
void HUDLessons::OnControlsChanged() {
  // Thumbprint and indicator take the same role, so the indicator stays hidden while a lesson
  // shows the thumbprint, even if the settings allow it.
  m_SteeringIndicator->object->SetActive(GameHUDModule::SteeringIndicatorEnabled() && !m_TutorialHud.Thumbprint->IsActive());
  if (!IsFirstTutorialRace() || !m_TutorialHud.TapSteeringControl->object->IsSwitchedOn()) return;
  m_TutorialHud.TapSteeringControl->End();
  // Times in the lesson's animation, in s
  constexpr float arrowsAppear = .6f;  // when the thumbs for tapping have faded out
  constexpr float thumbAppears = .75f;
  constexpr float arrowsDisappear = 2;
  // The times count from the start of the sequence, not from the previous step: the arrows run
  // from .6 s to 2 s, thus for 1.4 s, and the thumbprint joins them at .75 s. It remains after the
  // arrows have gone, until the player steers.
  const Ref<Sequence> lesson = Sequence::Create();
  lesson->InsertCallback(arrowsAppear, To(this, [this] { m_TutorialHud.AnimateSteeringArrows(); }));
  lesson->InsertCallback(
      thumbAppears, To(this, [this] { ActivateTutorialThumbprint(m_TutorialHud.SteeringThumbProxy)->SetHideOnInput(true); }));
  lesson->InsertCallback(arrowsDisappear, To(this, [this] { m_TutorialHud.StopSteeringArrows(); }));
  // Kept so that BeginBoostLesson can cancel the steps that are still due.
  tutorialDragArrowsSequence = lesson;
}

// ---- without effect yet

void HUDLessons::OnTutorialTakedownEvent() {
  if (!CachedPopup(tutorial_takedown)) return;
  ShowCachedPopup(tutorial_takedown);
  DelayCloseTutorialPopup(3);
}

void HUDLessons::DelayCloseTutorialPopup(float delay) {
  // This delay isn't stored, so IsLessonPending doesn't count it: the lesson is already open while
  // it runs. SetTarget ties it to this component.
  Tween::Delay(delay, To<&HUDLessons::CompleteOpenLesson>(this))->SetUnscaled()->SetTarget(this);
}

}  // namespace UI
