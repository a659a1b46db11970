#include "engine/core/Frame.h"
#include "engine/input/Input.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/missions/EngineHintManager.h"
#include "game/profile/Profile.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupTutorialModule.h"
#include "ui/hud/HUDLessons.h"
#include "ui/hud/HUDTutorialTapSteer.h"
#include "ui/hud/gauges/HUDFuryMode.h"
#include "ui/hud/gauges/HUDTakedownAnimation.h"
#include "ui/hud/markers/HUDFloatingInfoManager.h"
#include "ui/hud/markers/HUDFloatingInfoOpponents.h"

using namespace engine;

namespace UI {

using KovraEngine::ScriptedSequence, Popups::ConversationPopup, Popups::ConversationPopupSettings,
    Popups::ConversationPopupTutorialModule;
using enum HUD_EVENT_TYPE;

// Fades the graphic between the two opacities, back and forth.
static void Pulse(Ref<Graphic> graphic, float from, float to) {
  constexpr float fadeDuration = .5f;  // s
  Tween::KillAll(graphic);
  graphic->object->SetActive(true);
  graphic->SetAlpha(from);
  Tween::Fade(graphic, to, fadeDuration)->SetLoops(-1, LoopType::Yoyo)->SetUnscaled();
}

void HUDLessons::RaiseAttentionOnBoostBar() { Pulse(m_hintBoostBarHighlight, /*from=*/1, /*to=*/0); }

void HUDLessons::EndRaisingAttentionOnBoostBar() {
  if (IsDestroyed()) return;
  Tween::KillAll(m_hintBoostBarHighlight);
  Tween::Fade(m_hintBoostBarHighlight, 0, .25f)->SetUnscaled();
}

static Row<DConvoData> BoostHint() {
  using enum UserSettingsData::Boost;
  auto& hints = Data_UI::TutorialPopup();
  // Keyboard players boost with the same key, whatever the touch setting.
  if (Input::UsesKeyboard()) return hints.Hint_boost_swipe_up();
  switch (UserSettingsData::BoostControls()) {
    case ForceTouch: return hints.Hint_boost_force_touch();
    case MultiTouchTap: return hints.Hint_boost_multi_touch();
    case DoubleTap: return hints.Hint_boost_double_tap();
    default: return hints.Hint_boost_swipe_up();
  }
}

static void CloseOnButtonPress(Ref<ConversationPopup> hint) {
  if (const auto panel = hint->GetModuleAs<ConversationPopupTutorialModule>())
    panel->SetButtonCallback(To<&ConversationPopup::ClosePopup>(hint.Get()));
}

void HUDLessons::OnBoostReminderEvent() {
  const Popup popup = CachedPopup(tutorial_boostReminder);
  if (!popup) return;
  UpdateLessonText(popup, BoostHint());
  ShowCachedPopup(tutorial_boostReminder);
  CloseOnButtonPress(popup);
  RaiseAttentionOnBoostBar();
  StartRoutine(Hint_WaitForActionOrCloseHint(
      popup, [] { return !GameEngine::PlayerCar() || GameEngine::PlayerCar()->Handling()->IsBoosting(); }));
}

void HUDLessons::OnBrakeReminder() {
  const Popup popup = CachedPopup(brake_reminder);
  if (!popup || (drivingTroublePopup && drivingTroublePopup->object->IsActive())) return;
  UpdateLessonText(popup, Data_UI::TutorialPopup().Hint_brake());
  ShowCachedPopup(brake_reminder);
  CloseOnButtonPress(popup);
  constexpr double timeout = 4;  // s; the race continues at full speed, and an open popup would hide the next targets
  StartRoutine(Hint_WaitForActionOrCloseHint(
      popup, [] { return !GameEngine::PlayerCar() || GameEngine::PlayerCar()->Handling()->IsBraking(); }, timeout));
}

// Waits until the player has done what the hint asks for, then ends the slow motion and closes the hint. Hints stay visible for a
// second at least, so that they can be read.
Routine HUDLessons::Hint_WaitForActionOrCloseHint(Popup popup, bool (*isDone)(), double timeout) {
  const double openedAt = Clock::realTime;
  const double startTime = Clock::time;
  const auto isOpen = [&popup] { return popup && !popup->IsClosing(); };
  while (isOpen() && !isDone() && Clock::time - startTime < timeout) co_await NextFrame();

  const Popup currentPopup = UIPopupManager::Instance()->CurrentPopup().As<ConversationPopup>();
  const bool isReplaced = currentPopup && currentPopup != popup;
  if (isReplaced) co_return;  // the next line would end the slow motion of the new popup
  if (const Ref<EngineHintManager> hints = EngineHintManager::InstanceOrDefault()) hints->KillCurrentHintSequence();

  constexpr double minDuration = 1;  // s
  while (isOpen() && Clock::realTime - openedAt <= minDuration) co_await NextFrame();
  if (isOpen()) popup->ClosePopup();
}

void HUDLessons::CloseHints() {
  for (const HUD_EVENT_TYPE type : {brake_reminder, tutorial_boostReminder})
    if (const Popup hint = CachedPopup(type); hint && hint->object->IsActive()) hint->ClosePopup();
}

// Leads the player to the steering settings: lifts the pause button above the popup and highlights it.
void HUDLessons::OnDrivingTroubleEvent() {
  drivingTroublePopup = CachedPopup(tutorial_drivingTrouble);
  if (!drivingTroublePopup) return;
  CloseHints();
  ShowCachedPopup(tutorial_drivingTrouble);

  constexpr float arrowDistance = 35;  // units; how far from the button the arrow starts each time
  engine::RectTransform& arrow = m_hintPauseButtonArrow->rect;
  m_hintPauseButtonArrow->object->SetActive(true);
  m_hintPauseButtonArrow->SetAlpha(0);
  Tween::Fade(m_hintPauseButtonArrow, 1, .3f)->SetUnscaled();
  Tween::AnchorMoveX(&arrow, arrow.AnchoredPosition().x - arrowDistance, .75f)->From()->SetLoops(-1, LoopType::Yoyo)->SetUnscaled();
  Pulse(m_hintPauseHighlight, /*from=*/0, /*to=*/1);
  m_PauseButton->object->SetParent(UIScreenManager::Instance()->Canvas()->object);
  m_PauseButton->object->SetAsLastSibling();
}

void HUDLessons::OnDrivingTroubleEventEnd(Ref<UIPopupBase>) {
  if (IsDestroyed()) return;
  Tween::KillAll(m_hintPauseButtonArrow);
  Tween::CompleteAndKillAll(&m_hintPauseButtonArrow->rect);
  Tween::KillAll(m_hintPauseHighlight);
  Tween::Fade(m_hintPauseButtonArrow, 0, .25f)->SetUnscaled();
  Tween::Fade(m_hintPauseHighlight, 0, .25f)->SetUnscaled();
  m_PauseButton->object->SetParent(m_LeftGroup->object);
}

void HUDLessons::OnClosingPauseMenuAfterTroubleDriving() {
  if (!drivingTroublePopup || !drivingTroublePopup->object->IsActive()) return;
  ClearPopup();
  if (const Ref<ScriptedSequence> sequence = GameEngine::Instance()->CurrentScriptedSequence()) sequence->Expire();
}

void HUDLessons::OnTapControlsReminder() {
  m_TutorialHud.TutorialContainer->object->SetActive(true);
  m_TutorialHud.TapSteeringControl->object->SetActive(true);
  m_TutorialHud.TapSteeringControl->AnimateAsReminder();
}

// ---- the first takedown, the first rampage

// The delay lets the player see the event before the lesson covers it.
void HUDLessons::ShowLessonInSlowMotion(float delay, Row<DConvoData> line, Ref<ScriptedSequence> sequence) {
  const Callback<> show(this, [this, line, sequence] { ShowLesson(line, sequence); });
  mDelayLesson = Tween::Delay(delay, show)->SetUnscaled()->SetTarget(this);  // SetTarget: no lesson once the HUD is destroyed
}

void HUDLessons::ShowLesson(Row<DConvoData> line, Ref<ScriptedSequence> sequence) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || mCachedPopupsByEventType.empty()) return;  // the race has ended meanwhile
  if (sequence) race->SetScriptedSequence(sequence, {.forceReset = true});
  CloseHints();
  m_TakedownAnimation->Hide();  // otherwise the banner would freeze behind the popup

  ConversationPopupSettings settings;
  settings.OnClosed = To(this, [this](Ref<UIPopupBase>) {
    if (!IsDestroyed()) m_FuryMode->DisplayOnTop(false);
    if (const Ref<GameEngine> activeRace = GameEngine::InstanceOrDefault()) activeRace->RemoveCurrentScriptedSequence();
  });
  const Popup popup = ConversationPopup::ShowConversationPopup(line, settings);
  if (!popup) return;
  typeOfPopup = playerInflictedDamage;  // the type under which PlacePopup finds this lesson, also if it is about rampages
  mCachedPopupsByEventType[typeOfPopup] = popup;
  PlacePopup();
}

