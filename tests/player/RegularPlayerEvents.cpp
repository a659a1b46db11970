// The events in which RegularPlayer takes part. Most answers of the server replace the objects that describe them, such as
// ChainEventInfo, so these are looked up again after each request.
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "tests/player/RegularPlayer.h"

using namespace engine;

// ---- versus and challenges

RegularPlayer::Obstacle RegularPlayer::DriveVersus() {
  // Obstacle::None says only that nothing kept the race from being tried. The result of
  // SimulateRace is dropped, so callers can't tell a win from a loss here.
  const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
  const auto versus = Progress().GetVersusInfo(mode);
  if (!versus) return Obstacle::NoRace;
  versus->SetInitialVersusRace();
  const Row<DRace> race = versus->Race();
  if (!race) return Obstacle::NoRace;
  if (!ChooseCar(mode, race)) return Obstacle::NoCar;
  // Opponents are requested only once a car is selected. A refusal by the server counts as NoRace,
  // which DriveMissionOfSlot turns into the note for that case.
  if (!Request("finding opponents", [&](auto onAnswer) { versus->LoadVersusOpponents(onAnswer); })) return Obstacle::NoRace;
  mode->SetAsCurrent(race);
  SimulateRace(mode, race);
  return Obstacle::None;
}

// A challenge that pays no more cash is passed over here. Missions reach DriveChallenge through
// DriveModeMission instead, without this check, since they need the race and not its cash.
void RegularPlayer::DriveChallenges() {
  for (auto& mode : {Data_Gameplay::Challenges().Daily_Distance(), Data_Gameplay::Challenges().Daily_Takedown()}) {
    const auto challenge = Progress().GetChallengeInfo(mode);
    if (challenge && challenge->CanEarnCash()) DriveChallenge(mode);
  }
}

RegularPlayer::Obstacle RegularPlayer::DriveChallenge(Row<DGameMode> mode) {
  const auto challenge = Progress().GetChallengeInfo(mode);
  // A mode without a challenge and a challenge without a race end alike, as NoRace.
  const Row<DRace> race = challenge ? challenge->Race() : nullptr;
  if (!race) return Obstacle::NoRace;
  race->SetAsCurrentRace();
  if (!ChooseCar(mode, race)) return Obstacle::NoCar;
  SimulateRace(mode, race);
  return Obstacle::None;
}

// ---- chain events

// Returns the event that the player has joined or may join; null if there is none.
static Shared<ChainEventInfo> FindOpenChain() {
  for (auto& [id, event] : Progress().GetEventsOfType(eGameMode::ChainEvent)) {
    const auto chain = std::dynamic_pointer_cast<ChainEventInfo>(event);
    if (!chain) continue;
    // An event that isn't joined yet must be both in progress and open. A joined one is returned
    // whatever its state, so DriveChain can still find it for the prize after the last race. The
    // first match in the order of the events wins.
    const bool isOpen = chain->IsInProgress() && chain->State() == ChainEventInfo::EventState::Open;
    if (chain->HasEnteredEvent() || isOpen) return chain;
  }
  return nullptr;
}

// Joins the first open event, drives all its races, and claims the prize.
void RegularPlayer::DriveChain() {
  const Shared<ChainEventInfo> chain = FindOpenChain();
  if (!chain || chain->IsRestrictedByGaragePower()) return;
  if (!chain->HasEnteredEvent()) {
    // A cost equal to the player's gold is still paid. With 50 gold, an entry for 50 is joined and
    // one for 51 is not.
    if (chain->EntryCost() > Storage::User().Gold()) return;
    if (!Request("joining a chain event", [&](auto onAnswer) { chain->Join(onAnswer); })) return;
  }
  // False means that no car was found for some race, and then the prize isn't looked at during
  // this visit. Running out of races counts as success.
  if (!DriveRacesOfChain()) return;
  const Shared<ChainEventInfo> drivenChain = FindOpenChain();
  if (!drivenChain || !drivenChain->HasPrize()) return;
  Request("claiming a chain event", [&](auto onAnswer) { drivenChain->Claim(onAnswer); });
  CollectRewards();
}

