#include "engine/core/Log.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/profile/Profile.h"
#include "game/profile/UserTutorialData.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/events/EventPanel.h"
#include "ui/events/EventsBackground.h"
#include "ui/events/HomeLiveEventsModule.h"
#include "ui/events/LiveEventScrollItem.h"

using namespace engine;
using UI::Popups::ConversationPopup;

// ---- the panel of the selected event

constexpr float panelFadeDuration = .35f;  // s

Ref<EventPanel> HomeLiveEventsModule::PanelFor(const LiveEventInfo& event) const {
  switch (event.GameMode()->GameMode()) {
    case eGameMode::Challenge: return challengeEventPanel;
    case eGameMode::SpecialEvent: return specialEventPanel;
    case eGameMode::Community: return communityEventPanel;
    case eGameMode::ChainEvent: return chainEventPanel;
    default: return nullptr;
  }
}

void HomeLiveEventsModule::HideActivePanel() {
  if (!activePanel) return;
  activePanel->TransitionOut(panelFadeDuration);
  activePanel = nullptr;
  eventsBackground->Darken(panelFadeDuration);
}

// Introduces the daily distance event to a player who sees its panel for the first time.
static void ShowDistanceIntroduction() {
  const bool isNew = Tutorials().GetTutorialProgress(Tutorial::DailyDistance) < DailyDistanceStep::DriveRace;
  if (!isNew || Tutorials().IsInRestrictedTutorial()) return;
  if (ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_DailyDistance_Start_02()))
    Tutorials().SetTutorialProgress(Tutorial::DailyDistance, DailyDistanceStep::DriveRace);
}

Routine HomeLiveEventsModule::RefreshEventPanel(Event event) {
  HideActivePanel();
  co_await RealSeconds(panelFadeDuration);
  activePanel = PanelFor(*event);
  if (!activePanel) co_return;
  eventsBackground->Brighten(panelFadeDuration);
  activePanel->FadeIn(panelFadeDuration);  // comes before Init, which starts animations: for these, the panel has to be active
  activePanel->Init(event);

  const bool isDistanceEvent = event->GameMode() == Data_Gameplay::Challenges().Daily_Distance();
  if (isDistanceEvent && !event->IsLockedForNewPlayer()) ShowDistanceIntroduction();
}

// ---- tutorial: a new player's first event

void HomeLiveEventsModule::SetupTutorial() {
  const int step = Tutorials().GetTutorialProgress(Tutorial::EndlessTakedown);
  if (step == EndlessTakedownStep::DriveRace) PointToTakedownEvent();
  if (step != EndlessTakedownStep::ReturnToEvents) return;

  RevealDistanceEvent();
  FTUETracker::CompleteObjective("Tutorial_Complete");
  Tutorials().SetTutorialComplete(Tutorial::EndlessTakedown);
  Tutorials().SetTutorialProgress(Tutorial::MissionsPanel, 1);  // begins the next tutorial, on the race tab
}

void HomeLiveEventsModule::PointToTakedownEvent() {
  const Item takedown = FindItem(*Data_Gameplay::Challenges().Daily_Takedown());
  if (!takedown) return;
  const auto pointer = ConversationPopup::ShowFingerPopup(&takedown->rect);
  UIPopupManager::DelayPopupShow(pointer, ConversationPopup::PopupShortDelay);
}

// Shows a dialogue about the daily distance event. The event's card appears when the player closes it.
void HomeLiveEventsModule::RevealDistanceEvent() {
  const Item distance = FindItem(*Data_Gameplay::Challenges().Daily_Distance());
  if (distance) distance->object->SetActive(false);
  else LogError("HomeLiveEventsModule::SetupTutorial _endlessDistanceScrollItem is null");
  ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_FinishedMid(), To(this, [distance](auto) {
    if (!distance) return;  // there was no card, or a refresh has replaced it
    distance->object->SetActive(true);
    distance->PlayRevealAnimation();
  }));
}
