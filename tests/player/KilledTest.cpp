// Kills the game of an advanced player again and again, usually during a server call, and checks that nothing is lost.
#include <iostream>
#include <random>
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/RaceSettlement.h"
#include "tests/EndAsIfKilled.h"
#include "tests/player/NewPlayer.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

// Everything that a player owns, with amounts.
using Possessions = std::map<std::string, int64_t>;
Possessions Own() {
  UserData& user = Storage::User();
  Possessions all{{"cash", user.Cash()}, {"gold", user.Gold()}, {"stars", user.Stars()}, {"level", user.RawLevel()},
      {"missions", user.MissionsData().TotalMissionsCleared()}};
  for (Row<DCar> car : Data_Cars::car())
    if (const int cards = user.InventoryData().GetNumberOfCarCards(car)) all["cards of " + car->id] = cards;
  for (auto& [guid, car] : user.GarageData().StoredCars()) {
    all[car->CarID()] = 1 + car->GetUpgradeLevel();
    all["health of " + car->CarID()] = 1 + int64_t(100 - car->Damage() * 100);
    all["looks of " + car->CarID()] = car->GetFavouriteCount() + car->GetAllowedFavouriteSlots();
    for (Row<DPart> part : DPart::GetPartsForCar(car->DCar())) all["parts of " + car->CarID()] += car->IsPartOwned(part);
  }
  const UserCaseData& cases = user.CaseData();
  all["cases"] = cases.NumberOfFilledSlots() + cases.AreAnySlotCasesPending() + cases.AreAnyInstantCasesPending();
  for (auto& mission : user.MissionsData().GetMissions())
    if (mission && !mission->IsClaimed())
      all[mission->Mission()->id + " " + std::to_string(mission->Seed())] = 1 + mission->Progress();
  if (const auto versus = user.ProgressData().GetVersusInfo(Data_Gameplay::Versus().Versus_4p())) all["points"] = versus->Score();
  for (int i = 0; i < int(Tutorial::MAX); ++i)
    all["lesson " + std::to_string(i)] = user.TutorialData().GetTutorialProgress(Tutorial(i));
  return all;
}

// Returns what the second has less of: ", 30 gold, 5 cards of civic".
std::string Missing(const Possessions& first, const Possessions& second) {
  std::string missing;
  for (auto& [what, amount] : first) {
    const auto found = second.find(what);
    const int64_t left = found == second.end() ? 0 : found->second;
    if (left < amount) missing += ", " + std::to_string(amount - left) + " " + what;
  }
  return missing;
}

struct Death {};
struct {
  std::mt19937 dice;
  std::map<std::string, int> calls;  // calls during which the game was killed, and how often
  std::set<std::string> underWay;
  int framesLeft = -1;
} killer;

// The rarer a call is, the more likely the game is killed during it.
void RunUntilKilled(double seconds) {
  RunFrame(seconds);
  std::set<std::string> now;
  for (Row<DServerCall> call : Data_Common::ServerCalls())
    if (!call->CanStartCall() && !call->id.starts_with("session") && !call->id.ends_with("Get") &&
        !call->id.starts_with("profileGet"))
      now.insert(call->id);
  for (auto& id : now)
    if (!killer.underWay.contains(id) && killer.framesLeft < 0 && killer.dice() % uint32_t(2 + 2 * killer.calls[id]) == 0) {
      ++killer.calls[id];
      std::cout << id << ": ";
      killer.framesLeft = int(killer.dice() % 6 * (killer.dice() % 4));
    }
  killer.underWay = std::move(now);
  if (killer.framesLeft < 0) return;
  std::this_thread::sleep_for(std::chrono::microseconds(killer.dice() % 1500));
  --killer.framesLeft;
  if (killer.framesLeft < 0) throw Death();
}

// True at home, and where a waiting case is opened.
bool IsBack() {
  const UIScreenType screen = UIScreenManager::CurrentScreen();
  return (screen == UIScreenType::Home || screen == UIScreenType::Rewards) && !UIScreenManager::Transitioning() &&
      RaceSettlement::IsSettled();
}

// Whatever is missing afterwards must have been exchanged for something. Exceptions are what a race has cost until the game was
// killed (a second chance, the car's health), and a look that was just deleted.
TEST(Killed, DISABLED_LosesNothing) {
  const char *from = getenv("VEXA_ROAD_PLAYER"), *days = getenv("VEXA_ROAD_DAYS"), *seed = getenv("VEXA_ROAD_SEED");
  ASSERT_TRUE(from) << "VEXA_ROAD_PLAYER must name the data folder of a player past the lessons";
  NewPlayer::CopyData(from);
  NewPlayer::SetClockAhead(days ? std::atoi(days) : 0);
  const world::CapturedLog logged;
  killer.dice.seed(seed ? uint32_t(std::atoi(seed)) : 1);
  NewPlayer player(1280, 720, "en_GB");
  player.runFrame = RunUntilKilled;
  player.Launch();
  for (int times = 0; times < 150; ++times) {
    killer.framesLeft = -1;
    try {
      EXPECT_TRUE(player.PressRandomly(100, killer.dice())) << player.DescribeScreen();
    } catch (Death) {}
    const Possessions before = Own();
    const std::string story = player.DescribeScreen();
    EndAsIfKilled([&] { player.Quit(); });
    player.Launch();
    EXPECT_TRUE(world::Await(IsBack, 60)) << player.DescribeScreen();
    world::Play(3);
    const Possessions after = Own();
    const std::string lost = Missing(before, after), won = Missing(after, before);
    if (!lost.empty()) std::cout << "less" << lost << "; ";
    if (!won.empty()) std::cout << "more" << won;
    std::cout << std::endl;
    EXPECT_TRUE(lost.empty() || !won.empty()) << story;
  }
  EXPECT_FALSE(logged.Has("can't have earned")) << "other servers than the game's own would cut such a reward";
}

}  // namespace
