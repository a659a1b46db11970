#include "tests/player/LongPlayer.h"
#include <filesystem>
#include <sstream>
#include "engine/core/Program.h"
#include "engine/interface/Template.h"
#include "engine/storage/Files.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/races/DLevel.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/PrizeData.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/DMission.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/takedowns/TakedownScores.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

static constexpr int visitsADay = 3, racesAVisit = 8;
static UserData& User() { return Storage::User(); }

LongPlayer::LongPlayer() { server.Start(0, Files::DataFolder()); }
LongPlayer::~LongPlayer() = default;

template <class F> int LongPlayer::Ask(F request) {
  constexpr int unanswered = -1000;
  const auto error = std::make_shared<int>(unanswered);
  request(delegateLoaded(Then([error](Row<DServerCall>, int with) { *error = with; })));
  world::Await([&] { return *error != unanswered; }, 10);
  return *error;
}

bool LongPlayer::Did(int error, const char* what) {
  if (error != -1) news.push_back(std::string("FAILED: ") + what + " with " + std::to_string(error));
  return error == ErrorCode::SUCCESS;
}

// ---- days

void LongPlayer::PlayADay() {
  ++day;
  racesToday = 0;
  news.clear();
  for (int visit = 0; visit < visitsADay; ++visit) {
    Visit();
    reached = Reached();
    Leave();
    server.PassTime(visit + 1 < visitsADay ? 5 * 3600 : 14 * 3600);
  }
  for (auto& line : logged.lines)
    if (!line.starts_with("warning: ") && !line.starts_with("error: ")) line.clear();
  for (auto& line : logged.lines)
    if (!line.empty() && !complaints[line]++) news.push_back(line);
  logged.lines.clear();
}

void LongPlayer::Leave() {
  world::Play(2);  // for the last server calls
  road.reset();
  InvokeAll<&Component::AtQuit>();
  Reset();
  Program::isQuitting = false;
}

void LongPlayer::Visit() {
  Storage::ServerSettings().SetServerURL(server.Address());
  road = std::make_unique<RaceBench>();
  Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>()->SetEnabled(false);  // only popups, since the screens would run as well
  road->AddPlayer("civic");
  road->race->SetEnabled(false);  // no car drives
  if (!Did(Ask([](auto callback) { User().InitUserAndServer(callback); }), "signing in")) return;
  Ask([](auto callback) { User().ProgressData().RefreshLiveEvents(callback); });
  Collect();
  Upgrade();
  Buy();
  const int before = racesToday;
  DriveMissions();
  if (day % 2) DriveChain();
  DriveSeries();
  for (auto& mode : {Data_Gameplay::Challenges().Daily_Distance(), Data_Gameplay::Challenges().Daily_Takedown()})
    if (const auto challenge = User().ProgressData().GetChallengeInfo(mode); challenge && challenge->CanEarnCash())
      DriveChallenge(mode);
  while (racesToday - before < racesAVisit && DriveVersus() != Outcome::NoCar) {
    Collect();
    Upgrade();
  }
  Collect();
  Upgrade();

  for (auto& [guid, car] : User().GarageData().StoredCars())
    if (known.insert(car->CarID()).second) news.push_back("car " + car->CarID());
  for (Row<DMissionArc> arc : Data_Missions::MissionArcs())
    if (const int chapter = User().MissionsData().GetMissionArcChapter(arc); known.insert(arc->id + std::to_string(chapter)).second)
      news.push_back(arc->id + " chapter " + std::to_string(chapter + 1));
  if (const auto versus = User().ProgressData().GetVersusInfo(Data_Gameplay::Versus().Versus_4p());
      versus && known.insert(versus->TierID()).second)
    news.push_back(versus->TierID());
}

std::string LongPlayer::Headline() {
  return "day\tlevel\tcars\tbest\tcash\tgold\tstars\tpoints\tmissions\tcampaign\tinfluencers\tdifficulty\tprofile kB\tserver kB";
}

static int64_t Kilobytes(const char* name) {
  std::error_code isMissing;  // a file is missing for a moment while it is replaced
  const auto size = std::filesystem::file_size(Files::DataFolder() + name, isMissing);
  return isMissing ? -1 : int64_t(size) / 1024;
}

