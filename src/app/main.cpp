// Puts the game together and runs its frames.
#include <chrono>
#include <cstdlib>
#include "app/Demo.h"
#include "engine/core/Core.h"
#include "engine/render/Display.h"
#include "engine/window/Screen.h"

using namespace engine;

static constexpr char usage[] = R"(./play [options]
  --headless              without a window or sound device
  --size 1280x720         of the window or picture
  --frames N              ends after N frames
  --demo NAME             shows one of these instead of the game
  --picture FILE.png      saves what is on the screen at the end
)";

struct Arguments {
  bool headless = false;
  int frames = -1;
  std::string demo, choice, picture;
};

static Arguments Read(int count, char** words) {
  Arguments read;
  for (int i = 1; i < count; ++i) {
    const std::string_view word = words[i];
    if (word == "--headless") { read.headless = true; continue; }
    const std::string value = i + 1 < count ? words[++i] : "";
    int width = 0, height = 0;
    if (value.empty()) throw std::invalid_argument(std::string(usage) + Demo::List());
    if (word == "--frames") read.frames = std::atoi(value.c_str());
    else if (word == "--picture") read.picture = value;
    else if (word == "--demo") read.demo = value.substr(0, value.find(':')), read.choice = value.substr(std::min(read.demo.size() + 1, value.size()));
    else if (word == "--size" && std::sscanf(value.c_str(), "%dx%d", &width, &height) == 2) Screen::SetSize(width, height);
    else throw std::invalid_argument("unknown option " + std::string(word) + "\n" + usage + Demo::List());
  }
  return read;
}

static void Run(const Arguments& arguments) {
  const Demo* demo = arguments.demo.empty() ? nullptr : Demo::Find(arguments.demo);
  if (!arguments.demo.empty() && !demo) throw std::invalid_argument("no demo " + arguments.demo + "; there are\n" + Demo::List());
  if (!arguments.headless) Display::Open(Display::Kind::Window, "Vexa Road");
  else if (!arguments.picture.empty()) Display::Open(Display::Kind::OffScreen);

  int frames = arguments.frames;
  if (demo) demo->begin(arguments.choice);
  if (demo && frames < 0 && !arguments.picture.empty()) frames = int(demo->seconds * 60);
  auto last = std::chrono::steady_clock::now();
  for (int i = 0; i != frames && !Display::IsQuitAsked(); ++i) {
    const auto now = std::chrono::steady_clock::now();
    RunFrame(arguments.headless ? 1 / 60. : std::chrono::duration<double>(now - std::exchange(last, now)).count());
  }
  if (!arguments.picture.empty()) Display::SavePicture(arguments.picture);
}

int main(int count, char** words) {
  try {
    Run(Read(count, words));
    return 0;
  } catch (const std::exception& fault) {
    std::fprintf(stderr, "%s\n", fault.what());
    return 1;
  }
}