void HUDLessons::OnDamageInflictedByPlayer(const DamageInflictedEvent& ev) {
  constexpr int racesWonBeforeTanker = 2;  // the third race of the training is about ramming a tanker
  UserTutorialData& tutorials = Tutorials();
  const Ref<EngineHintManager> hints = EngineHintManager::InstanceOrDefault();
  const Ref<ScriptedSequence> slowMotion = hints ? hints->badDriverHintSequence : nullptr;  // sequence of the hint for bad drivers

  const bool isTankerRace = tutorials.GetTutorialProgress(Tutorial::Training) == racesWonBeforeTanker;
  const bool isFirstHit = ev.TargetCar && ev.TargetCar->HealthP() == 1;  // the damage isn't subtracted yet
  const bool isRampageNew =
      tutorials.IsTutorialInProgress(Tutorial::EndlessTakedown) && !tutorials.HasTutorialStarted(Tutorial::Rampage);
  if (isTankerRace && isFirstHit) {
    if (const auto target = m_FloatingInfoManager->GetTakedownFloatingTutorial()) target->HideTutorialTargetImage();
    ShowLessonInSlowMotion(/*delay=*/.35f, Data_UI::TutorialPopup().Tutorial_Takedown_Takner2(), slowMotion);
  } else if (isRampageNew) {
    m_FuryMode->DisplayOnTop(true);
    ShowLessonInSlowMotion(/*delay=*/.15f, Data_UI::TutorialPopup().Tutorial_EndlessTakedown_Rampage1(), slowMotion);
    tutorials.SetTutorialProgress(Tutorial::Rampage, 1);
  }
}

void HUDLessons::OnRampageStarted() {
  if (!Tutorials().IsTutorialInProgress(Tutorial::Rampage)) return;
  const Ref<EngineHintManager> hints = EngineHintManager::InstanceOrDefault();
  const Ref<ScriptedSequence> slowMotion = hints ? hints->boostReminderHintSequence : nullptr;  // sequence of the boost reminder
  ShowLessonInSlowMotion(/*delay=*/.1f, Data_UI::TutorialPopup().Tutorial_EndlessTakedown_Rampage2(), slowMotion);
  Tutorials().SetTutorialComplete(Tutorial::Rampage);
}

}  // namespace UI
