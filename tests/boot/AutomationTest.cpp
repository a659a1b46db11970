/*
 * Fills the global Program::arguments with made-up command lines and checks what Automation makes
 * of them. GetArgument only converts the word after a name, while the --tutorial option also
 * writes progress to the stored user, which is why its fixture prepares a login first. Each test
 * sets its own arguments before it calls Automation.
 */
#include "core/UnbiasedTime.h"
#include "engine/core/Program.h"
#include "game/boot/Automation.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/World.h"

using namespace engine;

TEST(Automation, ReadsTheArgumentAfterAName) {
  const char* words[] = {
      "play", "--speed", "1.5", "--speed", "2", "--fast", " TRUE ", "--name", "Ann", "--count", "three", "--last"};
  Program::arguments.assign(std::begin(words), std::end(words));
  EXPECT_EQ(Automation::GetArgument<float>("--speed"), 1.5f) << "the first one counts";
  EXPECT_TRUE(Automation::GetArgument<bool>("--fast"));
  EXPECT_EQ(Automation::GetArgument<std::string>("--name"), "Ann");
  EXPECT_EQ(Automation::GetArgument<std::string>("--last"), "");
  EXPECT_THROW(Automation::GetArgument<int>("--count"), std::invalid_argument);
}

// The option --tutorial, which requires that the player is logged in.
struct TutorialOption : testing::Test {
  TutorialOption() {
    Storage::Set("account_userID", int64_t(7));
    UnbiasedTime::HasSyncedServerTime = true;
  }
};

TEST_F(TutorialOption, RefusesInvalidSteps) {
  constexpr const char* tooLargeForAnInt = "VersusRace1=99999999999";
  // Each step is wrong in another way: no equals sign, no number after it, a number beyond the
  // range of int, and an unknown tutorial.
  for (const char* step : {"VersusRace1", "VersusRace1=", tooLargeForAnInt, "NoSuchTutorial=1"}) {
    Program::arguments = {"--tutorial", step};
    EXPECT_THROW(Automation::CheckCommandLineForTutorial(), std::invalid_argument) << step;
  }
}

TEST_F(TutorialOption, AppliesTheStep) {
  Program::arguments = {"--tutorial", "VersusRace1=2"};
  Automation::CheckCommandLineForTutorial();
  EXPECT_EQ(Storage::User().TutorialData().GetTutorialProgress(Tutorial::VersusRace1), 2);
}
