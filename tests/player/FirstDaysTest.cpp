// Plays the whole game as a player who has just installed it, with the game's own server.
#include <atomic>
#include "engine/core/Option.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/Variables.h"
#include "tests/player/DamagedAnswers.h"
#include "tests/player/NewPlayer.h"
#include "tests/player/UnreliableConnection.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

// ---- the player's progress

int64_t Points() { return Progress().GetVersusInfo(Data_Gameplay::Versus().Versus_4p())->Score(); }

// What a new player reaches, in this order. A player with breaks closes the game after some of them, and continues later.
struct Milestone {
  const char* name;
  bool (*isReached)();
  bool isFollowedByBreak = false;
};
constexpr bool thenBreak = true;
constexpr int64_t pointsOfVictory = 100;
constexpr int64_t secondLeagueStart = 800;  // points
constexpr Milestone milestones[] = {
    {"the first drive", [] { return Tutorials().HasTutorialStarted(Tutorial::Training); }, thenBreak},
    {"the end of the training", [] { return Tutorials().HasTutorialStarted(Tutorial::VersusRace1); }, thenBreak},
    {"the first race against others", [] { return Tutorials().GetTutorialProgress(Tutorial::VersusRace1) >= VersusStep::OpenCase; },
        thenBreak},
    {"the case of the first race",
        [] { return Tutorials().IsTutorialCompleted(Tutorial::VersusRace1) && Points() >= pointsOfVictory; }},
    {"the first upgrade", [] { return Tutorials().IsTutorialCompleted(Tutorial::Upgrade); }},
    {"the second race", [] { return Tutorials().GetTutorialProgress(Tutorial::VersusRace2) >= VersusStep::OpenCase; }},
    {"the case of the second race", [] { return Tutorials().IsTutorialCompleted(Tutorial::VersusRace2); }},
    {"the end of the tutorials", [] { return !Tutorials().IsInRestrictedTutorial(); }, thenBreak},
    {"the missions", [] { return Tutorials().IsTutorialCompleted(Tutorial::MissionsPanel); }},
    {"the reward of a mission", [] { return Missions().TotalMissionsCleared() > 0; }, thenBreak},
    {"the second league", [] { return Points() >= secondLeagueStart; }},
};

bool IsSignedInAtHome() {
  const UIScreenType screen = UIScreenManager::CurrentScreen();
  const bool isAtHome = screen == UIScreenType::Home || screen == UIScreenType::Training;
  return isAtHome && !UIScreenManager::Transitioning() && Storage::User().IsLoggedIn();
}

// ---- with a good connection

struct FirstDays : testing::Test {
  // The game's own server logs rewards that seem too high, but pays them. Other servers would cut them.
  const LogListener complaints{
      [](LogLevel, const std::string& line) { EXPECT_EQ(line.find("can't have earned"), line.npos) << line; },
      LogListener::OnlyListens};

  enum class Breaks { Some, None };
  static void Play(NewPlayer& player, Breaks breaks) {
    player.Launch();
    for (auto& [name, isReached, isFollowedByBreak] : milestones) {
      SCOPED_TRACE(name);
      ASSERT_TRUE(player.PlayUntil(isReached)) << "The player got stuck before this milestone." << player.DescribeScreen();
      if (breaks == Breaks::Some && isFollowedByBreak) TakeBreak(player);
      if (HasFatalFailure()) return;
    }
  }

  // Closes the game and starts it again. Everything that the player has achieved must still be there.
  static void TakeBreak(NewPlayer& player) {
    const std::string progress = NewPlayer::DescribeProgress(NewPlayer::Cash::Omit);
    const int cash = Storage::User().Cash();
    player.Quit();
    player.Launch();
    ASSERT_TRUE(player.PlayUntil(IsSignedInAtHome)) << "The player got stuck after a break." << player.DescribeScreen();
    EXPECT_EQ(NewPlayer::DescribeProgress(NewPlayer::Cash::Omit), progress);
    EXPECT_GE(Storage::User().Cash(), cash);  // higher if the reward of the last race only arrives after the restart
  }
};

TEST_F(FirstDays, ReachTheSecondLeague) {
  NewPlayer player(1280, 720, "en_GB");
  Play(player, Breaks::Some);
  if (HasFatalFailure()) return;
  player.TapRandomly(/*seconds=*/300, /*seed=*/1);  // the player must be able to continue, no matter which buttons were pressed
  const int64_t points = Points();
  EXPECT_TRUE(player.PlayUntil([=] { return Points() > points; })) << player.DescribeScreen();
}

TEST_F(FirstDays, ReachTheSecondLeagueInPortraitAndGerman) {
  NewPlayer player(720, 1280, "de_DE");
  Play(player, Breaks::None);
}

// ---- with a bad connection

// These tests run only on request, each in a process of its own, since --server changes the address for all tests that follow:
//   build/test-player --gtest_also_run_disabled_tests --gtest_filter='FirstDaysOnBadConnection.*'
struct FirstDaysOnBadConnection : FirstDays {
  // Passes the given percentage of the server's answers to `damage`, which decides what the game gets instead.
  static void PlayDespite(const UnreliableConnection::Forward& damage, int percentage, Breaks breaks) {
    std::atomic<uint32_t> callCount = 0;
    std::atomic<int> damagedCount = 0;
    const auto forward = [&](const httplib::Request& request, const std::string& answer, httplib::Response& response) {
      const bool isDamaged = UnreliableConnection::IsSelected(++callCount, percentage);
      if (!isDamaged) return response.set_content(answer, WireFormat::contentType);
      ++damagedCount;
      damage(request, answer, response);
    };
    const UnreliableConnection connection(Files::DataFolder(), forward);
    const std::string address = connection.Address();
    const char* const arguments[] = {"test-player", "--server", address.c_str()};
    Option::Parse(int(std::size(arguments)), arguments);

    NewPlayer player(1280, 720, "en_GB");
    Play(player, breaks);
    EXPECT_GT(damagedCount, 10) << "the connection was too good to prove anything";
  }
};

TEST_F(FirstDaysOnBadConnection, DISABLED_CanBePlayedDespiteLostAnswers) {
  const auto lose = [](auto&, const std::string& answer, httplib::Response& response) {
    UnreliableConnection::LoseAnswer(answer, response);
  };
  PlayDespite(lose, /*percentage=*/30, Breaks::Some);
}

// VEXA_ROAD_SEED changes how answers are damaged.
TEST_F(FirstDaysOnBadConnection, DISABLED_CanBePlayedDespiteDamagedAnswers) {
  DamagedAnswers damagedAnswers(uint32_t(NumberVariable("SEED", 1)));
  const auto damage = [&](const httplib::Request& request, const std::string& answer, httplib::Response& response) {
    const auto [status, body] = damagedAnswers.Damage(answer, request.get_header_value(WireFormat::sessionHeader));
    LogInfo("Damaged answer to " + request.path + ": " + std::to_string(status) + " " + body.substr(0, 80));
    response.status = status;
    response.set_content(body, WireFormat::contentType);
  };
  PlayDespite(damage, /*percentage=*/10, Breaks::None);
}

}  // namespace
