#include "engine/animation/Sequence.h"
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

// ---- popups, created before the race needs them

struct LessonOptions {
  Ref<RectTransform> target;   // the popup points at it
  bool blocksTouches = false;  // true: a touch anywhere continues; false: touches beside the popup steer the car
  float buttonDelay = 0;       // time in s until the button can be pressed
  UIPopupBase::ClosedCallback onClosed;
};
using PopupsByType = std::map<HUD_EVENT_TYPE, Ref<ConversationPopup>>;

// Creates the popup of this type, unless it exists already.
static void CacheLesson(PopupsByType& popups, HUD_EVENT_TYPE type, Row<DConvoData> line, const LessonOptions& options = {}) {
  if (popups.contains(type)) return;
  constexpr float panelOffsetY = 38;  // units; keeps the wide panel from hiding the road ahead
  ConversationPopupSettings settings;
  settings.PanelOffset = {0, panelOffsetY};
  settings.BlockClickThrough = options.blocksTouches;
  settings.OnClosed = options.onClosed;
  settings.TutorialSettings = Popups::TutorialPopupSettings{.TutorialTarget = options.target};
  const Ref<ConversationPopup> popup = ConversationPopup::CacheRaceConvoPopup(line, settings);
  popups[type] = popup;
  const auto panel = popup ? popup->GetModuleAs<ConversationPopupTutorialModule>() : nullptr;
  if (panel && options.buttonDelay > 0) panel->SetButtonDelay(options.buttonDelay);
}

void HUDLessons::CacheTutorialPopups() {
  auto& popups = mCachedPopupsByEventType;
  auto& texts = Data_UI::TutorialPopup();
  const Ref<engine::RectTransform> steeringTarget = m_TutorialHud.SteeringHiddenButton;
  CacheLesson(popups, tutorial_steer, SteerLesson(),
      {.target = steeringTarget, .onClosed = To<&HUDLessons::OnTutorialSteerPopupClosed>(this)});
  CacheLesson(popups, tutorial_boost, texts.Tutorial_Boost_Tobrel(),
      {.target = steeringTarget, .onClosed = To<&HUDLessons::OnTutorialBoostPopupClosed>(this)});
  CacheLesson(popups, tutorial_jump, texts.Tutorial_Jump_Tobrel(),
      {.blocksTouches = true, .buttonDelay = .75f, .onClosed = To<&HUDLessons::OnTutorialJumpPopupClosed>(this)});
  CacheLesson(
      popups, tutorial_brake, texts.Tutorial_Brake_Wrenna(), {.onClosed = To<&HUDLessons::OnTutorialBrakePopupClosed>(this)});
}

void HUDLessons::CacheAsyncTutorialPopups() {
  auto& popups = mCachedPopupsByEventType;
  auto& texts = Data_UI::TutorialPopup();
  if (mCurrentRace && !IsFirstTutorialRace())
    CacheLesson(
        popups, tutorial_boostReminder, texts.Hint_boost_swipe_up(), {.onClosed = To<&HUDLessons::OnBoostReminderEventEnd>(this)});
  CacheLesson(popups, tutorial_drivingTrouble, texts.Hint_trouble(),
      {.blocksTouches = true, .onClosed = To<&HUDLessons::OnDrivingTroubleEventEnd>(this)});
  if (mCurrentRace && mCurrentRace->IsModeAnyTakedown()) CacheLesson(popups, brake_reminder, texts.Hint_brake());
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
  // Clears the map first, since closing a popup may call CachedPopup, which mustn't find the others any more.
  const auto cachedPopups = std::exchange(mCachedPopupsByEventType, {});
  const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault();
  for (auto& [type, popup] : cachedPopups) {
    // OnPopupClosed closes an open popup without animation. It may already destroy the popup, so `popup` is checked again.
    if (popups && popup && popup->object->IsActive()) popups->OnPopupClosed(popup);
    if (popup) popup->object->Destroy();
  }
}

void HUDLessons::ShowCachedPopup(HUD_EVENT_TYPE type) {
  typeOfPopup = type;
  UIPopupManager::Instance()->ActivatePopup(CachedPopup(type));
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
  if (mCachedPopupsByEventType.empty()) {  // BeginRace hasn't created the popups
    LogError("mCachedPopupsByEventType is null");
    return onComplete();
  }
  mObjective = std::make_shared<DConvoData>(message);  // a row of its own, which is in no data sheet
  mObjective->storyCharacter = DRace::GetRaceObjectiveCharacter(mCurrentRace);
  mPopupMissionBrief = ConversationPopup::CacheRaceConvoPopup(Row<DConvoData>(mObjective.get()), {});
  if (!mPopupMissionBrief) return onComplete();  // another conversation is open
  mCachedPopupsByEventType[showMissionBrief] = mPopupMissionBrief;
  ShowCachedPopup(showMissionBrief);
  m_FuryMode->object->SetActive(false);

  const Ref<Sequence> sequence = Sequence::Create();
  sequence->InsertCallback(delay, To(this, [this] {
    if (!mPopupMissionBrief) return;
    typeOfPopup = showMissionBrief;  // another popup may have opened above this one meanwhile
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
  if (!IsPortrait()) return landTutPopupPosition;
  // The rank list and the fury ring take the usual place.
  if (m_RankList->object->IsSwitchedOn() || m_FuryMode->object->IsSwitchedOn()) return portTutPopupPositionLow;
  // In survival races the helicopter that hunts the player flies there as the race begins, and has to stay visible.
  if (typeOfPopup == showMissionBrief && mCurrentRace->IsModeSurvival()) return portTutPopupPositionHigh;
  return portTutPopupPosition;
}

void HUDLessons::PlacePopup() {
  const Popup popup = CachedPopup(typeOfPopup);
  if (!popup) return;
  const bool hasLessonPanel = bool(popup->GetModuleAs<ConversationPopupTutorialModule>());
  if (hasLessonPanel) popup->currentPanel->ChangePanelSize(PopupPosition());  // other panels have a fixed size and place
  // The thumbprint shows where to touch. Boosts begin where the thumb steers; only the brake has another place.
  RepositionThumbprint(typeOfPopup == tutorial_brake ? m_TutorialHud.BreakThumbProxy : m_TutorialHud.SteeringThumbProxy);
}

Ref<UIThumbprint> HUDLessons::ActivateTutorialThumbprint(Ref<engine::RectTransform> place, const std::string& key) {
  m_SteeringIndicator->object->SetActive(false);
  const Ref<UIThumbprint> thumb = m_TutorialHud.Thumbprint;
  thumb->object->SetActive(true);
  thumb->SetKey(key);
  RepositionThumbprint(place);
  thumb->Show();
  thumb->StartPulse();
  return thumb;
}

void HUDLessons::RepositionThumbprint(Ref<engine::RectTransform> place) {
  m_TutorialHud.Thumbprint->rect.SetPosition(place->Position());
}

}  // namespace UI