std::string LongPlayer::Reached() const {
  int best = 0;
  for (auto& [guid, car] : User().GarageData().StoredCars()) best = std::max(best, car->CurrentPerformanceIndex());
  const auto versus = User().ProgressData().GetVersusInfo(Data_Gameplay::Versus().Versus_4p());
  const UserMissionsData& missions = User().MissionsData();
  const auto story = [&](Row<DMissionArc> arc) {
    return std::to_string(missions.GetMissionArcChapter(arc) + 1) + "." + std::to_string(missions.GetMissionArcProgress(arc) + 1);
  };
  float hardest = 0;
  for (const Mission& mission : missions.GetMissions())
    if (mission) hardest = std::max(hardest, mission->Difficulty());
  std::ostringstream line;
  line << day << '\t' << User().RawLevel() << '\t' << User().GarageData().StoredCars().size() << '\t' << best << '\t'
       << User().Cash() << '\t' << User().Gold() << '\t' << User().Stars() << '\t' << (versus ? versus->Score() : -1) << '\t'
       << missions.TotalMissionsCleared() << '\t' << story(Data_Missions::MissionArcs().Campaign()) << '\t'
       << story(Data_Missions::MissionArcs().Influencers()) << '\t' << hardest << '\t' << Kilobytes("/settings.json") << '\t'
       << Kilobytes("/server.db");
  return line.str();
}

// ---- between races

void LongPlayer::Collect() {
  ClaimMissions();
  for (int i = 0; i < 50 && (OpenCases() || ClaimPrizes()); ++i) {}
  if (User().CaseData().AreAnyInstantCasesPending() || User().IsLevelUpPending())
    news.push_back("FAILED: cases or levels without end");
}

// Returns true if there may be more to open.
bool LongPlayer::OpenCases() {
  UserCaseData& cases = User().CaseData();
  if (User().IsLevelUpPending()) return Did(Ask([](auto callback) { User().LevelUp(callback); }), "levelling up");
  if (const auto pending = cases.GetNextPendingInstantCase())
    return Did(Ask([&](auto callback) { cases.ClaimInstantCase(pending, callback); }), "opening an instant case");
  cases.ClearGeneratedCase();
  for (int slot = 0; slot < UserCaseData::CaseSlotsMax; ++slot)
    if (cases.IsSlotClaimable(slot))
      return Did(Ask([&](auto callback) { cases.AttemptToClaimSlot(slot, false, callback); }), "opening a case");
  if (const auto pending = cases.GetNextPendingSlotCase()) {
    if (cases.AreAllCaseSlotsFull())
      return Did(Ask([&](auto callback) { cases.DiscardExcessSlotCases(callback); }), "leaving a case");
    return Did(Ask([&](auto callback) { cases.SetCaseInSlot(pending, callback); }), "putting a case into its slot");
  }
  for (int slot = 0; slot < UserCaseData::CaseSlotsMax && !cases.IsAnySlotCaseActive(); ++slot)
    if (cases.IsSlotFilled(slot))
      return Did(Ask([&](auto callback) { cases.ActivateCaseSlot(slot, callback); }), "starting a case");
  return cases.IsMissionCaseClaimable() &&
      Did(Ask([&](auto callback) { cases.SetMissionCaseAsPending(callback); }), "getting a case for stars");
}

bool LongPlayer::ClaimPrizes() {
  UserGiftsData& gifts = User().GiftsData();
  Ask([&](auto callback) { gifts.RefreshFreeGiftsIfRequired(callback); });
  if (gifts.CurrentGifts() && gifts.IsNextGiftClaimable())
    return Did(Ask([&](auto callback) { gifts.ClaimFreeGift(gifts.NextGiftSlot(), callback); }), "claiming a gift");
  if (const auto prize = User().GetNextPrize(); prize && prize->GetPrize())
    return Did(
        Ask([&](auto callback) { User().CaseData().SetCaseFromPrizeAsPending(prize->PrizeID, prize->GetPrize(), callback); }),
        "claiming a prize");
  const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
  const auto versus = User().ProgressData().GetVersusInfo(mode);
  const Row<DVersusLeague> league = versus ? versus->PendingPrizeLeague() : nullptr;
  const Row<DCase> prize = league ? DCase::GetCase(league->prizeCaseType) : nullptr;
  if (!prize ||
      !Did(Ask([&](auto callback) { User().CaseData().SetCaseAsPending(prize, mode->id, callback); }), "claiming a league's prize"))
    return false;
  versus->ClaimedPendingPrizeLeague();
  return true;
}