bool RegularPlayer::DriveRacesOfChain() {
  constexpr int maxRaces = 8;
  // Wins and losses are treated alike: each round asks the event which race comes next. The limit
  // ends the loop even if the event keeps offering races.
  for (int races = 0; races < maxRaces; ++races) {
    const Shared<ChainEventInfo> chain = FindOpenChain();
    if (!chain || !chain->GetNextRace()) break;
    const Row<DRace> race = chain->GetNextRace().Get();
    race->SetAsCurrentRace();
    if (!ChooseCar(chain->GameMode(), race)) {
      report.news.push_back("no car for " + race->id);
      return false;
    }
    SimulateRace(chain->GameMode(), race);
  }
  return true;
}

// ---- series

void RegularPlayer::DriveAllSeries() {
  // The modes are collected before any race, because the requests in DriveSeries can replace the
  // events while a loop over them would still be running.
  std::vector<Row<DGameMode>> modes;
  for (auto& [id, event] : Progress().GetEventsOfType(eGameMode::SpecialEvent)) modes.push_back(event->GameMode());
  for (const Row<DGameMode> mode : modes) DriveSeries(mode);
}

// Drives a few races of the series in its lent car.
void RegularPlayer::DriveSeries(Row<DGameMode> mode) {
  constexpr int maxRaces = 4;
  const auto series = Progress().GetSpecialEventInfo(mode);
  const bool needsCar = series->IsInProgress() && !series->HasEnteredEvent();
  // A series that has ended needs no car but isn't left here, since a case may still be waiting in
  // it.
  if (needsCar && !Request("borrowing a car", [&](auto onAnswer) { series->SetupSpecialEventCar(onAnswer); })) return;
  for (int races = 0; races < maxRaces; ++races) {
    // Claiming comes before each race, so a case from an earlier visit is taken even if no race
    // can follow. A case earned by the fourth race isn't claimed by this loop any more.
    ClaimSeriesCase(mode);
    if (!DriveNextRaceOfSeries(mode)) break;
  }
  const auto drivenSeries = Progress().GetSpecialEventInfo(mode);
  if (!drivenSeries) return;
  drivenSeries->CheckEndEventConditions();
  world::Play(1);  // waits for the server's answer, since the call has no callback
}

void RegularPlayer::ClaimSeriesCase(Row<DGameMode> mode) {
  const auto series = Progress().GetSpecialEventInfo(mode);
  if (!series || !series->ClaimableCase()) return;
  series->ClaimCase();
  world::Play(1);  // waits for the server's answer, since the call has no callback
  // The series is looked up afresh after the wait. If its case can still be claimed, the call had
  // no effect.
  if (Progress().GetSpecialEventInfo(mode)->ClaimableCase()) report.news.push_back("FAILED: claiming a series' case");
  CollectRewards();
  // The refresh comes last, so that DriveNextRaceOfSeries decides on events fetched after the
  // claim.
  Request("refreshing the events", [](auto onAnswer) { Progress().RefreshLiveEvents(onAnswer); });
}

// Returns false if no race could be started from here, which ends the loop of DriveSeries. A lost
// race still returns true. ChooseCar isn't involved, since the series brings its own car.
bool RegularPlayer::DriveNextRaceOfSeries(Row<DGameMode> mode) {
  const auto series = Progress().GetSpecialEventInfo(mode);
  if (!series || !series->IsInProgress() || !series->Car()) return false;
  const Row<DRace> race = series->CurrentRace();
  // MakeDrivable must stay the last condition: it may pay for a repair, which would be wasted if
  // the round weren't available.
  if (!race || !series->IsRoundAvailable(series->CurrentRound()) || !MakeDrivable(series->Car())) return false;
  race->SetAsCurrentRace();
  const bool isWon = SimulateRace(mode, race);

  const auto drivenSeries = Progress().GetSpecialEventInfo(mode);
  if (isWon && drivenSeries) {
    const std::string done = std::to_string(drivenSeries->GetTotalProgress());
    const std::string all = std::to_string(drivenSeries->GetRacesTotal());
    ReportOnce("series " + race->id + ", " + done + " of " + all, race->id);
  }
  return true;
}
