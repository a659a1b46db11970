// The events in which LongPlayer takes part: versus races, daily challenges, chain events and series.
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "tests/player/LongPlayer.h"

using namespace engine;

// ---- versus and challenges

LongPlayer::Outcome LongPlayer::DriveVersus() {
  // Sets up the race before asking for it, and chooses the car before the opponents, so that no
  // opponents are requested for a race that can't be driven. PlayVisit and DriveMissions stop
  // trying on NoRace and NoCar.
  const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
  const auto versus = Progress().GetVersusInfo(mode);
  if (!versus) return Outcome::NoRace;
  versus->SetInitialVersusRace();
  const Row<DRace> race = versus->Race();
  if (!race) return Outcome::NoRace;
  if (!ChooseCar(mode, race, /*isForVersus=*/true)) return Outcome::NoCar;
  if (!Request("finding opponents", [&](auto onAnswer) { versus->LoadVersusOpponents(onAnswer); })) return Outcome::NoRace;
  mode->SetAsCurrent(race);
  return SimulateRace(mode, race) ? Outcome::Won : Outcome::Lost;
}

void LongPlayer::DriveChallenges() {
  for (auto& mode : {Data_Gameplay::Challenges().Daily_Distance(), Data_Gameplay::Challenges().Daily_Takedown()}) {
    const auto challenge = Progress().GetChallengeInfo(mode);
    // One race per challenge and visit, and only while it still pays.
    if (challenge && challenge->CanEarnCash()) DriveChallenge(mode);
  }
}

LongPlayer::Outcome LongPlayer::DriveChallenge(Row<DGameMode> mode) {
  // DriveModeMission also comes here with modes that may have no challenge; the null then becomes
  // NoRace.
  const auto challenge = Progress().GetChallengeInfo(mode);
  const Row<DRace> race = challenge ? challenge->Race() : nullptr;
  if (!race) return Outcome::NoRace;
  race->SetAsCurrentRace();
  if (!ChooseCar(mode, race)) return Outcome::NoCar;
  return SimulateRace(mode, race) ? Outcome::Won : Outcome::Lost;
}

// ---- chain events

// Returns the event that the player has joined or may join; null if there is none.
static Shared<ChainEventInfo> FindOpenChain() {
  for (auto& [id, event] : Progress().GetEventsOfType(eGameMode::ChainEvent)) {
    const auto chain = std::dynamic_pointer_cast<ChainEventInfo>(event);
    if (!chain) continue;
    const bool isOpen = chain->IsInProgress() && chain->State() == ChainEventInfo::EventState::Open;
    // An event that was joined is returned even if it is no longer open, so that DriveChain can
    // still claim its prize.
    if (chain->HasEnteredEvent() || isOpen) return chain;
  }
  return nullptr;
}

// Drives the first open event to its end.
void LongPlayer::DriveChain() {
  constexpr int maxRaces = 8;
  Shared<ChainEventInfo> chain = FindOpenChain();
  if (!chain || chain->IsRestrictedByGaragePower()) return;
  if (!chain->HasEnteredEvent()) {
    // Gold that just covers the entry is enough. The check comes first so that no request is sent
    // that the player can't pay for.
    if (chain->EntryCost() > Storage::User().Gold()) return;
    if (!Request("joining a chain event", [&](auto onAnswer) { chain->Join(onAnswer); })) return;
  }
  for (int races = 0; races < maxRaces; ++races) {
    chain = FindOpenChain();  // each answer replaces the events
    // Leads on to the claim below, since having no next race may mean that the event is finished.
    if (!chain || !chain->GetNextRace()) break;
    const Row<DRace> race = chain->GetNextRace().Get();
    const Row<DGameMode> mode = chain->GameMode();
    race->SetAsCurrentRace();
    if (!ChooseCar(mode, race)) {
      news.push_back("no car for " + race->id);
      return;
    }
    // The result doesn't matter here: the next pass asks the event itself whether another race
    // follows.
    SimulateRace(mode, race);
  }
  // The last race has replaced the event again, so the pointer from the loop may be outdated.
  chain = FindOpenChain();
  if (!chain || !chain->HasPrize()) return;
  Request("claiming a chain event", [&](auto onAnswer) { chain->Claim(onAnswer); });
  CollectRewards();
}

// ---- series

void LongPlayer::DriveAllSeries() {
  // The modes are copied first, because driving replaces the events and would disturb a loop over
  // them.
  std::vector<Row<DGameMode>> modes;
  for (auto& [id, event] : Progress().GetEventsOfType(eGameMode::SpecialEvent)) modes.push_back(event->GameMode());
  for (const Row<DGameMode> mode : modes) DriveSeries(mode);
}

// Drives a few races of the series in its lent car.
void LongPlayer::DriveSeries(Row<DGameMode> mode) {
  constexpr int maxRaces = 4;
  const auto series = [&] { return Progress().GetSpecialEventInfo(mode); };  // each answer replaces it
  // The car is borrowed only once, before the player has entered the series. If that is refused,
  // there is nothing to drive.
  const bool needsCar = series()->IsInProgress() && !series()->HasEnteredEvent();
  if (needsCar && !Request("borrowing a car", [&](auto onAnswer) { series()->SetupSpecialEventCar(onAnswer); })) return;
  for (int races = 0; races < maxRaces && series(); ++races) {
    // Looked at before each race, so a case earned by one race is claimed before the next one
    // starts.
    if (series()->ClaimableCase()) ClaimSeriesCase(mode);
    if (!DriveNextRaceOfSeries(mode)) break;
  }
  if (!series()) return;
  series()->CheckEndEventConditions();
  // The check above offers no callback to wait for, so the game runs on for a moment to let it
  // finish.
  world::Play(1);
}

void LongPlayer::ClaimSeriesCase(Row<DGameMode> mode) {
  // ClaimCase reports no result. Success is therefore judged after a pause, by whether the case
  // can still be claimed; the series is fetched anew for that.
  Progress().GetSpecialEventInfo(mode)->ClaimCase();
  world::Play(1);
  if (Progress().GetSpecialEventInfo(mode)->ClaimableCase()) news.push_back("FAILED: claiming a series' case");
  CollectRewards();
  Request("refreshing the events", [](auto onAnswer) { Progress().RefreshLiveEvents(onAnswer); });
}

bool LongPlayer::DriveNextRaceOfSeries(Row<DGameMode> mode) {
  const auto series = Progress().GetSpecialEventInfo(mode);
  if (!series || !series->IsInProgress() || !series->Car()) return false;
  const Row<DRace> race = series->CurrentRace();
  // MakeDrivable stands last because it may pay for a repair, which would be wasted if the round
  // weren't available.
  if (!race || !series->IsRoundAvailable(series->CurrentRound()) || !MakeDrivable(series->Car())) return false;
  race->SetAsCurrentRace();
  const bool isWon = SimulateRace(mode, race);
  // The answers during the race have replaced the series, and it may be gone by now.
  const auto updated = Progress().GetSpecialEventInfo(mode);
  if (isWon && updated) {
    const std::string progress = std::to_string(updated->GetTotalProgress()) + " of " + std::to_string(updated->GetRacesTotal());
    // The race's id is used because the progress in the text changes: a second victory in the same
    // race is not reported again.
    ReportOnce("series " + race->id + ", " + progress, race->id);
  }
  // Also true after a defeat, so DriveSeries goes on until its limit.
  return true;
}
