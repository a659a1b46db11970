/*
 * Plays the simulated days: in each of three visits the player signs in, collects and spends,
 * drives races and quits, while the same server goes on running and its clock is moved ahead
 * between visits. Actions on the profile go through Request, which waits for the answer and turns
 * a failure into news instead of stopping the run. CollectRewards repeats small steps until none
 * is left, and upgrades follow it so that new cash and cards are used. Signing in has to come
 * first in a visit, and Quit has to end it before the next one begins.
 */
#include "tests/player/LongPlayer.h"
#include <filesystem>
#include <ranges>
#include <sstream>
#include "engine/core/Program.h"
#include "engine/storage/Files.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/meta/events/PrizeData.h"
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
#include "tests/toolkit/framework/PopupsOnly.h"

using namespace engine;

static UserData& User() { return Storage::User(); }

// The server starts once and serves all visits, while the bench is made anew for each. Its data
// folder is the one in which Kilobytes looks for files.
LongPlayer::LongPlayer(int seed, bool watchesAdverts) : random(seed), watchesAdverts(watchesAdverts) {
  server.Start(0, Files::DataFolder());
}
LongPlayer::~LongPlayer() = default;

// world::Await runs until the answer has replaced `pending` or the wait is over. The code is
// shared with the callback because an answer may still arrive after this function has given up and
// returned. Without an answer the code stays `pending`, so the result is false.
bool LongPlayer::Request(const std::string& action, const std::function<void(const delegateLoaded& onAnswer)>& request) {
  constexpr int pending = -1000;  // no error has this code
  const auto error = std::make_shared<int>(pending);
  request(Then([error](Row<DServerCall>, int code) { *error = code; }));
  const bool hasAnswer = world::Await([&] { return *error != pending; }, 10);
  if (!hasAnswer) news.push_back("FAILED: " + action + " without an answer");
  else if (*error != ErrorCode::SUCCESS) news.push_back("FAILED: " + action + " with " + std::to_string(*error));
  return *error == ErrorCode::SUCCESS;
}

// ---- days

void LongPlayer::PlayADay() {
  constexpr int visits = 3;
  constexpr int64_t hour = 3600;  // s
  ++day;
  racesToday = 0;
  // Callers have to read the news of a day before they start the next one.
  news.clear();
  for (int visit = 1; visit <= visits; ++visit) {
    PlayVisit();
    // Each visit overwrites the line, so the evening's state remains. It is taken before Quit ends
    // the game.
    progressLine = DescribeProgress();
    Quit();
    const bool isEvening = visit == visits;
    // The pauses add up to one day: 5 + 5 + 14 = 24 hours.
    server.PassTime(isEvening ? 14 * hour : 5 * hour);
  }
  ReportLog();
}

// Rewards and upgrades come first, so cards and a case are bought only with what is left. If
// signing in fails, the visit ends here, but PlayADay still quits the game and moves the clock.
void LongPlayer::PlayVisit() {
  Storage::ServerSettings().SetServerURL(server.Address());
  bench = std::make_unique<RaceBench>();  // the functions that end a race need a GameEngine and the player's car
  MakePopupsOnly();
  bench->AddPlayer("civic");
  bench->race->SetEnabled(false);  // no car drives
  if (!Request("signing in", [](auto onAnswer) { User().InitUserAndServer(onAnswer); })) return;
  Request("refreshing the events", [](auto onAnswer) { User().ProgressData().RefreshLiveEvents(onAnswer); });
  UseRewards();
  BuyCards();
  BuyCase();

  constexpr int maxRaces = 8;  // per visit; versus races fill up what missions and events leave
  // racesToday counts since the morning, so the difference gives the races of this visit: after 5
  // in missions and events, up to 3 versus races follow.
  const int previousRaces = racesToday;
  DriveMissions();
  if (day % 2) DriveChain();  // every second day, as an average player would
  DriveAllSeries();
  DriveChallenges();
  while (racesToday - previousRaces < maxRaces) {
    const Outcome outcome = DriveVersus();
    // These outcomes add nothing to racesToday, so without the break the loop would not end.
    if (outcome == Outcome::NoRace || outcome == Outcome::NoCar) break;
    UseRewards();
  }
  UseRewards();
  ReportPossessions();
}

