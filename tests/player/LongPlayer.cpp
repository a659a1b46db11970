#include "tests/player/LongPlayer.h"
#include <filesystem>
#include <sstream>
#include "engine/core/Program.h"
#include "engine/interface/Template.h"
#include "engine/storage/Files.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/races/DLevel.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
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

LongPlayer::LongPlayer(int seed, bool watchesAdverts) : random(seed), watchesAdverts(watchesAdverts) {
  server.Start(0, Files::DataFolder());
}
LongPlayer::~LongPlayer() = default;

// Returns pending, which CheckAnswer reports as a failure, if the server doesn't answer.
template <class F> int LongPlayer::AwaitAnswer(F request) {
  constexpr int pending = -1000;
  const auto error = std::make_shared<int>(pending);
  request(delegateLoaded(Then([error](Row<DServerCall>, int code) { *error = code; })));
  world::Await([&] { return *error != pending; }, 10);
  return *error;
}

bool LongPlayer::CheckAnswer(int error, const char* action) {
  if (error != ErrorCode::SUCCESS) news.push_back(std::string("FAILED: ") + action + " with " + std::to_string(error));
  return error == ErrorCode::SUCCESS;
}

// ---- days

void LongPlayer::PlayADay() {
  ++day;
  racesToday = 0;
  news.clear();
  for (int visit = 0; visit < visitsADay; ++visit) {
    PlayVisit();
    progressLine = DescribeProgress();
    Quit();
    server.PassTime(visit + 1 < visitsADay ? 5 * 3600 : 14 * 3600);
  }
  for (auto& line : logged.lines)
    if (!line.starts_with("warning: ") && !line.starts_with("error: ")) line.clear();
  for (auto& line : logged.lines) {
    if (line.empty()) continue;
    if (!messageCounts.contains(line)) news.push_back(line);
    ++messageCounts[line];
  }
  logged.lines.clear();
}

void LongPlayer::Quit() {
  world::Play(2);  // for the last server calls
  bench.reset();
  InvokeAll<&Component::AtQuit>();
  Reset();
  Program::isQuitting = false;
}

void LongPlayer::PlayVisit() {
  Storage::ServerSettings().SetServerURL(server.Address());
  bench = std::make_unique<RaceBench>();
  Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>()->SetEnabled(false);  // only popups, since the screens would run as well
  bench->AddPlayer("civic");
  bench->race->SetEnabled(false);  // no car drives
  if (!CheckAnswer(AwaitAnswer([](auto callback) { User().InitUserAndServer(callback); }), "signing in")) return;
  AwaitAnswer([](auto callback) { User().ProgressData().RefreshLiveEvents(callback); });
  CollectRewards();
  UpgradeCars();
  BuyOffers();
  const int previousRaces = racesToday;
  DriveMissions();
  if (day % 2) DriveChain();
  DriveSeries();
  for (auto& mode : {Data_Gameplay::Challenges().Daily_Distance(), Data_Gameplay::Challenges().Daily_Takedown()})
    if (const auto challenge = User().ProgressData().GetChallengeInfo(mode); challenge && challenge->CanEarnCash())
      DriveChallenge(mode);
  while (racesToday - previousRaces < racesAVisit && DriveVersus() != Outcome::NoCar) {
    CollectRewards();
    UpgradeCars();
  }
  CollectRewards();
  UpgradeCars();
  ReportNewPossessions();
}

void LongPlayer::ReportNewPossessions() {
  for (auto& [guid, car] : User().GarageData().StoredCars())
    if (reportedIds.insert(car->CarID()).second) news.push_back("car " + car->CarID());
  for (Row<DMissionArc> arc : Data_Missions::MissionArcs())
    if (const int chapter = User().MissionsData().GetMissionArcChapter(arc);
        reportedIds.insert(arc->id + std::to_string(chapter)).second)
      news.push_back(arc->id + " chapter " + std::to_string(chapter + 1));
  if (const auto versus = User().ProgressData().GetVersusInfo(Data_Gameplay::Versus().Versus_4p());
      versus && reportedIds.insert(versus->TierID()).second)
    news.push_back(versus->TierID());
}

