#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/ForKeyboard.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupTutorialModule.h"
#include "ui/hud/GameHUDModule.h"
#include "ui/hud/HUDSteeringArrows.h"
#include "ui/hud/HUDSteeringIndicator.h"
#include "ui/hud/HUDTutorialTapSteer.h"
#include "ui/hud/UIThumbprint.h"
#include "ui/hud/gauges/HUDFuryMode.h"
#include "ui/hud/gauges/HUDRankList.h"
#include "ui/hud/gauges/HUDScoreTarget.h"

using namespace engine;

namespace UI {

using KovraEngine::ScriptedSequence, Popups::ConversationPopup, Popups::ConversationPopupSettings,
    Popups::ConversationPopupTutorialModule;
using enum HUD_EVENT_TYPE;

static auto& Lessons() { return Data_UI::TutorialPopup(); }
// True if the steering lesson has to teach tapping. Keys steer like taps.
static bool IsSteeredByTaps() {
  return Input::UsesKeyboard() || UserSettingsData::SteerControls() == UserSettingsData::Steering::Tap;
}
static Row<DConvoData> SteerLesson() {
  return IsSteeredByTaps() ? Lessons().Tutorial_Steer_Tap_Tobrel() : Lessons().Tutorial_Steer_Tobrel();
}
Ref<Tween> GameHUDModule::CallLater(float delay, Callback<> call) { return Tween::Delay(delay, std::move(call))->SetUnscaled(); }

// ---- thumbprint and arrows that accompany the lessons

void GameHUDModule::TutorialHUD::Declare(Declaration& d) {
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

void GameHUDModule::TutorialHUD::Initialize() {
  Thumbprint->Initialize();
  DragSteeringArrows->Initialize();
  TutorialAnimator->SetKeepStateOnDisable(true);
  TutorialAnimator->SetUnscaled(true);
}
void GameHUDModule::TutorialHUD::DeactivateAll() {
  Thumbprint->Hide();
  for (const Ref<Component>& component :
      std::initializer_list<Ref<Component>>{TutorialContainer, TutorialAnimator, TapSteeringControl, Thumbprint})
    component->object->SetActive(false);
}
void GameHUDModule::TutorialHUD::AnimateSteeringArrows() { DragSteeringArrows->AnimateSteeringArrows(); }
void GameHUDModule::TutorialHUD::StopSteeringArrows() {
  DragSteeringArrows->StopSteeringArrows();
  DragSteeringArrows->Container()->object->SetActive(false);
}

// ---- popups, created ahead of time so that opening one costs no frame during the race

static Ref<ConversationPopup> CacheLessonPopup(Row<DConvoData> line, UIPopupBase::ClosedCallback onClosed,
    Ref<RectTransform> target = nullptr, bool blocksTouches = false, const ConversationPopup::Params& params = {}) {
  constexpr float panelOffsetY = 38;  // units; keeps the wide panel from hiding the road ahead
  ConversationPopupSettings settings;
  settings.PanelOffset = {0, panelOffsetY};
  settings.BlockClickThrough = blocksTouches;
  settings.OnClosed = std::move(onClosed);
  settings.TutorialSettings = Popups::TutorialPopupSettings{.TutorialTarget = target};
  return ConversationPopup::CacheRaceConvoPopup(line, settings, params);
}

void GameHUDModule::CacheTutorialPopups() {
  if (!mCachedPopupsByEventType) mCachedPopupsByEventType.emplace();
  auto& popups = *mCachedPopupsByEventType;
  const Ref<engine::RectTransform> steeringTarget = m_TutorialHud.SteeringHiddenButton;
  if (!popups.contains(tutorial_steer))
    popups[tutorial_steer] = CacheLessonPopup(SteerLesson(), To<&GameHUDModule::OnTutorialSteerPopupClosed>(this), steeringTarget,
        /*blocksTouches=*/false, /*params=*/{"0"});
  if (!popups.contains(tutorial_boost))
    popups[tutorial_boost] =
        CacheLessonPopup(Lessons().Tutorial_Boost_Tobrel(), To<&GameHUDModule::OnTutorialBoostPopupClosed>(this), steeringTarget);
  if (!popups.contains(tutorial_jump)) {
    const Popup jumpPopup = CacheLessonPopup(Lessons().Tutorial_Jump_Tobrel(), To<&GameHUDModule::OnTutorialJumpPopupClosed>(this),
        /*target=*/nullptr, /*blocksTouches=*/true);
    popups[tutorial_jump] = jumpPopup;
    if (const auto panel = jumpPopup ? jumpPopup->GetModuleAs<ConversationPopupTutorialModule>() : nullptr)
      panel->SetButtonDelay(.75f);  // s
  }
  if (!popups.contains(tutorial_brake))
    popups[tutorial_brake] =
        CacheLessonPopup(Lessons().Tutorial_Brake_Wrenna(), To<&GameHUDModule::OnTutorialBrakePopupClosed>(this));
}

void GameHUDModule::CacheAsyncTutorialPopups() {
  if (!mCachedPopupsByEventType) mCachedPopupsByEventType.emplace();
  auto& popups = *mCachedPopupsByEventType;
  if (!popups.contains(tutorial_boostReminder) && mCurrentRace && !mCurrentRace->IsFirstTutorialRace())
    popups[tutorial_boostReminder] =
        CacheLessonPopup(Lessons().Hint_boost_swipe_up(), To<&GameHUDModule::OnBoostReminderEventEnd>(this));
  if (!popups.contains(tutorial_drivingTrouble))
    popups[tutorial_drivingTrouble] = CacheLessonPopup(
        Lessons().Hint_trouble(), To<&GameHUDModule::OnDrivingTroubleEventEnd>(this), /*target=*/nullptr, /*blocksTouches=*/true);
  if (!popups.contains(brake_reminder) && mCurrentRace && mCurrentRace->IsModeAnyTakedown())
    popups[brake_reminder] = CacheLessonPopup(Lessons().Hint_brake(), /*onClosed=*/nullptr);
}

// Updates the text of a popup that was created before the race: the player may have changed the controls since then, or switched to
// the keyboard.
void GameHUDModule::UpdateLessonText(Popup popup, Row<DConvoData> lesson) {
  const Row<DConvoData> text = ForKeyboard(Lessons(), lesson);
  if (const auto panel = popup->GetModuleAs<ConversationPopupTutorialModule>())
    panel->SetCopy(text->Body())->SetButtonCopy(text->InGameDisplaySplit());
}

GameHUDModule::Popup GameHUDModule::CachedPopup(HUD_EVENT_TYPE type) const {
  return IsTutorialPopupCached(type) ? mCachedPopupsByEventType->at(type) : nullptr;
}

void GameHUDModule::DestroyCachedPopups() {
  if (!mCachedPopupsByEventType) return;
  const auto cachedPopups = std::exchange(mCachedPopupsByEventType, std::nullopt);  // closing a popup may look them up
  const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault();
  for (auto& [type, popup] : *cachedPopups) {
    if (popups && popup && popup->object->IsActive()) popups->OnPopupClosed(popup);
    if (popup) popup->object->Destroy();
  }
}

void GameHUDModule::ShowCachedPopup(Popup popup) {
  UIPopupManager::Instance()->ActivatePopup(popup);
  TriggerResponse(false);
}

void GameHUDModule::ClearPopup() {
  if (const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault())
    if (const Popup conversation = popups->CurrentPopup().As<ConversationPopup>()) conversation->ClosePopup();
}
void GameHUDModule::DelayCloseTutorialPopup(float delay) {
  const Callback<> close(this, [this] {
    if (const Popup conversation = UIPopupManager::Instance()->CurrentPopup().As<ConversationPopup>())
      conversation->SetTutorialConditionMet();
    ClearPopup();
  });
  CallLater(delay, close)->SetTarget(this);
}

// ---- layout in both orientations

void GameHUDModule::TriggerResponse(bool) {
  if (const Popup popup = CachedPopup(typeOfPopup)) {
    // In portrait orientation, the rank list and the fury ring take the popup's usual place.
    const bool isLow = m_RankList->object->IsSwitchedOn() || m_FuryMode->object->IsSwitchedOn();
    // In survival races the helicopter that hunts the player flies there as the race begins, and has to stay visible.
    const bool isHunted = typeOfPopup == showMissionBrief && mCurrentRace->IsModeSurvival();
    auto portraitPosition = portTutPopupPosition;
    if (isLow) portraitPosition = portTutPopupPositionLow;
    else if (isHunted) portraitPosition = portTutPopupPositionHigh;
    if (popup->GetModuleAs<ConversationPopupTutorialModule>())  // other popups have their own size
      popup->currentPanel->ChangePanelSize(
          ResponsiveOrientationTrigger::currentOrientIsPortrait() ? portraitPosition : landTutPopupPosition);
    RepositionThumbprint(typeOfPopup == tutorial_brake ? m_TutorialHud.BreakThumbProxy : m_TutorialHud.SteeringThumbProxy);
  }
  InitializeMinimapPosition();
}

Ref<UIThumbprint> GameHUDModule::ActivateTutorialThumbprint(Ref<engine::RectTransform> proxy, const std::string& key) {
  m_SteeringIndicator->object->SetActive(false);
  const Ref<UIThumbprint> thumb = m_TutorialHud.Thumbprint;
  thumb->object->SetActive(true);
  thumb->SetKey(key);
  RepositionThumbprint(proxy);
  thumb->Show();
  thumb->StartPulse();
  return thumb;
}
Ref<UIThumbprint> GameHUDModule::RepositionThumbprint(Ref<engine::RectTransform> proxy) {
  m_TutorialHud.Thumbprint->rect.SetPosition(proxy->Position());
  return m_TutorialHud.Thumbprint;
}

// ---- the lessons

void GameHUDModule::OnTutorialEvent(const EngineHUDEvent& ev) {
  switch (ev.eventType) {
    case cacheTutorialPopups: CacheTutorialPopups(); break;
    case HUD_EVENT_TYPE::tutorial_steer: OnTutorialSteerEvent(); break;
    case HUD_EVENT_TYPE::tutorial_boost: OnTutorialBoostEvent(ev.eventMessage); break;
    case HUD_EVENT_TYPE::tutorial_takedown: OnTutorialTakedownEvent(); break;
    case HUD_EVENT_TYPE::tutorial_jump: OnTutorialJumpEvent(); break;
    case HUD_EVENT_TYPE::tutorial_brake: OnTutorialBrakeEvent(); break;
    case tutorial_boostReminder: OnBoostReminderEvent(); break;
    case tutorial_drivingTrouble: OnDrivingTroubleEvent(); break;
    case brake_reminder: OnBrakeReminder(); break;
    case tap_reminder: OnTapControlsReminder(); break;
    case playerInflictedDamage: OnDamageInflictedByPlayer(std::any_cast<const DamageInflictedEvent&>(ev.eventObject)); break;
    case furyModeStarted: OnRampageStarted(); break;
    default: break;
  }
}

void GameHUDModule::OnTutorialSteerEvent() {
  const Popup popup = CachedPopup(tutorial_steer);
  if (!popup) {
    LogInfo("Wasn't Steer, currently: " + std::string(EnumNames<HUD_EVENT_TYPE>::Of(typeOfPopup)));
    return;
  }
  UpdateLessonText(popup, SteerLesson());
  ShowCachedPopup(popup);
  m_TutorialHud.TutorialContainer->object->SetActive(true);
  if (IsSteeredByTaps()) {
    m_TutorialHud.TapSteeringControl->object->SetActive(true);
    m_TutorialHud.TapSteeringControl->Initialize();
    m_TutorialHud.TapSteeringControl->StartPulse();
  } else {
    ActivateTutorialThumbprint(m_TutorialHud.SteeringThumbProxy)->SetHideOnInput(true);
    m_TutorialHud.AnimateSteeringArrows();
  }
  m_PauseButton->object->SetActive(true);
}

// Shows the swipe animation after a short delay. The race stays in slow motion until the player swipes.
void GameHUDModule::PlaySwipe(const char* flag, const char* state) {
  const Callback<> play(this, [this, flag, state] {
    const Ref<Animator> animator = m_TutorialHud.TutorialAnimator;
    animator->object->SetActive(true);
    animator->SetBool(flag, true);
    animator->Play(state);
    animator->Update(/*delta=*/0);
    const Car player = GameEngine::PlayerCar();
    const auto& explosion = Data_Audio::sounds().TrackExplosion();
    // In slow motion, the sound of an explosion would go on at its normal speed.
    if (player && explosion->IsPlaying(player->object)) explosion->Pause(player->object);
  });
  Kill(mDelaySwipeArrowsAppearance);
  mDelaySwipeArrowsAppearance = CallLater(.35f, play)->SetTarget(this);
}

void GameHUDModule::OnTutorialBoostEvent(const std::string& message) {
  if (EqualIgnoringCase(message, "prompt")) {
    // The lesson waits for a swipe up; with other controls the player would be stuck.
    UserSettingsData::SetBoostControls(UserSettingsData::Boost::SwipeUp);
    if (const Popup popup = CachedPopup(tutorial_boost)) {
      UpdateLessonText(popup, Lessons().Tutorial_Boost_Tobrel());
      ShowCachedPopup(popup);
    }
    if (m_TutorialHud.DragSteeringArrows->Container()->object->IsSwitchedOn() || tutorialDragArrowsSequence) {
      m_TutorialHud.StopSteeringArrows();
      Kill(tutorialDragArrowsSequence);
    }
    if (m_TutorialHud.TapSteeringControl->object->IsSwitchedOn()) m_TutorialHud.TapSteeringControl->End();
    ActivateTutorialThumbprint(m_TutorialHud.BoostThumbProxy, "key/up")->SetHideOnInput(false);
    PlaySwipe("boost", "SwipeUp");
  } else if (EqualIgnoringCase(message, "complete")) {
    m_TutorialHud.Thumbprint->Hide();
    m_SteeringIndicator->StopPulse();
    m_SteeringIndicator->object->SetActive(SteeringIndicatorEnabled());
    Kill(mDelaySwipeArrowsAppearance);
    if (!m_TutorialHud.TutorialAnimator->GetBool("boost")) return;
    m_TutorialHud.TutorialAnimator->SetBool("boost", false);
    m_ScoreTarget->SetValue({1, 1});
  }
}

// No race prepares such a popup: the objective already says what to do, and the camera shows the target.
void GameHUDModule::OnTutorialTakedownEvent() {
  const Popup popup = CachedPopup(tutorial_takedown);
  if (!popup) return;
  ShowCachedPopup(popup);
  DelayCloseTutorialPopup(3);
}

void GameHUDModule::OnTutorialJumpEvent() {
  const Popup popup = CachedPopup(tutorial_jump);
  if (!popup) return;
  if (!Input::UsesKeyboard()) ActivateTutorialThumbprint(m_TutorialHud.BreakThumbProxy)->SetHideOnInput(false);  // no key to show
  ShowCachedPopup(popup);
  RaiseAttentionOnBoostBar();
}

void GameHUDModule::OnTutorialBrakeEvent() {
  const Popup popup = CachedPopup(tutorial_brake);
  if (!popup) return;
  UpdateLessonText(popup, Lessons().Tutorial_Brake_Wrenna());
  ShowCachedPopup(popup);
  ActivateTutorialThumbprint(m_TutorialHud.BreakThumbProxy, "key/down")->SetHideOnInput(false);
  PlaySwipe("brake", "SwipeDown");
}

bool GameHUDModule::IsLessonPending() const {
  const auto isPending = [](const Ref<Tween>& delay) { return delay && delay->IsPlaying(); };
  return isPending(mDelaySwipeArrowsAppearance) || isPending(mDelayLesson);
}

void GameHUDModule::ReleaseSteeringIndicator() {
  m_SteeringIndicator->SetLock(false);
  m_SteeringIndicator->ResetIndicator();
  m_SteeringIndicator->object->SetActive(SteeringIndicatorEnabled());
}

void GameHUDModule::OnTutorialSteerPopupClosed(Ref<UIPopupBase>) {
  FTUETracker::CompleteObjective("Steer", /*triggerOptionalObjective=*/false);
  if (IsDestroyed()) return;
  Kill(mDelaySwipeArrowsAppearance);
  m_TutorialHud.Thumbprint->Hide();
  m_TutorialHud.StopSteeringArrows();
  ReleaseSteeringIndicator();
}
void GameHUDModule::OnTutorialBoostPopupClosed(Ref<UIPopupBase>) {
  FTUETracker::CompleteObjective("Boost", !mCurrentRace || !mCurrentRace->IsFirstTutorialRace());
  Kill(mDelaySwipeArrowsAppearance);
}
void GameHUDModule::OnTutorialJumpPopupClosed(Ref<UIPopupBase>) {
  FTUETracker::CompleteObjective("Jump", /*triggerOptionalObjective=*/false);
  if (IsDestroyed()) return;
  EndRaisingAttentionOnBoostBar();
  m_TutorialHud.Thumbprint->Hide();
}
void GameHUDModule::OnTutorialBrakePopupClosed(Ref<UIPopupBase>) {
  FTUETracker::CompleteObjective("Brake", !mCurrentRace || !mCurrentRace->IsFirstTutorialRace());
  if (IsDestroyed()) return;
  Kill(mDelaySwipeArrowsAppearance);
  m_TutorialHud.Thumbprint->Hide();
  ReleaseSteeringIndicator();
  m_TutorialHud.TutorialAnimator->SetBool("brake", false);
}

// ---- controls changed during the race

void GameHUDModule::OnControlsChanged() {
  m_SteeringIndicator->object->SetActive(SteeringIndicatorEnabled() && !m_TutorialHud.Thumbprint->IsActive());
  if (!mCurrentRace || !mCurrentRace->IsFirstTutorialRace() || !m_TutorialHud.TapSteeringControl->object->IsSwitchedOn()) return;
  m_TutorialHud.TapSteeringControl->End();
  const Ref<Sequence> lesson = Sequence::Create();  // teaches dragging instead of tapping
  lesson->InsertCallback(.6f, To(this, [this] { m_TutorialHud.AnimateSteeringArrows(); }));
  lesson->InsertCallback(
      .75f, To(this, [this] { ActivateTutorialThumbprint(m_TutorialHud.SteeringThumbProxy)->SetHideOnInput(true); }));
  lesson->InsertCallback(2, To(this, [this] { m_TutorialHud.StopSteeringArrows(); }));
  tutorialDragArrowsSequence = lesson;
}

}  // namespace UI
