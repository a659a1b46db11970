#include "core/QuonLog.h"
#include "engine/core/Log.h"
#include "game/data/dialogue/DConvoData.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/meta/events/EventInfos.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/events/ChainEventPopups.h"
#include "ui/events/HomeLiveEventsModule.h"
#include "ui/events/LiveEventScrollItem.h"
#include "ui/events/RacesPopup.h"
#include "ui/events/SpecialEventPanel.h"
#include "ui/garage/CarRevealScreen.h"

using namespace engine;
using UI::Spinner;

void HomeLiveEventsModule::GotoItem(const Event& event) {
  if (const auto challenge = std::dynamic_pointer_cast<ChallengeInfo>(event)) GotoChallenge(challenge);
  else if (const auto series = std::dynamic_pointer_cast<SpecialEventInfo>(event)) GotoSpecialEvent(series);
  else if (const auto chain = std::dynamic_pointer_cast<ChainEventInfo>(event)) GotoChainEvent(chain);
}

static void PlaySelectSound() { Data_Audio::sounds().UIGameSetupSelectPanel()->Play(); }

// ---- a challenge

void HomeLiveEventsModule::GotoChallenge(const Shared<ChallengeInfo>& info) {
  if (info->HasPrize()) return ClaimPrize(info);
  PlaySelectSound();
  constexpr float minTimeLeft = 3;  // s; with less, the round could end before the race has started
  if (info->TimeRemainingInSeconds() <= minTimeLeft) return;
  Progress().currentGameMode = info->GameMode();
  info->GameMode()->ShowCarSelectWithoutRace(info->Race(), {});  // in spite of its name, a challenge then starts its race
}

void HomeLiveEventsModule::ClaimPrize(const Shared<ChallengeInfo>& challenge) {
  if (!challenge->HasPrize()) return;
  PlaySelectSound();
  const Row<DPrize> prize = challenge->GetPrize();
  // If this version of the game doesn't know the prize, the player sees the same message as after a refused server call.
  if (!prize) return ShowUnhandledError(Data_Common::ServerCalls().caseSetPendingPrize(), ErrorCode::UNKNOWN_ERROR);
  Spinner::Show();
  Cases().SetCaseFromPrizeAsPending(challenge->PrizeId(), prize, To(this, [](Row<DServerCall> item, int error) {
    Spinner::Hide();
    if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item, error);
    Cases().GoToCaseRevealScreenForPendingCases();
  }));
}

// ---- a chain event: join it, claim its prize, or drive the next race

void HomeLiveEventsModule::GotoChainEvent(const Shared<ChainEventInfo>& info) {
  PlaySelectSound();
  Progress().currentGameMode = info->GameMode();
  if (!info->HasEnteredEvent()) return InviteToChainEvent(info);
  if (info->HasPrize())
    return info->Claim(Then([](Row<DServerCall> item, int error) {  // Claim itself shows the case
      if (error != ErrorCode::SUCCESS) ShowUnhandledError(item, error);
    }));
  if (const Row<DChainRace> race = info->GetNextRace()) info->GameMode()->ShowCarSelectAndStartRace(race);
}

void HomeLiveEventsModule::InviteToChainEvent(const Shared<ChainEventInfo>& info) {
  const auto onClosed = [this, id = info->ID()](Ref<UIPopupBase> popup) {
    const bool hasJoined = popup.As<UI::Popups::ChainEventEntryPopup>()->HasJoined();
    if (IsDestroyed() || !hasJoined) return;
    EventIdToSelectWhenLoaded = id;
    ForceRefreshEvents();  // updates the card, which still shows the invitation
  };
  UI::Popups::ChainEventEntryPopup::ShowChainEventEntryPopup(info, To(this, onClosed));
}

// ---- a series: first its loan car, then its races

void HomeLiveEventsModule::GotoSpecialEvent(const Shared<SpecialEventInfo>& info) {
  PlaySelectSound();
  Progress().currentGameMode = info->GameMode();
  if (info->IsCompleted()) return;
  if (!info->Car()) {
    Spinner::Show();
    return info->SetupSpecialEventCar(To<&HomeLiveEventsModule::OnSpecialEventCarSetup>(this));
  }
  if (!UIPopupManager::IsAnyPopupOpen())
    UI::Popups::RacesPopup::ShowRacesPopup(info->SpecialEvent(), To<&HomeLiveEventsModule::OnRacesPopupClosed>(this));
}

// Returns the series that GotoSpecialEvent has chosen; null if it has ended since then.
static Shared<SpecialEventInfo> CurrentSeries() { return Progress().GetSpecialEventInfo(Progress().currentGameMode); }

// Refreshes the cars and then the events, and calls the callback with the result of the last call.
static void RefreshCarsAndEvents(const delegateLoaded& refreshed) {
  Spinner::Show();
  Garage().GetMyCarsDetails({.forceRefreshAll = true}, Then([refreshed](Row<DServerCall> item, int error) {
    if (error != ErrorCode::SUCCESS) return refreshed(item, error);
    Progress().RefreshLiveEvents(refreshed);
  }));
}

// Introduces the car once the server has lent it.
void HomeLiveEventsModule::OnSpecialEventCarSetup(Row<DServerCall> item, int error) {
  Spinner::Hide();
  // The server has lent the car already, but the game doesn't have it, for example because the first response was lost. After the
  // refresh, this function is called again.
  if (error == ErrorCode::SPECIAL_EVENT_CAR_ALREADY_UNLOCKED)
    return RefreshCarsAndEvents(To<&HomeLiveEventsModule::OnSpecialEventCarSetup>(this));
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item, error);

  const auto series = CurrentSeries();
  const Row<DConvoData> intro = series ? series->SpecialEvent()->GetEventIntroDialogue() : nullptr;
  const auto closed = To<&HomeLiveEventsModule::OnSpecialEventIntroDialogueClosed>(this);
  if (!intro || !UI::Popups::ConversationPopup::ShowConversationPopup(intro, closed)) OnSpecialEventIntroDialogueClosed(nullptr);
}

void HomeLiveEventsModule::OnSpecialEventIntroDialogueClosed(Ref<UIPopupBase>) {
  const auto series = CurrentSeries();
  if (!series || !series->Car()) return LogError("OnSpecialEventIntroDialogueClosed:: Error Event Info returned with no car");
  UI::Garage::CarRevealModule::RegisterRevealCar(series->Car());
  UI::Garage::CarRevealScreen::OpenCarReveal({.forceIfTransitioning = true});
}

void HomeLiveEventsModule::OnRacesPopupClosed(Ref<UIPopupBase>) {
  if (IsDestroyed()) return;
  for (auto& item : items)
    if (item->LiveEventData()->GameMode()->GameMode() == eGameMode::SpecialEvent) item->SetupProgressBar();
  if (const auto panel = activePanel.As<SpecialEventPanel>()) panel->RefreshProgressBar();
}