std::string LongPlayer::ProgressColumns() {
  return "day\tlevel\tcars\tupgrades\tbest\tcash\tgold\tcards\tstars\tpoints\tmissions\tcampaign\tinfluencers\tdifficulty\t"
         "profile kB\tserver kB";
}

static int64_t Kilobytes(const char* name) {
  std::error_code error;  // a file is missing for a moment while it is replaced
  const auto size = std::filesystem::file_size(Files::DataFolder() + name, error);
  return error ? -1 : int64_t(size) / 1024;
}

std::string LongPlayer::DescribeProgress() const {
  int bestPI = 0, upgrades = 0, cards = 0;
  for (auto& [guid, car] : User().GarageData().StoredCars()) {
    bestPI = std::max(bestPI, car->CurrentPerformanceIndex());
    upgrades += car->GetUpgradeLevel();
    cards += User().InventoryData().GetNumberOfCarCards(car->DCar());
  }
  const auto versus = User().ProgressData().GetVersusInfo(Data_Gameplay::Versus().Versus_4p());
  const UserMissionsData& missions = User().MissionsData();
  const auto chapterOf = [&](Row<DMissionArc> arc) {
    return std::to_string(missions.GetMissionArcChapter(arc) + 1) + "." + std::to_string(missions.GetMissionArcProgress(arc) + 1);
  };
  float maxDifficulty = 0;
  for (const Mission& mission : missions.GetMissions())
    if (mission) maxDifficulty = std::max(maxDifficulty, mission->Difficulty());
  std::ostringstream line;
  line << day << '\t' << User().RawLevel() << '\t' << User().GarageData().StoredCars().size() << '\t' << upgrades << '\t' << bestPI
       << '\t' << User().Cash() << '\t' << User().Gold() << '\t' << cards << '\t' << User().Stars() << '\t'
       << (versus ? versus->Score() : -1) << '\t' << missions.TotalMissionsCleared() << '\t'
       << chapterOf(Data_Missions::MissionArcs().Campaign()) << '\t' << chapterOf(Data_Missions::MissionArcs().Influencers())
       << '\t' << maxDifficulty << '\t' << Kilobytes("/settings.json") << '\t' << Kilobytes("/server.db");
  return line.str();
}

// ---- between races

void LongPlayer::CollectRewards() {
  ClaimMissions();
  for (int i = 0; i < 50 && (OpenCases() || ClaimPrizes()); ++i) {}
  if (User().CaseData().AreAnyInstantCasesPending() || User().IsLevelUpPending())
    news.push_back("FAILED: cases or levels without end");
}

// Returns true if there may be more to open.
bool LongPlayer::OpenCases() {
  UserCaseData& cases = User().CaseData();
  if (User().IsLevelUpPending()) return CheckAnswer(AwaitAnswer([](auto callback) { User().LevelUp(callback); }), "levelling up");
  if (const auto pending = cases.GetNextPendingInstantCase())
    return CheckAnswer(AwaitAnswer([&](auto callback) { cases.ClaimInstantCase(pending, callback); }), "opening an instant case") &&
        DrawBonusCard();
  cases.ClearGeneratedCase();
  for (int slot = 0; slot < UserCaseData::CaseSlotsMax; ++slot)
    if (cases.IsSlotClaimable(slot))
      return CheckAnswer(AwaitAnswer([&](auto callback) { cases.AttemptToClaimSlot(slot, callback); }), "opening a case") &&
          DrawBonusCard();
  if (const auto pending = cases.GetNextPendingSlotCase()) {
    if (cases.AreAllCaseSlotsFull())
      return CheckAnswer(AwaitAnswer([&](auto callback) { cases.DiscardExcessSlotCases(callback); }), "leaving a case");
    return CheckAnswer(AwaitAnswer([&](auto callback) { cases.SetCaseInSlot(pending, callback); }), "putting a case into its slot");
  }
  for (int slot = 0; slot < UserCaseData::CaseSlotsMax && !cases.IsAnySlotCaseActive(); ++slot)
    if (cases.IsSlotFilled(slot))
      return CheckAnswer(AwaitAnswer([&](auto callback) { cases.ActivateCaseSlot(slot, callback); }), "starting a case");
  return cases.IsMissionCaseClaimable() &&
      CheckAnswer(AwaitAnswer([&](auto callback) { cases.SetMissionCaseAsPending(callback); }), "getting a case for stars");
}

