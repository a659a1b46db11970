// Plays a whole evening of a player who has finished the tutorials. Reports frames that took too long, memory use and the log. See
// tests/README.md.
#include <ctime>
#include <iostream>
#include "engine/interface/Template.h"
#include "engine/render/Display.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderWarmup.h"
#include "engine/window/Screen.h"
#include "game/boot/Splash.h"
#include "game/race/session/GameEngine.h"
#include "tests/Variables.h"
#include "tests/player/MegabytesInUse.h"
#include "tests/player/NewPlayer.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

// Returns the seconds of processor time that this thread has used. They don't include waiting for other programs.
double ProcessingTime() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

bool IsLoading() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return Splash::IsInstantiated() || UIScreenManager::Transitioning() || (race && race->EngineState() == ENGINESTATE::loading);
}

std::string DescribePlace() {
  const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault();
  const Ref<UIPopupBase> popup = popups ? popups->CurrentPopup() : nullptr;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  std::string place = UIScreenManager::GetActiveScreen();
  if (race) place += ", " + std::string(EnumNames<ENGINESTATE>::Of(race->EngineState()));
  if (popup) place += ", " + std::string(EnumNames<UIPopupType>::Of(popup->PopupType()));
  if (IsLoading()) place += ", loading";
  return place;
}

// Measures the work of each frame, without that of the simulated player.
struct FrameTimes {
  static constexpr double maxWork = .05;  // s; longer frames are visible as a hitch
  struct Statistics {
    int frames = 0;
    int hitches = 0;
    double longestHitch = 0;  // s
  };
  bool wasRacing = false;
  int races = 0;
  std::map<std::string, Statistics> places;
  void Frame(double seconds) {
    const double start = ProcessingTime();
    RunFrame(seconds);
    const double work = ProcessingTime() - start;
    const std::string place = DescribePlace();
    Statistics& statistics = places[place];
    ++statistics.frames;
    if (work > maxWork) {
      ++statistics.hitches;
      statistics.longestHitch = std::max(statistics.longestHitch, work);
      std::cout << "frame " << Clock::frame << " took " << int(work * 1000) << " ms at " << place << std::endl;
    }
    const bool isRacing = UIScreenManager::CurrentScreen() == UIScreenType::Game;
    if (wasRacing && !isRacing) ++races;
    wasRacing = isRacing;
  }
};

// In a race, draws the first frames of each stage and then a few, since software rendering is slow.
bool IsWorthDrawing() {
  constexpr int64_t firstFrames = 20, interval = 40;
  static ENGINESTATE state{};
  static int64_t stateStart = 0;  // frame
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return true;
  if (race->EngineState() != state) {
    state = race->EngineState();
    stateStart = Clock::frame;
  }
  return Clock::frame - stateStart < firstFrames || Clock::frame % interval == 0;
}

TEST(Evening, DISABLED_HasNoLongFrames) {
  const std::string data = TextVariable("PLAYER");
  ASSERT_NE(data, "") << "VEXA_ROAD_PLAYER must name the data folder of a player past the tutorials";
  NewPlayer::CopyData(data);
  NewPlayer::SetClockAhead(NumberVariable("DAYS", 0));
  Templates::Prepare();  // as the game does at its start
  int width = 0, height = 0;
  const bool isDrawn = !TextVariable("DRAWN").empty();
  const std::string size = TextVariable("DRAWN", "1280x720");
  ASSERT_EQ(std::sscanf(size.c_str(), "%dx%d", &width, &height), 2) << "VEXA_ROAD_DRAWN is a size: 640x360";
  Clock::isRealTime = isDrawn;  // things that are generated in the background take their real time
  Screen::SetDeviceSize(width, height);
  Display::Open(isDrawn ? Display::Kind::Window : Display::Kind::OffScreen);
  Display::SetUnwatched(!isDrawn);
  if (isDrawn) ShaderWarmup::Begin();
  const int lastRace = NumberVariable("RACES", 20);
  {
    world::CapturedLog logged;
    NewPlayer player(width, height, "en_GB");
    player.Launch();
    FrameTimes frameTimes;
    player.runFrame = [&](double seconds) {
      if (isDrawn) Display::SetUnwatched(!IsWorthDrawing());
      frameTimes.Frame(seconds);
    };
    for (int race = 1; race <= lastRace; ++race) {
      EXPECT_TRUE(player.PlayUntil([&] {
        return frameTimes.races >= race && UIScreenManager::CurrentScreen() == UIScreenType::Home && !IsLoading();
      })) << player.DescribeScreen();
      std::cout << "after " << race << " races: " << MegabytesInUse() << " MB, " << NewPlayer::DescribeProgress() << std::endl;
      if (HasFailure()) break;
    }
    for (auto& [place, statistics] : frameTimes.places)
      std::cout << statistics.frames << " frames at " << place << ", " << statistics.hitches << " hitches of up to "
                << int(statistics.longestHitch * 1000) << " ms" << std::endl;
    std::map<std::string, int> messages;
    for (const std::string& line : logged.lines)
      if (line.starts_with("error") || line.starts_with("warning")) ++messages[line.substr(0, 200)];
    for (const std::string& line : Shader::CompiledLate()) std::cout << "compiled late: " << line << std::endl;
    for (auto& [line, times] : messages) std::cout << times << " x " << line << std::endl;
  }
  Display::Close();
}

}  // namespace