void LongPlayer::Quit() {
  world::Play(2);  // waits for the last server calls
  bench.reset();
  InvokeAll<&Component::AtQuit>();
  Reset();
  // The process lives on after this simulated end, and the next visit must not begin as a quitting
  // program.
  Program::isQuitting = false;
}

// ---- reports

void LongPlayer::ReportOnce(const std::string& text, const std::string& id) {
  // insert tells whether the id is new. The ids are kept from day to day, so a text without its
  // own id becomes news only once in the whole simulation.
  const bool isNew = reportedIds.insert(id.empty() ? text : id).second;
  if (isNew) news.push_back(text);
}

void LongPlayer::ReportLog() {
  // Covers all visits of the day. A warning that contains a changing number counts as new each
  // time.
  for (const std::string& line : logged.lines)
    if (line.starts_with("warning: ") || line.starts_with("error: ")) ReportOnce(line);
  logged.lines.clear();
}

// Looks at the state at the end of a visit, and ReportOnce picks out what is seen for the first
// time. A chapter that was begun and finished within one visit is not reported.
void LongPlayer::ReportPossessions() {
  for (auto& [guid, car] : User().GarageData().StoredCars()) ReportOnce("car " + car->CarID());
  for (Row<DMissionArc> arc : Data_Missions::MissionArcs()) {
    const int chapter = User().MissionsData().GetMissionArcChapter(arc);
    ReportOnce(arc->id + " chapter " + std::to_string(chapter + 1));
  }
  const auto versus = User().ProgressData().GetVersusInfo(Data_Gameplay::Versus().Versus_4p());
  if (versus) ReportOnce(versus->TierID());
}

// The titles must keep the order and number of the values that DescribeProgress writes, since only
// the position links them.
std::string LongPlayer::ProgressColumns() {
  return "day\tlevel\tcars\tupgrades\tbest\tcash\tgold\tcards\tstars\tpoints\tmissions\tcampaign\tinfluencers\tdifficulty\t"
         "profile kB\tserver kB";
}