bool LongPlayer::ClaimPrizes() {
  UserGiftsData& gifts = User().GiftsData();
  AwaitAnswer([&](auto callback) { gifts.RefreshFreeGiftsIfRequired(callback); });
  if (gifts.CurrentGifts() && gifts.IsNextGiftClaimable())
    return CheckAnswer(AwaitAnswer([&](auto callback) { gifts.ClaimFreeGift(gifts.NextGiftSlot(), callback); }), "claiming a gift");
  if (const auto prize = User().GetNextPrize(); prize && prize->GetPrize())
    return CheckAnswer(AwaitAnswer([&](auto callback) {
      User().CaseData().SetCaseFromPrizeAsPending(prize->PrizeID, prize->GetPrize(), callback);
    }),
        "claiming a prize");
  const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
  const auto versus = User().ProgressData().GetVersusInfo(mode);
  const Row<DVersusLeague> league = versus ? versus->PendingPrizeLeague() : nullptr;
  const Row<DCase> prize = league ? DCase::GetCase(league->prizeCaseType) : nullptr;
  if (!prize ||
      !CheckAnswer(AwaitAnswer([&](auto callback) { User().CaseData().SetCaseAsPending(prize, mode->id, callback); }),
          "claiming a league's prize"))
    return false;
  versus->ClaimedPendingPrizeLeague();
  return true;
}

void LongPlayer::ClaimMissions() {
  UserMissionsData& missions = User().MissionsData();
  for (const Mission& mission : missions.GetAllUnclaimedMissions())
    CheckAnswer(AwaitAnswer([&](auto callback) { missions.ClaimMission(mission, callback); }), "claiming a mission");
  CheckAnswer(AwaitAnswer([&](auto callback) { missions.UpdateMissions(callback); }), "getting missions");
}

// Upgrades the strongest cars first, as long as there is cash.
void LongPlayer::UpgradeCars() {
  std::vector<Car> cars;
  for (auto& [guid, car] : User().GarageData().StoredCars()) cars.push_back(car);
  std::ranges::sort(cars, std::greater(), [](const Car& car) { return car->CurrentPerformanceIndex(); });
  for (const Car& car : cars)
    while (car->CanCarBeUpgraded() && DUpgradeData::GetUpgradeCost(car->DCar(), car->GetUpgradeLevel()) <= User().Cash())
      if (!CheckAnswer(AwaitAnswer([&](auto callback) { car->UpgradeCarCashAndCards(car->GetUpgradeLevel(), callback); }),
              "upgrading a car"))
        return;
}

// Buys cards with spare cash, and cases with gold.
void LongPlayer::BuyOffers() {
  UserStoreData& store = User().StoreData();
  AwaitAnswer([&](auto callback) { store.RefreshStoreIfRequired(callback); });
  for (const auto& card : std::vector(store.Cards())) {
    if (User().GarageData().IsAnyCarUpgradeable() || card->IsPurchased || card->Cost.Type != eCurrencyType::Cash ||
        card->Cost.Value * 3 > User().Cash())
      continue;
    CheckAnswer(
        AwaitAnswer([&](auto callback) { store.PurchaseUpgrade(card, card->ID, card->Cost.Type, card->Cost.Value, callback); }),
        "buying cards");
  }
  const auto cases = store.Cases();
  for (size_t i = cases.size(); i-- > 0;)
    if (cases[i]->Cost.Type == eCurrencyType::Gold && cases[i]->Cost.Value <= User().Gold() && cases[i]->Case) {
      CheckAnswer(AwaitAnswer([&](auto callback) {
        User().CaseData().GetCaseFromServer(cases[i]->Case, cases[i]->Cost.Type, cases[i]->Cost.Value, callback);
      }),
          "buying a case");
      return CollectRewards();
    }
}