void LongPlayer::ClaimMissions() {
  UserMissionsData& missions = User().MissionsData();
  for (const Mission& mission : missions.GetAllUnclaimedMissions())
    Did(Ask([&](auto callback) { missions.ClaimMission(mission, callback); }), "claiming a mission");
  Did(Ask([&](auto callback) { missions.UpdateMissions(callback, false); }), "getting missions");
}

// Upgrades the strongest cars first, as long as there is cash.
void LongPlayer::Upgrade() {
  std::vector<Car> cars;
  for (auto& [guid, car] : User().GarageData().StoredCars()) cars.push_back(car);
  std::ranges::sort(cars, std::greater(), [](const Car& car) { return car->CurrentPerformanceIndex(); });
  for (const Car& car : cars)
    while (car->CanCarBeUpgraded() && DUpgradeData::GetUpgradeCost(car->DCar(), car->GetUpgradeLevel()) <= User().Cash())
      if (!Did(Ask([&](auto callback) { car->UpgradeCarCashAndCards(car->GetUpgradeLevel(), callback); }), "upgrading a car"))
        return;
}

// Buys cards with spare cash, and cases with gold.
void LongPlayer::Buy() {
  UserStoreData& store = User().StoreData();
  Ask([&](auto callback) { store.RefreshStoreIfRequired(callback); });
  for (const auto& card : std::vector(store.Cards())) {
    if (User().GarageData().IsAnyCarUpgradeable() || card->IsPurchased || card->Cost.Type != eCurrencyType::Cash ||
        card->Cost.Value * 3 > User().Cash())
      continue;
    Did(Ask([&](auto callback) { store.PurchaseUpgrade(card, card->ID, card->Cost.Type, card->Cost.Value, callback); }),
        "buying cards");
  }
  const auto cases = store.Cases();
  for (size_t i = cases.size(); i-- > 0;)
    if (cases[i]->Cost.Type == eCurrencyType::Gold && cases[i]->Cost.Value <= User().Gold() && cases[i]->Case) {
      Did(Ask([&](auto callback) {
        User().CaseData().GetCaseFromServer(cases[i]->Case, cases[i]->Cost.Type, cases[i]->Cost.Value, callback);
      }),
          "buying a case");
      return Collect();
    }
}

// ---- racing

// Chooses among the cars that the race's list recommends. Repairs a damaged one if that is cheap.
bool LongPlayer::ChooseCar(Row<DGameMode> mode, Row<DRace> race, bool isForVersus) {
  mode->SelectCar(nullptr);
  if (!race->carOverride.empty()) return true;
  std::vector<Car> cars;
  const auto event = User().ProgressData().GetEventInfo<LiveEventInfo>(mode);
  const CarFilter filter = event ? CarFilters::Create(event.get()) : CarFilters::Create(race);
  for (auto& [guid, car] : User().GarageData().StoredCars()) {
    mode->SelectCar(car);
    if (isForVersus || (filter->Match(car->DCar()) && mode->IsSelectedCarValid(race))) cars.push_back(car);
  }
  std::ranges::sort(cars, std::greater(), [&](const Car& car) { return race->GetCarScore(car->DCar()); });
  if (cars.size() > 3) cars.resize(3);
  for (const Car& car : cars) {
    if (!car->IsCarDrivable() && car->RepairCost() * 5 < User().Cash())
      Did(Ask([&](auto callback) { car->InstantRepairCar(callback); }), "repairing a car");
    if (!car->IsCarDrivable()) continue;
    mode->SelectCar(car);
    return !mode->IsRaceLockedByPI(race);
  }
  mode->SelectCar(nullptr);
  return false;
}

