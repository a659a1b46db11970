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
#include "tests/ServerAnswers.h"
#include "tests/player/LongTests.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

// Everything that a player owns, with amounts.
using Possessions = std::map<std::string, int64_t>;

// Amounts begin at 1 for items whose level, health or progress can be 0. Otherwise the loss of such an item wouldn't show.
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
  all["cases in slots"] = cases.NumberOfFilledSlots() + (cases.AreAnySlotCasesPending() ? 1 : 0);  // pending ones move to slots
  all["instant cases"] = cases.AreAnyInstantCasesPending() ? 1 : 0;
  for (auto& mission : user.MissionsData().GetMissions())
    if (mission && !mission->IsClaimed())
      all[mission->Mission()->id + " " + std::to_string(mission->Seed())] = 1 + mission->Progress();
  if (const auto versus = user.ProgressData().GetVersusInfo(Data_Gameplay::Versus().Versus_4p())) all["points"] = versus->Score();
  for (int i = 0; i < int(Tutorial::MAX); ++i)
    all["tutorial " + std::to_string(i)] = user.TutorialData().GetTutorialProgress(Tutorial(i));
  return all;
}

// Returns what the player has lost.
Possessions Losses(const Possessions& before, const Possessions& after) {
  Possessions losses;
  for (auto& [item, amount] : before) {
    const auto found = after.find(item);
    const int64_t remaining = found == after.end() ? 0 : found->second;
    if (remaining < amount) losses[item] = amount - remaining;
  }
  return losses;
}

// Returns a list such as "30 gold, 5 cards of civic".
std::string Describe(const Possessions& items) {
  std::string text;
  for (auto& [item, amount] : items) text += (text.empty() ? "" : ", ") + std::to_string(amount) + " " + item;
  return text.empty() ? "nothing" : text;
}

// Returns true for what players can lose without getting anything for it: races damage the car, and looks can be deleted.
bool MayVanish(const Possessions::value_type& loss) {
  return loss.first.starts_with("health of ") || loss.first.starts_with("looks of ");
}

// Returns false for calls that only fetch data, such as "carGetAll", and for calls that manage the session.
bool ChangesProfile(const DServerCall& call) { return !call.id.starts_with("session") && call.id.find("Get") == call.id.npos; }

std::set<std::string> RunningChanges() {
  std::set<std::string> ids;
  for (Row<DServerCall> call : Data_Common::ServerCalls())
    if (IsCallRunning(call) && ChangesProfile(*call)) ids.insert(call->id);
  return ids;
}

struct GameKilled {};  // thrown by Killer::Frame to leave the game at once

// Kills the game during a server call or shortly afterwards. The rarer a call is, the more likely it is chosen.
class Killer {
 public:
  explicit Killer(int seed) : random(uint32_t(seed)) {}

  uint32_t NextSeed() { return random(); }
  void StartNextGame() {
    framesLeft.reset();
    lastCall = "no call";
  }
  const std::string& LastCall() const { return lastCall; }  // during or after which the game was killed

  // Throws GameKilled when it is time to kill the game.
  void Frame(double seconds) {
    RunFrame(seconds);
    const std::set<std::string> previousCalls = std::exchange(runningCalls, RunningChanges());
    for (auto& id : runningCalls) {
      if (framesLeft || previousCalls.contains(id)) continue;
      const uint32_t oneIn = 2 + 2 * killsByCall[id];  // at first every second call of this kind, then fewer
      if (random() % oneIn == 0) ChooseFrame(id);
    }
    if (!framesLeft) return;
    // A random pause, so that the server has reached a different stage of the call each time.
    std::this_thread::sleep_for(std::chrono::microseconds(random() % 1500));
    if (*framesLeft == 0) throw GameKilled();
    --*framesLeft;
  }

 private:
  void ChooseFrame(const std::string& call) {
    ++killsByCall[call];
    lastCall = call;
    const uint32_t frames = random() % 6, factor = random() % 4;  // 0 to 15 frames; small numbers are more likely
    framesLeft = int(frames * factor);
  }

  std::mt19937 random;
  std::map<std::string, uint32_t> killsByCall;  // how often the game was killed during each server call
  std::string lastCall;
  std::set<std::string> runningCalls;
  std::optional<int> framesLeft;  // number of frames until the game is killed; nullopt: not decided yet
};

// Returns whether the home screen, or the screen that opens a waiting case, is open, and the result of the last race has reached
// the server.
bool HasReturned() {
  const UIScreenType screen = UIScreenManager::CurrentScreen();
  return (screen == UIScreenType::Home || screen == UIScreenType::Rewards) && !UIScreenManager::Transitioning() &&
      RaceSettlement::IsSettled();
}

// Whatever is missing afterwards must have been exchanged for something. The only false alarm is a second chance that was paid for
// in the race during which the game was killed.
TEST(Killed, DISABLED_LosesNothing) {
  constexpr int kills = 150;
  LoadPlayer();
  const world::CapturedLog logged;
  Killer killer(NumberVariable("SEED", 1));
  NewPlayer player(1280, 720, "en_GB");
  player.runFrame = [&](double seconds) { killer.Frame(seconds); };
  player.Launch();
  for (int kill = 0; kill < kills; ++kill) {
    killer.StartNextGame();
    try {
      EXPECT_TRUE(player.PressRandomly(100, killer.NextSeed())) << player.DescribeScreen();
    } catch (GameKilled) {}
    const Possessions before = ListPossessions();
    const std::string screenBefore = player.DescribeScreen();
    EndAsIfKilled([&] { player.Quit(); });
    player.Launch();
    EXPECT_TRUE(world::Await(HasReturned, 60)) << player.DescribeScreen();
    world::Play(3);
    const Possessions after = ListPossessions();
    const Possessions lost = Losses(before, after), gained = Losses(after, before);
    std::cout << killer.LastCall() << ": lost " << Describe(lost) << "; gained " << Describe(gained) << std::endl;
    EXPECT_TRUE(!gained.empty() || std::ranges::all_of(lost, MayVanish)) << Describe(lost) << screenBefore;
  }
  EXPECT_FALSE(logged.Has("can't have earned")) << "other servers would cut a reward that the game's own only logs";
}

}  // namespace