// ---- adverts

void LongPlayer::TripleCash(eGameMode mode, int cash) {
  if (!watchesAdverts) return;
  UserData& user = User();
  CheckAnswer(AwaitAnswer([&](auto callback) {
    if (mode != eGameMode::ChainEvent)
      return user.InventoryData().SendRewardsToServer(Data_Common::CurrencyRewards().Cash(), 2 * cash, callback);
    Data_Common::ServerCalls().raceReward()->Call({user.ProgressData().previousRaceServerID}, callback);
  }),
      "tripling cash");
}

bool LongPlayer::DrawBonusCard() {
  if (!watchesAdverts) return true;
  const Row<DCar> car = DRewardable::FindRandomRewardableOfRarity(eRarity::Random, DCar::GetAllOwnedCars());
  return CheckAnswer(
      AwaitAnswer([&](auto callback) { User().InventoryData().SendRewardsToServer(Row<DRewardable>(car.Get()), 1, callback); }),
      "getting a bonus card");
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
      CheckAnswer(AwaitAnswer([&](auto callback) { car->InstantRepairCar(callback); }), "repairing a car");
    if (!car->IsCarDrivable()) continue;
    mode->SelectCar(car);
    return !mode->IsRaceLockedByPI(race);
  }
  mode->SelectCar(nullptr);
  return false;
}

void LongPlayer::SetRaceStats(Row<DRace> race) {
  auto& stats = Data_Gameplay::StatsTracking();
  StatsTrackingManager& tracker = GameEngine::StatsTracking();
  tracker = {};
  for (auto [stat, min, max] : {std::tuple{stats.DriftTime(), 8.f, 25.f}, {stats.AirTime(), 2.f, 8.f},
           {stats.BoostTime(), 10.f, 40.f}, {stats.DistanceDriven(), 2500.f, 4500.f}, {stats.Destruction(), 5.f, 30.f},
           {stats.DriveTime(), 60.f, 100.f}, {stats.CloseCalls(), 3.f, 15.f}})
    tracker.SetStat(stat, random.Range(min, max));
  int takedowns = 0;
  if (race->IsModeTakedown()) takedowns = race->requiredTakedowns;
  else if (race->IsModeEndlessTakedown()) takedowns = random.Range(8, 25);
  else takedowns = random.Range(0, 4);
  tracker.SetStat(stats.Takedowns(), float(takedowns));
  for (int i = 0; i < takedowns; ++i) LevelGoalCheck::RegisterTakedown();
  if (race->IsModeAirtime()) tracker.SetStat(stats.AirTime(), race->requiredAirTime + 1);
  if (race->IsModeDestruction()) tracker.SetStat(stats.Destruction(), float(race->destructionTarget) + 1);
  if (race->IsModeEndless()) SetEndlessRunResults(race, race->IsModeEndlessTakedown() ? takedowns : random.Range(3, 9));
}

