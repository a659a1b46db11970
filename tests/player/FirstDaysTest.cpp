// Plays the whole game as a player who has just installed it, with the game's own server.
#include "engine/core/Option.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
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

constexpr int done = UserTutorialData::TutorialCompleteValue;
int Step(Tutorial tutorial) { return Storage::User().TutorialData().GetTutorialProgress(tutorial); }  // 0: not begun

int Missions() { return Storage::User().MissionsData().TotalMissionsCleared(); }
int64_t Points() { return Storage::User().ProgressData().GetVersusInfo(Data_Gameplay::Versus().Versus_4p())->Score(); }
bool IsSignedInAtHome() {
  const UIScreenType screen = UIScreenManager::CurrentScreen();
  return Storage::User().IsLoggedIn() && !UIScreenManager::Transitioning() &&
      (screen == UIScreenType::Home || screen == UIScreenType::Training);
}

// What a new player reaches, in this order. UserTutorialData.h explains the steps of the tutorials.
struct Milestone {
  const char* name;
  bool (*isReached)();
  bool isEndOfDay;  // whether a player with breaks closes the game after this milestone, and continues later
};
constexpr int64_t pointsOfVictory = 100, secondLeagueStart = 800;  // points
constexpr Milestone milestones[] = {
    {"the first drive", [] { return Step(Tutorial::Training) > 0; }, true},
    {"the end of the training", [] { return Step(Tutorial::VersusRace1) > 0; }, true},
    {"the first race against others", [] { return Step(Tutorial::VersusRace1) > 1; }, true},
    {"the case of the first race", [] { return Step(Tutorial::VersusRace1) == done && Points() >= pointsOfVictory; }, false},
    {"the first upgrade", [] { return Step(Tutorial::Upgrade) == done; }, false},
    {"the second race", [] { return Step(Tutorial::VersusRace2) > 1; }, false},
    {"the case of the second race", [] { return Step(Tutorial::VersusRace2) == done; }, false},
    {"the end of the tutorials", [] { return !Storage::User().TutorialData().IsInRestrictedTutorial(); }, true},
    {"the missions", [] { return Step(Tutorial::MissionsPanel) == done; }, false},
    {"the reward of a mission", [] { return Missions() > 0; }, true},
    {"the second league", [] { return Points() >= secondLeagueStart; }, false},
};

struct FirstDays : testing::Test {
  // The game's own server logs rewards that seem too high, but pays them. Other servers would cut them.
  const LogListener complaints{
      [](LogLevel, const std::string& line) { EXPECT_EQ(line.find("can't have earned"), line.npos) << line; },
      LogListener::OnlyListens};

  enum class Breaks { EachDay, None };
  static void Play(NewPlayer& player, Breaks breaks) {
    player.Launch();
    for (auto& [name, isReached, isEndOfDay] : milestones) {
      ASSERT_TRUE(player.PlayUntil(isReached)) << "The player got stuck before " << name << player.DescribeScreen();
      if (breaks == Breaks::None || !isEndOfDay) continue;
      const std::string before = NewPlayer::DescribeProgress(NewPlayer::Cash::Omit);
      const int cash = Storage::User().Cash();
      player.Quit();
      player.Launch();
      ASSERT_TRUE(player.PlayUntil(IsSignedInAtHome))
          << "After a break, the player got stuck at " << name << player.DescribeScreen();
      EXPECT_EQ(NewPlayer::DescribeProgress(NewPlayer::Cash::Omit), before) << name;
      EXPECT_GE(Storage::User().Cash(), cash) << name;  // the cash of the last race may only arrive now
    }
  }
};

TEST_F(FirstDays, ReachTheSecondLeague) {
  NewPlayer player(1280, 720, "en_GB");
  Play(player, Breaks::EachDay);
  if (HasFatalFailure()) return;
  player.TapRandomly(/*seconds=*/300, /*seed=*/1);  // the player must be able to continue, no matter which buttons were pressed
  const int64_t points = Points();
  EXPECT_TRUE(player.PlayUntil([=] { return Points() > points; })) << player.DescribeScreen();
}

TEST_F(FirstDays, ReachTheSecondLeagueInPortraitAndGerman) {
  NewPlayer player(720, 1280, "de_DE");
  Play(player, Breaks::None);
}

// These tests run only on request, each in a process of its own, since --server changes the address for all tests that follow:
//   build/test-player --gtest_also_run_disabled_tests --gtest_filter='FirstDaysElsewhere.*'
struct FirstDaysElsewhere : FirstDays {
  static void PlayOver(const UnreliableConnection& connection, Breaks breaks) {
    const std::string address = connection.Address();
    const char* const words[] = {"test-player", "--server", address.c_str()};
    Option::Parse(3, words);
    NewPlayer player(1280, 720, "en_GB");
    Play(player, breaks);
    EXPECT_GT(connection.DamagedCount(), 10) << "the connection was too good to prove anything";
  }
};
TEST_F(FirstDaysElsewhere, DISABLED_CanBePlayedOverABadLine) {
  constexpr int lostPercentage = 30;
  PlayOver(UnreliableConnection(Files::DataFolder(), lostPercentage), Breaks::EachDay);
}

// VEXA_ROAD_SEED changes how answers are damaged.
TEST_F(FirstDaysElsewhere, DISABLED_CanBePlayedDespiteNonsense) {
  constexpr int damagedPercentage = 10;
  DamagedAnswers damagedAnswers(uint32_t(NumberVariable("SEED", 1)));
  std::mutex mutex;
  const auto damage = [&](const httplib::Request& request, const std::string& answer, httplib::Response& response) {
    const std::lock_guard lock(mutex);
    const std::string damaged = damagedAnswers.Damage(answer, request.get_header_value(WireFormat::sessionHeader), response.status);
    LogInfo("Damaged answer to " + request.path + ": " + std::to_string(response.status) + " " + damaged.substr(0, 80));
    response.set_content(damaged, WireFormat::contentType);
  };
  PlayOver(UnreliableConnection(Files::DataFolder(), damagedPercentage, damage), Breaks::None);
}

}  // namespace
