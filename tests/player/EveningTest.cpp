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
#include "tests/player/LongTests.h"
#include "tests/player/MegabytesInUse.h"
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

std::string DescribeSituation() {
  const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault();
  const Ref<UIPopupBase> popup = popups ? popups->CurrentPopup() : nullptr;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  std::string place = UIScreenManager::GetActiveScreen();
  if (race) place += ", " + std::string(EnumNames<ENGINESTATE>::Of(race->EngineState()));
  if (popup) place += ", " + std::string(EnumNames<UIPopupType>::Of(popup->PopupType()));
  if (IsLoading()) place += ", loading";
  return place;
}

// Runs the game's frames and measures the processing time of each. The simulated player's own work isn't included.
class FrameTimes {
 public:
  void Frame(double seconds) {
    constexpr double maxWork = .05;  // s; longer frames are visible as a hitch
    const double start = ProcessingTime();
    RunFrame(seconds);
    const double work = ProcessingTime() - start;
    const std::string place = DescribeSituation();
    Statistics& statistics = places[place];
    ++statistics.frames;
    if (work <= maxWork) return;
    ++statistics.hitches;
    statistics.longestHitch = std::max(statistics.longestHitch, work);
    std::cout << "frame " << Clock::frame << " took " << int(work * 1000) << " ms at " << place << std::endl;
  }
  void Print() const {
    for (auto& [place, statistics] : places)
      std::cout << statistics.frames << " frames at " << place << ", " << statistics.hitches << " hitches of up to "
                << int(statistics.longestHitch * 1000) << " ms" << std::endl;
  }

 private:
  struct Statistics {
    int frames = 0;
    int hitches = 0;
    double longestHitch = 0;  // s
  };
  std::map<std::string, Statistics> places;
};

// Chooses the frames to draw. Software rendering is slow, so of each stage of a race, only the first frames are all drawn, and then
// one in 40.
class DrawnFrames {
 public:
  bool IsNextDrawn() {
    constexpr int64_t firstFrames = 20, interval = 40;
    const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
    if (!race) return true;
    if (race->EngineState() != stage) {
      stage = race->EngineState();
      stageStart = Clock::frame;
    }
    return Clock::frame - stageStart < firstFrames || Clock::frame % interval == 0;
  }

 private:
  ENGINESTATE stage{};
  int64_t stageStart = 0;  // frame
};

void OpenDisplay(PictureSize size, bool isDrawn) {
  Clock::isRealTime = isDrawn;  // things that are generated in the background take their real time
  Screen::SetDeviceSize(size.width, size.height);
  Display::Open(isDrawn ? Display::Kind::Window : Display::Kind::OffScreen);
  Display::SetUnwatched(!isDrawn);
  if (isDrawn) ShaderWarmup::Begin();
}

TEST(Evening, DISABLED_CanBePlayedAndReportsLongFrames) {
  LoadPlayer();
  Templates::Prepare();  // as the game does at its start
  const bool isDrawn = !TextVariable("DRAWN").empty();
  const PictureSize size = DrawnSize("1280x720");
  OpenDisplay(size, isDrawn);
  {  // a block, so that the player's game ends before the display closes
    world::CapturedLog logged;
    NewPlayer player(size.width, size.height, "en_GB");
    player.Launch();
    FrameTimes frameTimes;
    DrawnFrames drawnFrames;
    RaceCounter counter;
    player.runFrame = [&](double seconds) {
      if (isDrawn) Display::SetUnwatched(!drawnFrames.IsNextDrawn());
      frameTimes.Frame(seconds);
      counter.Update();
    };
    const int lastRace = NumberVariable("RACES", 20);
    for (int race = 1; race <= lastRace && !HasFailure(); ++race) {
      const auto isHome = [&] {
        return counter.races >= race && UIScreenManager::CurrentScreen() == UIScreenType::Home && !IsLoading();
      };
      EXPECT_TRUE(player.PlayUntil(isHome)) << player.DescribeScreen();
      std::cout << "after " << race << " races: " << MegabytesInUse() << " MB, " << NewPlayer::DescribeProgress() << std::endl;
    }
    frameTimes.Print();
    for (const std::string& line : Shader::CompiledLate()) std::cout << "compiled late: " << line << std::endl;
    PrintCounted(logged.lines, [](auto& line) { return line.starts_with("error") || line.starts_with("warning"); });
  }
  Display::Close();
}

}  // namespace