// Sets the checkpoints or takedowns of an endless race, and collects their cash.
void LongPlayer::SetEndlessRunResults(Row<DRace> race, int count) {
  UserProgressData& progress = User().ProgressData();
  const auto scores = MakeShared<TakedownScores>();
  LevelGoalCheck::EndlessTakedownScores = scores;
  const std::vector<int> cash =
      race->endlessTakedownMode ? race->endlessTakedownMode->cashStandardTarget : progress.GetCheckpointCash();
  for (int i = 0; i < count && !cash.empty(); ++i) {
    const int paid = cash[std::min(size_t(i), cash.size() - 1)];
    const Row<DTakedown> style = Data_Gameplay::Takedowns().Random();
    if (race->IsModeEndlessTakedown())
      scores->RecordTakedown({.SourceCar = bench->player,
          .TargetCar = bench->player,
          .TakedownStyles = {{style, 100, paid}},
          .StreakCount = i % 4,
          .StreakPoints = 50 * (i % 4),
          .BasePoints = 100,
          .TotalCash = paid});
    else LevelGoalCheck::RegisterCheckpoint();
    progress.TryAwardRaceCash(paid, "a run");
  }
}

bool LongPlayer::SimulateRace(Row<DGameMode> mode, Row<DRace> race) {
  const Ref<KovraEngine::DriftCar> playerCar = bench->player;
  ++racesToday;
  LevelGoalCheck::SetGoalParams(race);
  if (!CheckAnswer(AwaitAnswer([&](auto callback) { mode->StartRace(callback); }), ("starting " + race->id).c_str())) return false;
  if (race->RefreshedIdealPI()) race->SetupOpponents();      // as at every start of a race
  static constexpr float chances[] = {.95f, .8f, .6f, .3f};  // from Easy to Extreme
  const bool won = random.Value() < chances[int(race->CalculateDifficulty())];
  const int place = won ? 1 : random.Range(2, 5);
  SetRaceStats(race);
  LevelGoalCheck::ReachedNode("", place);
  LevelGoalCheck::SetLastRaceResult(won ? ENUM_RaceResultType::Won : ENUM_RaceResultType::Failed);
  const auto car = mode->GetPlayerCarData(race);
  playerCar->SetFullHealth();
  playerCar->AddHealth(-100 * (car ? car->Damage() : 0) - random.Range(2.f, 14.f));
  playerCar->FinishPosition = place - 1;
  playerCar->DidCrash = false;
  playerCar->OverrideLaptime(random.Range(60.f, 90.f));
  GameEngine::lastPlayerPosition = random.Range(3000, 12000);
  if (!CheckAnswer(
          AwaitAnswer([&](auto callback) { bench->level->StartRoutine(mode->SetRaceFinishedAsync(won, false, callback)); }),
          ("ending " + race->id).c_str()))
    return false;

  TripleCash(mode->GameMode(), EarnCash(mode, race));
  mode->ClearCurrentRaceData(race);
  return LevelGoalCheck::DidWinRace();
}

int LongPlayer::EarnCash(Row<DGameMode> mode, Row<DRace> race) {
  const eGameMode gameMode = mode->GameMode();
  const bool paysCash = gameMode != eGameMode::ChainEvent && (LevelGoalCheck::DidWinRace() || gameMode == eGameMode::Versus);
  if (!paysCash) return 0;
  const UserProgressData& progress = User().ProgressData();
  int cash = 0;
  for (auto& [stat, result] : GameEngine::StatsTracking().GetFormattedRaceStats()) cash += result.cash;
  if (gameMode != eGameMode::Challenge) {
    int bonus = 0;
    std::string text;  // for the results screen
    mode->GetRaceBonuses(race, bonus, text, progress.wasLastRaceFirstWin);
    cash += bonus;
  }
  CheckAnswer(AwaitAnswer([&](auto callback) {
    User().InventoryData().SendRewardsToServer(Data_Common::CurrencyRewards().Cash(), cash, callback);
  }),
      "sending cash");
  const auto challenge = progress.GetChallengeInfo(mode);
  return challenge ? cash + challenge->CashCapAwardedThisRace() : cash;
}

