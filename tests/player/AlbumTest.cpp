// Saves a picture before each press of a new player, for people to look through. See tests/README.md.
#include <iomanip>
#include <iostream>
#include <sstream>
#include "engine/render/Display.h"
#include "engine/window/Screen.h"
#include "tests/Variables.h"
#include "tests/player/LongTests.h"
#include "tests/player/NewPlayer.h"

using namespace engine;

namespace {

// Takes pictures of the screen, and prints a list of them. Frames without a picture aren't drawn.
class Album {
 public:
  explicit Album(std::string folder) : folder(std::move(folder)) { Display::SetUnwatched(true); }

  // caption: what the player is about to press, or what happens
  void TakePicture(const std::string& caption) {
    ++pictures;
    std::ostringstream path;
    path << folder << '/' << std::setfill('0') << std::setw(4) << pictures << ".png";
    Display::SetUnwatched(false);
    DrawEverything();
    Display::SaveScreenshot(path.str());
    Display::SetUnwatched(true);
    std::cout << pictures << '\t' << caption << '\t' << NewPlayer::DescribeProgress() << std::endl;
  }

 private:
  static void DrawEverything() {
    constexpr int frames = 4;           // until everything that loads in the background is visible
    constexpr double frameTime = .001;  // s; almost no time passes, so that nothing else changes
    for (int frame = 0; frame < frames; ++frame) RunFrame(frameTime);
  }

  const std::string folder;
  int pictures = 0;
};

}  // namespace

TEST(Album, DISABLED_OfAPlayer) {
  Album album(MakeAlbum());
  // Without VEXA_ROAD_PLAYER, a new game begins.
  if (const std::string game = TextVariable("PLAYER"); !game.empty()) ContinueGame(game);
  SetClockAhead(NumberVariable("DAYS", 0));
  const PictureSize size = DrawnSize("640x360");
  Screen::SetDeviceSize(size.width, size.height);
  Display::Open(Display::Kind::OffScreen);

  const std::string language = TextVariable("LANGUAGE", "en_GB");
  NewPlayer player(size.width, size.height, language.c_str());
  player.Launch();
  RaceCounter races;
  player.runFrame = [&](double seconds) {
    constexpr int64_t framesPerPicture = 900;
    RunFrame(seconds);
    races.Update();
    if (IsOnRaceScreen() && Clock::frame % framesPerPicture == 0) album.TakePicture("(the car drives)");
  };
  player.beforePress = [&](const std::string& next) { album.TakePicture(next); };
  const int wantedRaces = NumberVariable("RACES", 10);
  EXPECT_TRUE(player.PlayUntil([&] { return races.Count() >= wantedRaces && IsAtHome(); })) << player.DescribeScreen();
  player.Quit();  // before the display closes, since the game's textures belong to it
  Display::Close();
}