static int64_t Kilobytes(const char* name) {
  std::error_code error;  // a file is missing for a moment while it is replaced
  const auto size = std::filesystem::file_size(Files::DataFolder() + name, error);
  // Rounds down, so 2047 bytes give 1. A size that can't be read gives -1, which differs from the
  // 0 of a tiny file.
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
    // Both numbers are shown from 1: chapter 1 with progress 2 becomes "2.3".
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

// ---- rewards

void LongPlayer::UseRewards() {
  CollectRewards();
  UpgradeCars();
}

// Each pass takes one step. A prize is claimed only if OpenNextCase returns false, and a case that
// the prize brings can be opened in the next pass. The limit keeps a reward that never goes away
// from blocking the run.
void LongPlayer::CollectRewards() {
  constexpr int maxRewards = 50;
  ClaimMissions();
  for (int i = 0; i < maxRewards; ++i) {
    const bool mayHaveMore = OpenNextCase() || ClaimNextPrize();
    if (!mayHaveMore) break;
  }
  // Reached after the limit as well as after a refused request, so whatever still waits is
  // reported in both cases.
  if (User().CaseData().AreAnyInstantCasesPending() || User().IsLevelUpPending())
    news.push_back("FAILED: cases or levels without end");
}

void LongPlayer::ClaimMissions() {
  UserMissionsData& missions = User().MissionsData();
  for (const Mission& mission : missions.GetAllUnclaimedMissions())
    Request("claiming a mission", [&](auto onAnswer) { missions.ClaimMission(mission, onAnswer); });
  Request("getting missions", [&](auto onAnswer) { missions.UpdateMissions(onAnswer); });
}

// Does the first of these that is possible: levels up, opens an instant case, opens a case whose slot is ready, puts a waiting case
// into a slot or leaves it, starts a slot, or gets a case for stars.
bool LongPlayer::OpenNextCase() {
  // Each branch returns after its step, because the answer can change what is possible next. A
  // refused request gives false, just as if there were nothing to do.
  UserCaseData& cases = User().CaseData();
  if (User().IsLevelUpPending()) return Request("levelling up", [](auto onAnswer) { User().LevelUp(onAnswer); });
  if (const auto pending = cases.GetNextPendingInstantCase())
    return Request("opening an instant case", [&](auto onAnswer) { cases.ClaimInstantCase(pending, onAnswer); }) && DrawBonusCard();
  cases.ClearGeneratedCase();
  for (int slot = 0; slot < UserCaseData::CaseSlotsMax; ++slot)
    if (cases.IsSlotClaimable(slot))
      return Request("opening a case", [&](auto onAnswer) { cases.AttemptToClaimSlot(slot, onAnswer); }) && DrawBonusCard();
  if (const auto pending = cases.GetNextPendingSlotCase()) {
    // With all slots taken, a waiting case can't be placed and would come up again in each pass.
    if (cases.AreAllCaseSlotsFull())
      return Request("leaving a case", [&](auto onAnswer) { cases.DiscardExcessSlotCases(onAnswer); });
    return Request("putting a case into its slot", [&](auto onAnswer) { cases.SetCaseInSlot(pending, onAnswer); });
  }
  // Once a case is running in any slot, the loop ends at once, so no second one is started beside
  // it.
  for (int slot = 0; slot < UserCaseData::CaseSlotsMax && !cases.IsAnySlotCaseActive(); ++slot)
    if (cases.IsSlotFilled(slot)) return Request("starting a case", [&](auto onAnswer) { cases.ActivateCaseSlot(slot, onAnswer); });
  return cases.IsMissionCaseClaimable() &&
      Request("getting a case for stars", [&](auto onAnswer) { cases.SetMissionCaseAsPending(onAnswer); });
}

bool LongPlayer::ClaimNextPrize() {
  UserGiftsData& gifts = User().GiftsData();
  Request("refreshing the gifts", [&](auto onAnswer) { gifts.RefreshFreeGiftsIfRequired(onAnswer); });
  if (gifts.CurrentGifts() && gifts.IsNextGiftClaimable())
    return Request("claiming a gift", [&](auto onAnswer) { gifts.ClaimFreeGift(gifts.NextGiftSlot(), onAnswer); });
  const auto prize = User().GetNextPrize();
  // A prize without a case counts as none, so that the league gets its turn.
  if (!prize || !prize->GetPrize()) return ClaimLeaguePrize();
  return Request("claiming a prize",
      [&](auto onAnswer) { User().CaseData().SetCaseFromPrizeAsPending(prize->PrizeID, prize->GetPrize(), onAnswer); });
}

bool LongPlayer::ClaimLeaguePrize() {
  const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
  const auto versus = User().ProgressData().GetVersusInfo(mode);
  // A missing versus info or league is passed on as null and ends in `prize`, which gives false.
  const Row<DVersusLeague> league = versus ? versus->PendingPrizeLeague() : nullptr;
  const Row<DCase> prize = league ? DCase::GetCase(league->prizeCaseType) : nullptr;
  if (!prize) return false;
  const bool isClaimed =
      Request("claiming a league's prize", [&](auto onAnswer) { User().CaseData().SetCaseAsPending(prize, mode->id, onAnswer); });
  // Marked only after the server has agreed, so a refused prize isn't taken for a claimed one.
  if (isClaimed) versus->ClaimedPendingPrizeLeague();
  return isClaimed;
}

// ---- spending

// Upgrades the strongest cars first, as long as there is cash.
void LongPlayer::UpgradeCars() {
  std::vector<Car> cars;
  for (auto& [guid, car] : User().GarageData().StoredCars()) cars.push_back(car);
  // The order is set before the first upgrade and stays, even if a car overtakes another one on
  // the way.
  std::ranges::sort(cars, std::greater(), [](const Car& car) { return car->CurrentPerformanceIndex(); });
  const auto canUpgrade = [](const Car& car) {
    return car->CanCarBeUpgraded() && DUpgradeData::GetUpgradeCost(car->DCar(), car->GetUpgradeLevel()) <= User().Cash();
  };
  // The cost and the cash are read again for each level: with 1000 cash and costs of 400 and 700,
  // the car rises one level, and the next car gets its chance with 600. A refused request has to
  // leave the function, as canUpgrade would stay true and the inner loop would repeat it
  // endlessly.
  for (const Car& car : cars)
    while (canUpgrade(car))
      if (!Request("upgrading a car", [&](auto onAnswer) { car->UpgradeCarCashAndCards(car->GetUpgradeLevel(), onAnswer); }))
        return;
}

// Buys cards that cost up to a third of the cash, unless an upgrade needs it.
void LongPlayer::BuyCards() {
  UserStoreData& store = User().StoreData();
  Request("refreshing the store", [&](auto onAnswer) { store.RefreshStoreIfRequired(onAnswer); });
  const std::vector offers = store.Cards();  // a copy, since a purchase replaces the list
  // The cash is read for each offer: 3000 allow a price of 1000, and after that purchase the limit
  // is 666. If bought cards make an upgrade possible, the remaining offers are passed over.
  for (const auto& card : offers) {
    const auto& cost = card->Cost;
    const bool isAffordable = cost.Type == eCurrencyType::Cash && cost.Value * 3 <= User().Cash();
    if (User().GarageData().IsAnyCarUpgradeable() || card->IsPurchased || !isAffordable) continue;
    Request("buying cards", [&](auto onAnswer) { store.PurchaseUpgrade(card, card->ID, cost.Type, cost.Value, onAnswer); });
  }
}

// Buys the most expensive case for which the gold suffices. The store lists cases by price, so the search begins at the end.
void LongPlayer::BuyCase() {
  // Relies on BuyCards, which has refreshed the store earlier in the visit. With 500 gold and
  // prices of 100, 400 and 900, it passes over 900, asks for the case at 400 and stops, whether or
  // not the server agrees.
  const auto offers = User().StoreData().Cases();
  for (const auto& offer : std::views::reverse(offers)) {
    const auto& cost = offer->Cost;
    if (cost.Type != eCurrencyType::Gold || cost.Value > User().Gold() || !offer->Case) continue;
    Request(
        "buying a case", [&](auto onAnswer) { User().CaseData().GetCaseFromServer(offer->Case, cost.Type, cost.Value, onAnswer); });
    CollectRewards();
    return;
  }
}

// ---- adverts

void LongPlayer::TripleCash(eGameMode mode, int cash) {
  // EarnCash has already sent the first third, so twice the amount is added here: 300 on the
  // results screen and 600 from the advert make 900.
  if (!watchesAdverts) return;
  Request("tripling cash", [&](auto onAnswer) {
    if (mode == eGameMode::ChainEvent)  // the server calculates the amount
      Data_Common::ServerCalls().raceReward()->Call({User().ProgressData().previousRaceServerID}, onAnswer);
    else User().InventoryData().SendRewardsToServer(Data_Common::CurrencyRewards().Cash(), 2 * cash, onAnswer);
  });
}

bool LongPlayer::DrawBonusCard() {
  // Without adverts this must be true, since OpenNextCase joins it with && and would otherwise
  // present an opened case as a failed step.
  if (!watchesAdverts) return true;
  const Row<DCar> car = DRewardable::FindRandomRewardableOfRarity(eRarity::Random, DCar::GetAllOwnedCars());
  return Request("getting a bonus card",
      [&](auto onAnswer) { User().InventoryData().SendRewardsToServer(Row<DRewardable>(car.Get()), 1, onAnswer); });
}