LongPlayer::Outcome LongPlayer::DriveMission(Mission mission) {
  const Row<DMission> missionRow = mission->Mission();
  UserProgressData& progress = User().ProgressData();
  progress.currentMission = mission;
  if (missionRow->MissionType == DMission::eMissionType::RaceMission) {
    missionRow->SetMissionParameters(mission);
    missionRow->race->SetAsCurrentRace();
    if (!ChooseCar(missionRow, missionRow->race)) return Outcome::NoCar;
    const std::string difficulty(EnumNames<DRace::eRaceDifficulty>::Of(missionRow->race->CalculateDifficulty()));
    obstacles[missionRow->id] = difficulty + " with " + std::to_string(missionRow->GetPlayerCarPI(missionRow->race)) + " for " +
        std::to_string(missionRow->race->GetIdealPI());
    if (missionRow->IsStoryMission() && reportedIds.insert(missionRow->id).second) {
      const Car car = missionRow->GetPlayerCarData(missionRow->race);
      const std::string carId = car ? car->CarID() : missionRow->race->carOverride;
      const int upgradeLevel = car ? car->GetUpgradeLevel() : missionRow->race->carOverrideUpgrade;
      news.push_back("story\t" + missionRow->race->id + "\t" + std::to_string(mission->Difficulty()) + "\t" + carId + "\t" +
          std::to_string(upgradeLevel) + "\t" + difficulty);
    }
    return SimulateRace(missionRow, missionRow->race) ? Outcome::Won : Outcome::Lost;
  }
  if (missionRow->MissionType == DMission::eMissionType::GameModeMission && mission->RestrictedGameMode()) {
    const Row<DGameMode> mode = mission->RestrictedGameMode();
    obstacles[missionRow->id] =
        "mode " + mode->id + " " + std::to_string(mission->Progress()) + "/" + std::to_string(mission->Required());
    return mode->GameMode() == eGameMode::Versus ? DriveVersus() : DriveChallenge(mode);
  }
  obstacles[missionRow->id] = "goal " + std::to_string(mission->Progress()) + "/" + std::to_string(mission->Required());
  progress.currentMission = nullptr;
  return Outcome::Lost;
}

void LongPlayer::DriveMissions() {
  const int previousRaces = racesToday;
  for (size_t slot = 0; slot < User().MissionsData().GetMissions().size(); ++slot) {
    for (int tries = 0; tries < 2 && racesToday - previousRaces < racesAVisit; ++tries) {
      const Mission mission = User().MissionsData().GetMissions()[slot];
      if (!mission || mission->IsClaimed() || mission->IsComplete()) break;
      const std::string id = mission->Mission()->id;
      if (missionStarts[slot].first != id) missionStarts[slot] = {id, day};
      const Outcome outcome = DriveMission(mission);
      if (outcome == Outcome::NoCar) obstacles[id] = "no car may drive it, or all are damaged";
      SkipStuckMission(mission, missionStarts[slot].second);
      if (outcome == Outcome::NoCar) break;
    }
    CollectRewards();
  }
  User().ProgressData().currentMission = nullptr;
}

void LongPlayer::SkipStuckMission(Mission mission, int startDay) {
  UserMissionsData& missions = User().MissionsData();
  if (mission->IsComplete() || day - startDay < 3) return;
  const std::string id = mission->Mission()->id;
  int& reports = messageCounts["mission " + id + std::to_string(startDay)];
  if (reports == 0) news.push_back("STANDS since day " + std::to_string(startDay) + ": " + id + ", " + obstacles[id]);
  ++reports;
  if (missions.IsSkipFree() && !mission->Mission()->IsStoryMission())
    CheckAnswer(AwaitAnswer([&](auto callback) { missions.SpendMissionSkip(mission, callback); }), "skipping a mission");
}

LongPlayer::Outcome LongPlayer::DriveVersus() {
  const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
  const auto versus = User().ProgressData().GetVersusInfo(mode);
  if (!versus) return Outcome::NoCar;
  versus->SetInitialVersusRace();
  const Row<DRace> race = versus->Race();
  if (!race || !ChooseCar(mode, race, true)) return Outcome::NoCar;
  if (!CheckAnswer(AwaitAnswer([&](auto callback) { versus->LoadVersusOpponents(callback); }), "finding opponents"))
    return Outcome::NoCar;
  mode->SetAsCurrent(race);
  return SimulateRace(mode, race) ? Outcome::Won : Outcome::Lost;
}

