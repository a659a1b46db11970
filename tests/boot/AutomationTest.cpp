#include "engine/core/Program.h"
#include "game/boot/Automation.h"
#include "tests/World.h"

using namespace engine;

TEST(Automation, ReadsTheArgumentAfterAName) {
  const char* words[] = {
      "play", "--speed", "1.5", "--speed", "2", "--fast", " TRUE ", "--name", "Ann", "--count", "three", "--last"};
  Program::arguments.assign(std::begin(words), std::end(words));
  EXPECT_EQ(Automation::GetArgument<float>("--speed"), 1.5f);
  EXPECT_TRUE(Automation::GetArgument<bool>("--fast"));
  EXPECT_EQ(Automation::GetArgument<std::string>("--name"), "Ann");
  EXPECT_EQ(Automation::GetArgument<std::string>("--last"), "");
  EXPECT_THROW(Automation::GetArgument<int>("--count"), std::invalid_argument);
}
