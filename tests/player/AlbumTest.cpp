// Saves a picture before each press of a new player, for people to look through. See tests/README.md.
#include <filesystem>
#include <iostream>
#include "engine/render/Display.h"
#include "engine/window/Screen.h"
#include "game/race/session/GameEngine.h"
#include "tests/player/LongTests.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

int pictures = 0;
RaceCounter counter;

// caption: what the player is about to press, or what happens, for the list of the pictures
void TakePicture(const std::string& caption) {
  constexpr int framesToDraw = 4;  // number of frames until everything that loads in the background is visible
  Display::SetUnwatched(false);    // starts drawing
  for (int frame = 0; frame < framesToDraw; ++frame) RunFrame(.001);  // almost no time passes, so that nothing else changes
  ++pictures;
  char number[24];
  std::snprintf(number, sizeof number, "/%04d.png", pictures);
  Display::SaveScreenshot(TextVariable("ALBUM") + number);
  Display::SetUnwatched(true);
  std::cout << pictures << '\t' << caption << '\t' << NewPlayer::DescribeProgress() << std::endl;
}

// In races, takes a picture at regular intervals.
void RunAndTakePictures(double seconds) {
  constexpr int64_t interval = 900;  // frames
  RunFrame(seconds);
  counter.Update();
  if (IsOnRaceScreen() && Clock::frame % interval == 0) TakePicture("(the car drives)");
}

}  // namespace

TEST(Album, DISABLED_OfAPlayer) {
  const std::string album = TextVariable("ALBUM");
  ASSERT_NE(album, "") << "VEXA_ROAD_ALBUM must name a folder";
  std::filesystem::create_directories(album);
  // Unlike in LoadPlayer, the player is optional: without one, a new game begins.
  if (const std::string data = TextVariable("PLAYER"); !data.empty()) NewPlayer::CopyData(data);
  NewPlayer::SetClockAhead(NumberVariable("DAYS", 0));
  const auto [width, height] = DrawnSize("640x360");
  Screen::SetDeviceSize(width, height);
  Display::Open(Display::Kind::OffScreen);
  Display::SetUnwatched(true);
  {  // a block, so that the player's game ends before the display closes
    const std::string language = TextVariable("LANGUAGE", "en_GB");
    NewPlayer player(width, height, language.c_str());
    player.Launch();
    player.runFrame = RunAndTakePictures;
    player.beforePress = TakePicture;
    const int lastRace = NumberVariable("RACES", 10);
    const auto isDone = [=] { return counter.races >= lastRace && UIScreenManager::CurrentScreen() == UIScreenType::Home; };
    EXPECT_TRUE(player.PlayUntil(isDone)) << player.DescribeScreen();
  }
  Display::Close();
}