LongPlayer::Outcome LongPlayer::DriveChallenge(Row<DGameMode> mode) {
  UserProgressData& progress = User().ProgressData();
  const auto challenge = progress.GetChallengeInfo(mode);
  const Row<DRace> race = challenge ? challenge->Race() : nullptr;
  if (!race) return Outcome::NoCar;
  race->SetAsCurrentRace();
  if (!ChooseCar(mode, race)) return Outcome::NoCar;
  return SimulateRace(mode, race) ? Outcome::Won : Outcome::Lost;
}

// Drives the first open event to its end.
void LongPlayer::DriveChain() {
  UserProgressData& progress = User().ProgressData();
  const auto findChain = [&]() -> Shared<ChainEventInfo> {
    for (auto& [id, event] : progress.GetEventsOfType(eGameMode::ChainEvent)) {
      const auto chain = std::dynamic_pointer_cast<ChainEventInfo>(event);
      if (chain && (chain->HasEnteredEvent() || (chain->IsInProgress() && chain->State() == ChainEventInfo::EventState::Open)))
        return chain;
    }
    return nullptr;
  };
  Shared<ChainEventInfo> chain = findChain();
  if (!chain || chain->IsRestrictedByGaragePower()) return;
  const std::string id = chain->ID();
  if (!chain->HasEnteredEvent() &&
      (chain->EntryCost() > User().Gold() ||
          !CheckAnswer(AwaitAnswer([&](auto callback) { chain->Join(callback); }), "joining a chain event")))
    return;
  for (int races = 0; races < 8; ++races) {
    chain = findChain();
    if (!chain || !chain->GetNextRace()) break;
    const Row<DRace> race = chain->GetNextRace().Get();
    const Row<DGameMode> mode = chain->GameMode();
    race->SetAsCurrentRace();
    if (!ChooseCar(mode, race)) return news.push_back("no car for " + race->id);
    SimulateRace(mode, race);
  }
  chain = findChain();
  if (chain && chain->HasPrize()) {
    CheckAnswer(AwaitAnswer([&](auto callback) { chain->Claim(callback); }), "claiming a chain event");
    CollectRewards();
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
      if (!CheckAnswer(AwaitAnswer([&](auto callback) { series()->SetupSpecialEventCar(callback); }), "borrowing a car")) continue;
    for (int races = 0; races < 4 && series(); ++races) {
      if (series()->ClaimableCase()) {
        series()->ClaimCase();
        world::Play(1);
        if (series()->ClaimableCase()) news.push_back("FAILED: claiming a series' case");
        CollectRewards();
        AwaitAnswer([&](auto callback) { progress.RefreshLiveEvents(callback); });
      }
      const Car car = series() ? series()->Car() : nullptr;
      const Row<DRace> race = series() && series()->IsInProgress() ? series()->CurrentRace() : nullptr;
      if (!car || !race || !series()->IsRoundAvailable(series()->CurrentRound())) break;
      if (!car->IsCarDrivable() && car->RepairCost() * 5 < User().Cash())
        CheckAnswer(AwaitAnswer([&](auto callback) { car->InstantRepairCar(callback); }), "repairing a lent car");
      if (!car->IsCarDrivable()) break;
      race->SetAsCurrentRace();
      if (SimulateRace(mode, race) && reportedIds.insert(race->id).second && series())
        news.push_back("series " + race->id + ", " + std::to_string(series()->GetTotalProgress()) + " of " +
            std::to_string(series()->GetRacesTotal()));
    }
    if (series()) {
      series()->CheckEndEventConditions();
      world::Play(1);
    }
  }
}