void LongPlayer::Count(Row<DRace> race) {
  auto& stats = Data_Gameplay::StatsTracking();
  StatsTrackingManager& counted = GameEngine::StatsTracking();
  counted = {};
  for (auto [stat, least, most] : {std::tuple{stats.DriftTime(), 8.f, 25.f}, {stats.AirTime(), 2.f, 8.f},
           {stats.BoostTime(), 10.f, 40.f}, {stats.DistanceDriven(), 2500.f, 4500.f}, {stats.Destruction(), 5.f, 30.f},
           {stats.DriveTime(), 60.f, 100.f}, {stats.CloseCalls(), 3.f, 15.f}})
    counted.SetStat(stat, dice.Range(least, most));
  const int takedowns = race->IsModeTakedown() ? race->requiredTakedowns
      : race->IsModeEndlessTakedown()          ? dice.Range(8, 25)
                                               : dice.Range(0, 4);
  counted.SetStat(stats.Takedowns(), float(takedowns));
  for (int i = 0; i < takedowns; ++i) LevelGoalCheck::RegisterTakedown();
  if (race->IsModeAirtime()) counted.SetStat(stats.AirTime(), race->requiredAirTime + 1);
  if (race->IsModeDestruction()) counted.SetStat(stats.Destruction(), float(race->destructionTarget) + 1);
  if (race->IsModeEndless()) CountRun(race, race->IsModeEndlessTakedown() ? takedowns : dice.Range(3, 9));
}

// Sets the checkpoints or takedowns of an endless race, and collects their cash.
void LongPlayer::CountRun(Row<DRace> race, int times) {
  UserProgressData& progress = User().ProgressData();
  const auto scores = MakeShared<TakedownScores>();
  LevelGoalCheck::EndlessTakedownScores = scores;
  const std::vector<int> cash =
      race->endlessTakedownMode ? race->endlessTakedownMode->cashStandardTarget : progress.GetCheckpointCash();
  for (int i = 0; i < times && !cash.empty(); ++i) {
    const int paid = cash[std::min(size_t(i), cash.size() - 1)];
    const Row<DTakedown> style = Data_Gameplay::Takedowns().Random();
    if (race->IsModeEndlessTakedown())
      scores->RecordTakedown({.SourceCar = road->player,
          .TargetCar = road->player,
          .TakedownStyles = {{style, 100, paid}},
          .StreakCount = i % 4,
          .StreakPoints = 50 * (i % 4),
          .BasePoints = 100,
          .TotalCash = paid});
    else LevelGoalCheck::RegisterCheckpoint();
    progress.TryAwardRaceCash(paid, "a run");
  }
}

bool LongPlayer::Race(Row<DGameMode> mode, Row<DRace> race) {
  UserProgressData& progress = User().ProgressData();
  const Ref<KovraEngine::DriftCar> driven = road->player;
  ++racesToday;
  LevelGoalCheck::SetGoalParams(race);
  if (!Did(Ask([&](auto callback) { mode->StartRace(callback); }), ("starting " + race->id).c_str())) return false;
  if (race->RefreshedIdealPI()) race->SetupOpponents();      // as at every start of a race
  static constexpr float chances[] = {.95f, .8f, .6f, .3f};  // from Easy to Extreme
  const bool won = dice.Value() < chances[int(race->CalculateDifficulty())];
  const int place = won ? 1 : dice.Range(2, 5);
  Count(race);
  LevelGoalCheck::ReachedNode("", place);
  LevelGoalCheck::SetLastRaceResult(won ? ENUM_RaceResultType::Won : ENUM_RaceResultType::Failed);
  const auto car = mode->GetPlayerCarData(race);
  driven->SetFullHealth();
  driven->AddHealth(-100 * (car ? car->Damage() : 0) - dice.Range(2.f, 14.f));
  driven->FinishPosition = place - 1;
  driven->DidCrash = false;
  driven->SetForceFinishedLaptime(dice.Range(60.f, 90.f));
  GameEngine::lastPlayerPosition = dice.Range(3000, 12000);
  if (!Did(Ask([&](auto callback) { road->level->StartRoutine(mode->SetRaceFinishedAsync(won, false, callback)); }),
          ("ending " + race->id).c_str()))
    return false;

  int cash = 0;
  std::string text;
  const eGameMode kind = mode->GameMode();
  if ((LevelGoalCheck::DidWinRace() || kind == eGameMode::Versus) && kind != eGameMode::ChainEvent) {
    for (auto& [stat, result] : GameEngine::StatsTracking().GetFormattedRaceStats()) cash += result.cash;
    if (kind != eGameMode::Challenge) {
      int bonus = 0;
      mode->GetRaceBonuses(race, bonus, text, progress.wasLastRaceFirstWin);
      cash += bonus;
    }
    Did(Ask([&](auto callback) {
      User().InventoryData().SendRewardsToServer(Data_Common::CurrencyRewards().Cash(), cash, callback);
    }),
        "sending cash");
  }
  mode->ClearCurrentRaceData(race);
  return LevelGoalCheck::DidWinRace();
}

