// Kills the game of an advanced player again and again, usually during a server call, and checks that nothing is lost.
#include <iostream>
#include <random>
#include <set>
#include "game/data/sheets/common/ServerCalls.h"
#include "game/race/modes/RaceSettlement.h"
#include "tests/EndAsIfKilled.h"
#include "tests/ServerAnswers.h"
#include "tests/Variables.h"
#include "tests/player/LongTests.h"
#include "tests/player/NewPlayer.h"
#include "tests/player/Possessions.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

// ---- killing the game

// Returns false for calls that only fetch data, such as "carGetAll", and for calls that manage the session.
bool ChangesProfile(const DServerCall& call) { return !call.id.starts_with("session") && call.id.find("Get") == call.id.npos; }

// Returns the ids of the running calls that change the profile.
std::set<std::string> RunningChanges() {
  std::set<std::string> ids;
  for (Row<DServerCall> call : Data_Common::ServerCalls())
    if (IsCallRunning(call) && ChangesProfile(*call)) ids.insert(call->id);
  return ids;
}

struct GameKilled {};  // thrown by Killer::RunFrame to leave the game at once

// Kills the game during a server call or shortly afterwards. The more often a kind of call was chosen, the less likely it is chosen
// again, so that rare calls get their turn.
class Killer {
 public:
  explicit Killer(uint32_t seed) : random(seed) {}

  void BeginGame() {
    framesLeft.reset();
    lastCall = "no call";
  }

  // Runs a frame. Throws GameKilled when it is time to kill the game.
  void RunFrame(double seconds) {
    engine::RunFrame(seconds);
    const std::set<std::string> previousCalls = std::exchange(runningCalls, RunningChanges());
    for (auto& call : runningCalls) {
      const bool isNew = !previousCalls.contains(call);
      if (isNew && !framesLeft) ConsiderCall(call);
    }
    if (!framesLeft) return;
    // A random pause, so that the server has reached a different stage of the call each time.
    std::this_thread::sleep_for(std::chrono::microseconds(random() % 1500));
    if (*framesLeft == 0) throw GameKilled();
    --*framesLeft;
  }

  const std::string& LastCall() const { return lastCall; }  // during or after which the game was killed

 private:
  void ConsiderCall(const std::string& call) {
    uint32_t& kills = killsByCall[call];
    const uint32_t oneIn = 2 + 2 * kills;
    if (random() % oneIn != 0) return;
    ++kills;
    lastCall = call;
    const uint32_t frames = random() % 6;
    const uint32_t factor = random() % 4;
    framesLeft = int(frames * factor);  // 0 to 15; small numbers are more likely
  }

  std::mt19937 random;
  std::map<std::string, uint32_t> killsByCall;  // how often the game was killed during each server call
  std::string lastCall;
  std::set<std::string> runningCalls;
  std::optional<int> framesLeft;  // number of frames until the game is killed; nullopt: not decided yet
};

// ---- the game after its restart

// Returns whether the home screen, or the screen that opens a waiting case, is open, and the result of the last race has reached
// the server.
bool HasReturned() {
  const UIScreenType screen = UIScreenManager::CurrentScreen();
  const bool isOpen = screen == UIScreenType::Home || screen == UIScreenType::Rewards;
  return isOpen && !UIScreenManager::Transitioning() && RaceSettlement::IsSettled();
}

// Returns true for what players can lose without getting anything for it: races damage the car, and looks can be deleted.
bool MayVanish(const Possessions::value_type& loss) {
  return loss.first.starts_with("health of ") || loss.first.starts_with("looks of ");
}

}  // namespace

// Whatever is missing afterwards must have been exchanged for something. The only false alarm is a second chance that was paid for
// in the race during which the game was killed.
TEST(Killed, DISABLED_LosesNothing) {
  constexpr uint32_t kills = 150;
  constexpr int maxPresses = 100;  // the game is killed after this number of presses at the latest
  ContinueSelectedGame();
  const world::CapturedLog log;
  const auto seed = uint32_t(NumberVariable("SEED", 1));
  Killer killer(seed);
  NewPlayer player(1280, 720, "en_GB");
  player.runFrame = [&](double seconds) { killer.RunFrame(seconds); };
  player.Launch();
  for (uint32_t kill = 0; kill < kills; ++kill) {
    killer.BeginGame();
    try {
      EXPECT_TRUE(player.PressRandomly(maxPresses, seed + kill)) << player.DescribeScreen();
    } catch (GameKilled) {}
    const Possessions before = ListPossessions();
    const std::string screenBefore = player.DescribeScreen();

    EndAsIfKilled([&] { player.Quit(); });
    player.Launch();
    EXPECT_TRUE(world::Await(HasReturned, /*seconds=*/60)) << player.DescribeScreen();
    world::Play(3);  // the first calls of the home screen may still change something

    const Possessions after = ListPossessions();
    const Possessions lost = Losses(before, after);
    const Possessions gained = Losses(after, before);
    std::cout << killer.LastCall() << ": lost " << Describe(lost) << "; gained " << Describe(gained) << std::endl;
    EXPECT_TRUE(!gained.empty() || std::ranges::all_of(lost, MayVanish)) << Describe(lost) << screenBefore;
  }
  EXPECT_FALSE(log.Has("can't have earned")) << "other servers would cut a reward that the game's own only logs";
}
