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
#include "tests/Variables.h"
#include "tests/player/NewPlayer.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

// Everything that a player owns, with amounts.
using Possessions = std::map<std::string, int64_t>;
Possessions ListPossessions() {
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
    all["tutorial " + std::to_string(i)] = user.TutorialData().GetTutorialProgress(Tutorial(i));
  return all;
}

// Returns what the player has lost: ", 30 gold, 5 cards of civic".
std::string Losses(const Possessions& before, const Possessions& after) {
  std::string losses;
  for (auto& [item, amount] : before) {
    const auto found = after.find(item);
    const int64_t remaining = found == after.end() ? 0 : found->second;
    if (remaining < amount) losses += ", " + std::to_string(amount - remaining) + " " + item;
  }
  return losses;
}

// Server calls that are running and change something on the server.
std::set<std::string> RunningChanges() {
  std::set<std::string> ids;
  for (Row<DServerCall> call : Data_Common::ServerCalls()) {
    const bool isQuery = call->id.starts_with("session") || call->id.ends_with("Get") || call->id.starts_with("profileGet");
    if (!call->CanStartCall() && !isQuery) ids.insert(call->id);
  }
  return ids;
}

struct GameKilled {};  // an exception

// Kills the game during a server call or shortly afterwards. The rarer a call is, the more likely it is chosen.
class Killer {
 public:
  explicit Killer(int seed) : random(uint32_t(seed)) {}

  uint32_t NextSeed() { return random(); }
  void StartNextGame() { framesLeft.reset(); }

  // Throws GameKilled when it is time.
  void Frame(double seconds) {
    RunFrame(seconds);
    const std::set<std::string> previousCalls = std::exchange(runningCalls, RunningChanges());
    for (auto& id : runningCalls) {
      const bool hasJustBegun = !previousCalls.contains(id);
      if (hasJustBegun && !framesLeft && random() % uint32_t(2 + 2 * killsByCall[id]) == 0) ChooseFrame(id);
    }
    if (!framesLeft) return;
    std::this_thread::sleep_for(std::chrono::microseconds(random() % 1500));  // so that the server is at different points
    if (*framesLeft == 0) throw GameKilled();
    --*framesLeft;
  }

 private:
  void ChooseFrame(const std::string& call) {
    ++killsByCall[call];
    std::cout << call << ": ";
    const uint32_t frames = random() % 6, factor = random() % 4;  // mostly soon, sometimes after the answer
    framesLeft = int(frames * factor);
  }

  std::mt19937 random;
  std::map<std::string, int> killsByCall;  // how often the game was killed during each server call
  std::set<std::string> runningCalls;
  std::optional<int> framesLeft;  // until the game is killed; nullopt: not decided yet
};

// True on the home screen, and on the screen that opens a waiting case.
bool HasReturned() {
  const UIScreenType screen = UIScreenManager::CurrentScreen();
  return (screen == UIScreenType::Home || screen == UIScreenType::Rewards) && !UIScreenManager::Transitioning() &&
      RaceSettlement::IsSettled();
}

// Whatever is missing afterwards must have been exchanged for something. Exceptions are what a race has cost until the game was
// killed (a second chance, the car's health), and a look that was just deleted.
TEST(Killed, DISABLED_LosesNothing) {
  const std::string data = TextVariable("PLAYER");
  ASSERT_NE(data, "") << "VEXA_ROAD_PLAYER must name the data folder of a player past the tutorials";
  NewPlayer::CopyData(data);
  NewPlayer::SetClockAhead(NumberVariable("DAYS", 0));
  const world::CapturedLog logged;
  Killer killer(NumberVariable("SEED", 1));
  NewPlayer player(1280, 720, "en_GB");
  player.runFrame = [&](double seconds) { killer.Frame(seconds); };
  player.Launch();
  for (int kills = 0; kills < 150; ++kills) {
    killer.StartNextGame();
    try {
      EXPECT_TRUE(player.PressRandomly(100, killer.NextSeed())) << player.DescribeScreen();
    } catch (GameKilled) {}
    const Possessions before = ListPossessions();
    const std::string lastPresses = player.DescribeScreen();
    EndAsIfKilled([&] { player.Quit(); });
    player.Launch();
    EXPECT_TRUE(world::Await(HasReturned, 60)) << player.DescribeScreen();
    world::Play(3);
    const Possessions after = ListPossessions();
    const std::string lost = Losses(before, after), gained = Losses(after, before);
    if (!lost.empty()) std::cout << "less" << lost << "; ";
    if (!gained.empty()) std::cout << "more" << gained;
    std::cout << std::endl;
    EXPECT_TRUE(lost.empty() || !gained.empty()) << lost << lastPresses;
  }
  EXPECT_FALSE(logged.Has("can't have earned")) << "other servers than the game's own would cut such a reward";
}

}  // namespace
