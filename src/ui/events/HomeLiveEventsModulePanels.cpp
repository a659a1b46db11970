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
  object->Get<EventsBackground>(Scope::Descendants, Inactive::Include)->Darken(panelFadeDuration);
}

Routine HomeLiveEventsModule::RefreshEventPanel(Event event) {
  HideActivePanel();
  co_await RealSeconds(panelFadeDuration);
  activePanel = PanelFor(*event);
  if (!activePanel) co_return;
  activePanel->FadeIn(panelFadeDuration);  // comes first, since ShowInPanel starts animations, for which the panel has to be active
  object->Get<EventsBackground>(Scope::Descendants, Inactive::Include)->Brighten(panelFadeDuration);
  ShowInPanel(*activePanel, event);
}

void HomeLiveEventsModule::ShowInPanel(EventPanel& panel, const Event& event) {
  panel.Init(event);
  if (event->GameMode() != Data_Gameplay::Challenges().Daily_Distance() || event->IsLockedForNewPlayer()) return;

  // The introduction is shown here once, even if the race tab has already announced the event.
  const bool isNew = Tutorials().GetTutorialProgress(Tutorial::DailyDistance) < DailyDistanceStep::DriveRace;
  if (!isNew || Tutorials().IsInRestrictedTutorial()) return;
  if (ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_DailyDistance_Start_02()))
    Tutorials().SetTutorialProgress(Tutorial::DailyDistance, DailyDistanceStep::DriveRace);
}

// ---- tutorial: a new player's first event

void HomeLiveEventsModule::SetupTutorial() {
  const int step = Tutorials().GetTutorialProgress(Tutorial::EndlessTakedown);
  const Item takedown = FindItem(*Data_Gameplay::Challenges().Daily_Takedown());
  const Item distance = FindItem(*Data_Gameplay::Challenges().Daily_Distance());
  if (step == EndlessTakedownStep::DriveRace && takedown) {
    const auto pointer = ConversationPopup::ShowFingerPopup(&takedown->rect);
    UIPopupManager::DelayPopupShow(pointer, ConversationPopup::PopupShortDelay);
  }
  if (step != EndlessTakedownStep::ReturnToEvents) return;

  // The card of the distance event appears once the player has closed the dialogue about it.
  if (distance) distance->object->SetActive(false);
  else LogError("The Events tab has no card for the daily distance event");
  ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_FinishedMid(), To(this, [distance](auto) {
    if (distance) {
      distance->object->SetActive(true);
      distance->PlayRevealAnimation();
    }
  }));

  FTUETracker::CompleteObjective("Tutorial_Complete");
  Tutorials().SetTutorialComplete(Tutorial::EndlessTakedown);
  Tutorials().SetTutorialProgress(Tutorial::MissionsPanel, 1);  // begins the next tutorial, on the race tab
}
