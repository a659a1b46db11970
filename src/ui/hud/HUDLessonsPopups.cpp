#include "engine/core/Log.h"
#include "game/data/races/DRace.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/ForKeyboard.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupTutorialModule.h"
#include "ui/hud/HUDLessons.h"
#include "ui/hud/HUDSteeringIndicator.h"
#include "ui/hud/UIThumbprint.h"
#include "ui/hud/gauges/HUDFuryMode.h"
#include "ui/hud/gauges/HUDRankList.h"

using namespace engine;

namespace UI {

using Popups::ConversationPopup, Popups::ConversationPopupSettings, Popups::ConversationPopupTutorialModule;
using enum HUD_EVENT_TYPE;

// ---- the cache

struct LessonOptions {
  Ref<RectTransform> target;   // the popup points at it
  bool blocksTouches = false;  // true: only the popup reacts to touches
  UIPopupBase::ClosedCallback onClosed;
};

static Ref<ConversationPopup> CacheLessonPopup(Row<DConvoData> line, const LessonOptions& options = {}) {
  constexpr float panelOffsetY = 38;  // units; keeps the wide panel from hiding the road ahead
  ConversationPopupSettings settings;
  settings.PanelOffset = {0, panelOffsetY};
  settings.BlockClickThrough = options.blocksTouches;
  settings.OnClosed = options.onClosed;
  settings.TutorialSettings = Popups::TutorialPopupSettings{.TutorialTarget = options.target};
  return ConversationPopup::CacheRaceConvoPopup(line, settings);
}

void HUDLessons::CacheTutorialPopups() {
  auto& popups = mCachedPopupsByEventType;
  auto& lessons = Data_UI::TutorialPopup();
  const Ref<engine::RectTransform> steeringTarget = m_TutorialHud.SteeringHiddenButton;

  if (!popups.contains(tutorial_steer))
    popups[tutorial_steer] =
        CacheLessonPopup(SteerLesson(), {.target = steeringTarget, .onClosed = To<&HUDLessons::OnTutorialSteerPopupClosed>(this)});
  if (!popups.contains(tutorial_boost))
    popups[tutorial_boost] = CacheLessonPopup(
        lessons.Tutorial_Boost_Tobrel(), {.target = steeringTarget, .onClosed = To<&HUDLessons::OnTutorialBoostPopupClosed>(this)});
  if (!popups.contains(tutorial_jump)) {
    const Popup jumpPopup = CacheLessonPopup(
        lessons.Tutorial_Jump_Tobrel(), {.blocksTouches = true, .onClosed = To<&HUDLessons::OnTutorialJumpPopupClosed>(this)});
    popups[tutorial_jump] = jumpPopup;
    constexpr float buttonDelay = .75f;  // s
    if (const auto panel = jumpPopup ? jumpPopup->GetModuleAs<ConversationPopupTutorialModule>() : nullptr)
      panel->SetButtonDelay(buttonDelay);
  }
  if (!popups.contains(tutorial_brake))
    popups[tutorial_brake] =
        CacheLessonPopup(lessons.Tutorial_Brake_Wrenna(), {.onClosed = To<&HUDLessons::OnTutorialBrakePopupClosed>(this)});
}

void HUDLessons::CacheAsyncTutorialPopups() {
  auto& popups = mCachedPopupsByEventType;
  auto& hints = Data_UI::TutorialPopup();

  if (!popups.contains(tutorial_boostReminder) && mCurrentRace && !IsFirstTutorialRace())
    popups[tutorial_boostReminder] =
        CacheLessonPopup(hints.Hint_boost_swipe_up(), {.onClosed = To<&HUDLessons::OnBoostReminderEventEnd>(this)});
  if (!popups.contains(tutorial_drivingTrouble))
    popups[tutorial_drivingTrouble] = CacheLessonPopup(
        hints.Hint_trouble(), {.blocksTouches = true, .onClosed = To<&HUDLessons::OnDrivingTroubleEventEnd>(this)});
  if (!popups.contains(brake_reminder) && mCurrentRace && mCurrentRace->IsModeAnyTakedown())
    popups[brake_reminder] = CacheLessonPopup(hints.Hint_brake());
}

// Updates the text of a popup that was created before the race: the player may have changed the controls since then, or switched to
// the keyboard.
void HUDLessons::UpdateLessonText(Popup popup, Row<DConvoData> lesson) {
  const Row<DConvoData> text = ForKeyboard(Data_UI::TutorialPopup(), lesson);
  if (const auto panel = popup->GetModuleAs<ConversationPopupTutorialModule>())
    panel->SetCopy(text->Body())->SetButtonCopy(text->InGameDisplaySplit());
}

HUDLessons::Popup HUDLessons::CachedPopup(HUD_EVENT_TYPE type) const {
  return IsTutorialPopupCached(type) ? mCachedPopupsByEventType.at(type) : nullptr;
}

void HUDLessons::DestroyCachedPopups() {
  const auto cachedPopups = std::exchange(mCachedPopupsByEventType, {});  // closing a popup may look them up
  const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault();
  for (auto& [type, popup] : cachedPopups) {
    if (popups && popup && popup->object->IsActive()) popups->OnPopupClosed(popup);  // without the animation of closing
    if (popup) popup->object->Destroy();                                             // unless that has destroyed it
  }
}

void HUDLessons::ShowCachedPopup(Popup popup) {
  UIPopupManager::Instance()->ActivatePopup(popup);
  PlacePopup();
}

void HUDLessons::ClearPopup() {
  if (const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault())
    if (const Popup conversation = popups->CurrentPopup().As<ConversationPopup>()) conversation->ClosePopup();
}

void HUDLessons::CompleteOpenLesson() {
  const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault();
  const Popup conversation = popups ? popups->CurrentPopup().As<ConversationPopup>() : nullptr;
  if (!conversation) return;
  conversation->SetTutorialConditionMet();
  ClearPopup();  // looks the popup up again, since it may have closed itself
}

// ---- the objective of a training race

void HUDLessons::ShowPopupPrompt(float delay, float duration, const std::string& message, Callback<> onComplete) {
  if (mCachedPopupsByEventType.empty()) return LogError("mCachedPopupsByEventType is null");
  mObjective = std::make_shared<DConvoData>(message);
  mObjective->storyCharacter = DRace::GetRaceObjectiveCharacter(mCurrentRace);
  mPopupMissionBrief = ConversationPopup::CacheRaceConvoPopup(Row<DConvoData>(mObjective.get()), {});  // a row outside a sheet
  if (!mPopupMissionBrief) return onComplete();  // another conversation is open
  mCachedPopupsByEventType[showMissionBrief] = mPopupMissionBrief;
  ShowCachedPopup(mPopupMissionBrief);
  m_FuryMode->object->SetActive(false);

  const Ref<Sequence> sequence = Sequence::Create();
  sequence->InsertCallback(delay, To(this, [this] {
    if (!mPopupMissionBrief) return;
    UIPopupManager::Instance()->SetPopupAsCurrent(mPopupMissionBrief);
    PlacePopup();
  }));
  sequence->InsertCallback(delay + duration, To(this, [this, onComplete] {
    if (const Popup popup = std::exchange(mPopupMissionBrief, nullptr)) popup->ClosePopup();
    onComplete();
  }));
  missionBriefSeq = sequence->SetUnscaled();
}

// ---- layout in both orientations

Ref<engine::RectTransform> HUDLessons::PopupPosition() const {
  if (!ResponsiveOrientationTrigger::currentOrientIsPortrait()) return landTutPopupPosition;
  // The rank list and the fury ring take the usual place.
  if (m_RankList->object->IsSwitchedOn() || m_FuryMode->object->IsSwitchedOn()) return portTutPopupPositionLow;
  // In survival races the helicopter that hunts the player flies there as the race begins, and has to stay visible.
  if (typeOfPopup == showMissionBrief && mCurrentRace->IsModeSurvival()) return portTutPopupPositionHigh;
  return portTutPopupPosition;
}

void HUDLessons::PlacePopup() {
  const Popup popup = CachedPopup(typeOfPopup);
  if (!popup) return;
  const bool isLesson =
      bool(popup->GetModuleAs<ConversationPopupTutorialModule>());  // other conversations have a size of their own
  if (isLesson) popup->currentPanel->ChangePanelSize(PopupPosition());
  // The thumbprint shows where to touch. Only the brake has a place of its own; everything else is controlled where the thumb
  // steers.
  RepositionThumbprint(typeOfPopup == tutorial_brake ? m_TutorialHud.BreakThumbProxy : m_TutorialHud.SteeringThumbProxy);
}

Ref<UIThumbprint> HUDLessons::ActivateTutorialThumbprint(Ref<engine::RectTransform> proxy, const std::string& key) {
  m_SteeringIndicator->object->SetActive(false);
  const Ref<UIThumbprint> thumb = m_TutorialHud.Thumbprint;
  thumb->object->SetActive(true);
  thumb->SetKey(key);
  RepositionThumbprint(proxy);
  thumb->Show();
  thumb->StartPulse();
  return thumb;
}

void HUDLessons::RepositionThumbprint(Ref<engine::RectTransform> proxy) {
  m_TutorialHud.Thumbprint->rect.SetPosition(proxy->Position());
}

}  // namespace UI