LongPlayer::Outcome LongPlayer::Drive(Mission mission) {
  const Row<DMission> row = mission->Mission();
  UserProgressData& progress = User().ProgressData();
  progress.currentMission = mission;
  if (row->MissionType == DMission::eMissionType::RaceMission) {
    row->SetMissionParameters(mission);
    row->race->SetAsCurrentRace();
    if (!ChooseCar(row, row->race)) return Outcome::NoCar;
    const std::string difficulty(EnumNames<DRace::eRaceDifficulty>::Of(row->race->CalculateDifficulty()));
    why[row->id] =
        difficulty + " with " + std::to_string(row->GetPlayerCarPI(row->race)) + " for " + std::to_string(row->race->GetIdealPI());
    if (const Car car = row->GetPlayerCarData(row->race); row->IsStoryMission() && known.insert(row->id).second)
      news.push_back("story\t" + row->race->id + "\t" + std::to_string(mission->Difficulty()) + "\t" +
          (car ? car->CarID() : row->race->carOverride) + "\t" +
          std::to_string(car ? car->GetUpgradeLevel() : row->race->carOverrideUpgrade) + "\t" + difficulty);
    return Race(row, row->race) ? Outcome::Won : Outcome::Lost;
  }
  if (row->MissionType == DMission::eMissionType::GameModeMission && mission->RestrictedGameMode()) {
    const Row<DGameMode> mode = mission->RestrictedGameMode();
    why[row->id] = "mode " + mode->id + " " + std::to_string(mission->Progress()) + "/" + std::to_string(mission->Required());
    return mode->GameMode() == eGameMode::Versus ? DriveVersus() : DriveChallenge(mode);
  }
  why[row->id] = "goal " + std::to_string(mission->Progress()) + "/" + std::to_string(mission->Required());
  progress.currentMission = nullptr;
  return Outcome::Lost;
}

void LongPlayer::DriveMissions() {
  const int before = racesToday;
  for (size_t slot = 0; slot < User().MissionsData().GetMissions().size(); ++slot) {
    for (int tries = 0; tries < 2 && racesToday - before < racesAVisit; ++tries) {
      const Mission mission = User().MissionsData().GetMissions()[slot];
      if (!mission || mission->IsClaimed() || mission->IsComplete()) break;
      const std::string id = mission->Mission()->id;
      if (since[slot].first != id) since[slot] = {id, day};
      const Outcome outcome = Drive(mission);
      if (outcome == Outcome::NoCar) why[id] = "no car may drive it, or all are damaged";
      SkipWhatLasts(mission, since[slot].second);
      if (outcome == Outcome::NoCar) break;
    }
    Collect();
  }
  User().ProgressData().currentMission = nullptr;
}

void LongPlayer::SkipWhatLasts(Mission mission, int first) {
  UserMissionsData& missions = User().MissionsData();
  if (mission->IsComplete() || day - first < 3) return;
  const std::string id = mission->Mission()->id;
  if (!complaints["mission " + id + std::to_string(first)]++)
    news.push_back("STANDS since day " + std::to_string(first) + ": " + id + ", " + why[id]);
  if (missions.IsSkipFree() && !mission->Mission()->IsStoryMission())
    Did(Ask([&](auto callback) { missions.SpendMissionSkip(mission, callback); }), "skipping a mission");
}

