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
#include "tests/player/LongTests.h"
#include "tests/player/NewPlayer.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "tools/MegabytesInUse.h"

using namespace engine;

namespace {

// ---- what the game is doing

bool IsLoading() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool isRaceLoading = race && race->EngineState() == ENGINESTATE::loading;
  return Splash::IsInstantiated() || UIScreenManager::Transitioning() || isRaceLoading;
}

// Returns the screen, the state of the race and the popup, such as "Game, running, Conversation".
std::string DescribeSituation() {
  std::string situation = UIScreenManager::GetActiveScreen();
  if (const Ref<GameEngine> race = GameEngine::InstanceOrDefault())
    situation += ", " + std::string(EnumNames<ENGINESTATE>::Of(race->EngineState()));
  const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault();
  const Ref<UIPopupBase> popup = popups ? popups->CurrentPopup() : nullptr;
  if (popup) situation += ", " + std::string(EnumNames<UIPopupType>::Of(popup->PopupType()));
  if (IsLoading()) situation += ", loading";
  return situation;
}

// ---- measurements

// Returns the seconds of processor time that this thread has used. They don't include waiting for other programs.
double ProcessingTime() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

// Runs the game's frames and measures the processing time of each. The simulated player's own work isn't included.
class FrameTimes {
 public:
  void MeasureFrame(double seconds) {
    constexpr double maxWork = .05;  // s; longer frames are visible as a hitch
    const double start = ProcessingTime();
    RunFrame(seconds);
    const double work = ProcessingTime() - start;

    const std::string situation = DescribeSituation();
    Statistics& statistics = bySituation[situation];
    ++statistics.frames;
    if (work <= maxWork) return;
    ++statistics.hitches;
    statistics.longestHitch = std::max(statistics.longestHitch, work);
    std::cout << "frame " << Clock::frame << " took " << int(work * 1000) << " ms at " << situation << std::endl;
  }

  void Print() const {
    for (auto& [situation, statistics] : bySituation)
      std::cout << statistics.frames << " frames at " << situation << ", " << statistics.hitches << " hitches of up to "
                << int(statistics.longestHitch * 1000) << " ms" << std::endl;
  }

 private:
  struct Statistics {
    int frames = 0;
    int hitches = 0;
    double longestHitch = 0;  // s
  };
  std::map<std::string, Statistics> bySituation;
};

// ---- drawing

// Chooses the frames to draw. Software rendering is slow, so only the first frames of each stage of a race are all drawn, and then
// one frame in 40.
class DrawnFrames {
 public:
  bool IsNextDrawn() {
    constexpr int64_t firstFrames = 20;
    constexpr int64_t interval = 40;  // frames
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

}  // namespace

TEST(Evening, DISABLED_CanBePlayedAndReportsLongFrames) {
  ContinueSelectedGame();
  Templates::Prepare();  // as the game does at its start
  const bool isDrawn = !TextVariable("DRAWN").empty();
  const PictureSize size = DrawnSize("1280x720");
  OpenDisplay(size, isDrawn);

  const world::CapturedLog log;
  NewPlayer player(size.width, size.height, "en_GB");
  player.Launch();
  FrameTimes frameTimes;
  DrawnFrames drawnFrames;
  RaceCounter races;
  player.runFrame = [&](double seconds) {
    if (isDrawn) Display::SetUnwatched(!drawnFrames.IsNextDrawn());
    frameTimes.MeasureFrame(seconds);
    races.Update();
  };

  const int wantedRaces = NumberVariable("RACES", 20);
  for (int race = 1; race <= wantedRaces && !HasFailure(); ++race) {
    EXPECT_TRUE(player.PlayUntil([&] { return races.Count() >= race && IsAtHome(); })) << player.DescribeScreen();
    std::cout << "after " << race << " races: " << MegabytesInUse() << " MB, " << NewPlayer::DescribeProgress() << std::endl;
  }
  player.Quit();  // before the display closes, since the game's textures belong to it
  Display::Close();

  frameTimes.Print();
  for (const std::string& shader : Shader::CompiledLate()) std::cout << "compiled late: " << shader << std::endl;
  PrintCounted(log.lines, [](auto& line) { return line.starts_with("error") || line.starts_with("warning"); });
}
