// Saves a picture before each press of a new player, for people to look through. See tests/README.md.
#include <filesystem>
#include <iostream>
#include "engine/render/Display.h"
#include "engine/window/Screen.h"
#include "game/race/session/GameEngine.h"
#include "tests/player/NewPlayer.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

int pictures = 0;
int races = 0;
bool wasRacing = false;

void TakePicture(const std::string& next) {
  constexpr int framesToDraw = 4;  // until everything that loads in the background is visible
  Display::SetUnwatched(false);
  for (int frame = 0; frame < framesToDraw; ++frame) RunFrame(.001);
  ++pictures;
  char number[24];
  std::snprintf(number, sizeof number, "/%04d.png", pictures);
  Display::SaveScreenshot(getenv("VEXA_ROAD_ALBUM") + std::string(number));
  Display::SetUnwatched(true);
  std::cout << pictures << '\t' << next << '\t' << NewPlayer::DescribeProgress() << std::endl;
}

// In races, takes a picture now and then.
void RunAndTakePictures(double seconds) {
  constexpr int64_t interval = 900;  // frames
  RunFrame(seconds);
  const bool isRacing = UIScreenManager::CurrentScreen() == UIScreenType::Game;
  if (wasRacing && !isRacing) ++races;
  wasRacing = isRacing;
  if (isRacing && Clock::frame % interval == 0) TakePicture("(drives)");
}

}  // namespace

TEST(Album, DISABLED_OfAPlayer) {
  const char *to = getenv("VEXA_ROAD_ALBUM"), *from = getenv("VEXA_ROAD_PLAYER"), *days = getenv("VEXA_ROAD_DAYS"),
             *drawn = getenv("VEXA_ROAD_DRAWN"), *wantedRaces = getenv("VEXA_ROAD_RACES");
  ASSERT_TRUE(to) << "VEXA_ROAD_ALBUM must name a folder";
  std::filesystem::create_directories(to);
  if (from) NewPlayer::CopyData(from);
  NewPlayer::SetClockAhead(days ? std::atoi(days) : 0);
  int width = 640, height = 360;
  ASSERT_TRUE(!drawn || std::sscanf(drawn, "%dx%d", &width, &height) == 2) << "VEXA_ROAD_DRAWN is a size: 640x360";
  Screen::SetDeviceSize(width, height);
  Display::Open(Display::Kind::OffScreen);
  Display::SetUnwatched(true);
  {
    const char* const language = getenv("VEXA_ROAD_LANGUAGE");
    NewPlayer player(width, height, language ? language : "en_GB");
    player.Launch();
    player.runFrame = RunAndTakePictures;
    player.beforePress = TakePicture;
    const int lastRace = wantedRaces ? std::atoi(wantedRaces) : 10;
    EXPECT_TRUE(player.PlayUntil([=] { return races >= lastRace && UIScreenManager::CurrentScreen() == UIScreenType::Home; }))
        << player.DescribeScreen();
  }
  Display::Close();
}