LongPlayer::Outcome LongPlayer::DriveVersus() {
  const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
  const auto versus = User().ProgressData().GetVersusInfo(mode);
  if (!versus) return Outcome::NoCar;
  versus->SetInitialVersusRace();
  const Row<DRace> race = versus->Race();
  if (!race || !ChooseCar(mode, race, true)) return Outcome::NoCar;
  if (!Did(Ask([&](auto callback) { versus->LoadVersusOpponents(callback); }), "finding opponents")) return Outcome::NoCar;
  mode->SetAsCurrent(race);
  return Race(mode, race) ? Outcome::Won : Outcome::Lost;
}

LongPlayer::Outcome LongPlayer::DriveChallenge(Row<DGameMode> mode) {
  UserProgressData& progress = User().ProgressData();
  const auto challenge = progress.GetChallengeInfo(mode);
  const Row<DRace> race = challenge ? challenge->Race() : nullptr;
  if (!race) return Outcome::NoCar;
  race->SetAsCurrentRace();
  if (!ChooseCar(mode, race)) return Outcome::NoCar;
  return Race(mode, race) ? Outcome::Won : Outcome::Lost;
}

// Drives the first open event to its end.
void LongPlayer::DriveChain() {
  UserProgressData& progress = User().ProgressData();
  const auto next = [&]() -> Shared<ChainEventInfo> {
    for (auto& [id, event] : progress.GetEventsOfType(eGameMode::ChainEvent)) {
      const auto chain = std::dynamic_pointer_cast<ChainEventInfo>(event);
      if (chain && (chain->HasEnteredEvent() || (chain->IsInProgress() && chain->State() == ChainEventInfo::EventState::Open)))
        return chain;
    }
    return nullptr;
  };
  Shared<ChainEventInfo> chain = next();
  if (!chain || chain->IsRestrictedByGaragePower()) return;
  const std::string id = chain->ID();
  if (!chain->HasEnteredEvent() &&
      (chain->EntryCost() > User().Gold() || !Did(Ask([&](auto callback) { chain->Join(callback); }), "joining a chain event")))
    return;
  for (int races = 0; races < 8 && (chain = next()) && chain->GetNextRace(); ++races) {
    const Row<DRace> race = chain->GetNextRace().Get();
    const Row<DGameMode> mode = chain->GameMode();
    race->SetAsCurrentRace();
    if (!ChooseCar(mode, race)) return news.push_back("no car for " + race->id);
    Race(mode, race);
  }
  if ((chain = next()) && chain->HasPrize()) {
    Did(Ask([&](auto callback) { chain->Claim(callback); }), "claiming a chain event");
    Collect();
  }
}

// Drives a few races of each running series, in the car on loan.
void LongPlayer::DriveSeries() {
  UserProgressData& progress = User().ProgressData();
  std::vector<Row<DGameMode>> modes;
  for (auto& [id, event] : progress.GetEventsOfType(eGameMode::SpecialEvent)) modes.push_back(event->GameMode());
  for (Row<DGameMode> mode : modes) {
    const auto series = [&] { return progress.GetSpecialEventInfo(mode); };
    if (series()->IsInProgress() && !series()->HasEnteredEvent())
      if (!Did(Ask([&](auto callback) { series()->SetupSpecialEventCar(callback); }), "borrowing a car")) continue;
    for (int races = 0; races < 4 && series(); ++races) {
      if (series()->ClaimableCase()) {
        series()->ClaimCase();
        world::Play(1);
        if (series()->ClaimableCase()) news.push_back("FAILED: claiming a series' case");
        Collect();
        Ask([&](auto callback) { progress.RefreshLiveEvents(callback); });
      }
      const Car car = series() ? series()->Car() : nullptr;
      const Row<DRace> race = series() && series()->IsInProgress() ? series()->CurrentRace() : nullptr;
      if (!car || !race || !series()->IsRoundAvailable(series()->CurrentRound())) break;
      if (!car->IsCarDrivable() && car->RepairCost() * 5 < User().Cash())
        Did(Ask([&](auto callback) { car->InstantRepairCar(callback); }), "repairing a lent car");
      if (!car->IsCarDrivable()) break;
      race->SetAsCurrentRace();
      if (Race(mode, race) && known.insert(race->id).second && series())
        news.push_back("series " + race->id + ", " + std::to_string(series()->GetTotalProgress()) + " of " +
            std::to_string(series()->GetRacesTotal()));
    }
    if (series()) {
      series()->CheckEndEventConditions();
      world::Play(1);
    }
  }
}
