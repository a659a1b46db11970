#include "app/Pictures.h"
#include "engine/core/Frame.h"
#include "engine/core/Option.h"
#include "engine/core/Program.h"
#include "engine/render/Display.h"

using namespace engine;

// ---- the options

static std::string picturePath;  // "" without --picture
static const Option pictureOption(
    "picture", "FILE.png", "saves a screenshot at the end", [](const std::string& path) { picturePath = path; });

static int filmInterval = 0;    // number of frames from one picture of the film to the next; 0 without --film
static int firstFilmFrame = 1;  // in frame 0, nothing is drawn yet
static const Option filmOption("film", "N",
    "with --picture: also saves every Nth frame, as FILE-0120.png;\n"
    "1:900 saves every frame from frame 900 on",
    [](const std::string& text) {
      const size_t colon = text.find(':');
      filmInterval = Option::ParseNumber(text.substr(0, colon));
      if (colon != text.npos) firstFilmFrame = std::max(Option::ParseNumber(text.substr(colon + 1)), 1);
    });

bool IsPictureRequested() { return !picturePath.empty(); }

// ---- the pictures

static bool IsFilmed(int frame) { return filmInterval > 0 && frame >= firstFilmFrame && frame % filmInterval == 0; }

// Some effects depend on the frames before. So four frames are drawn for the last picture, but only three for each picture of a
// film, which would otherwise take much longer.
bool IsNeededForPicture(int frame) {
  const bool isNearEnd = Program::frameLimit >= 0 && Program::frameLimit - frame <= 4;
  return isNearEnd || IsFilmed(frame) || IsFilmed(frame + 1) || IsFilmed(frame + 2);
}

void SaveFilmFrame(int frame) {
  if (!IsFilmed(frame) || !IsPictureRequested()) return;
  char number[16];
  std::snprintf(number, sizeof number, "%04d", frame);
  Display::SaveScreenshot(picturePath.substr(0, picturePath.rfind('.')) + "-" + number + ".png");
}

void SaveLastPicture() {
  if (Program::isQuitting) {  // the program ends before the frame limit, so the last frame may not have been drawn
    Display::SetUnwatched(false);
    RunFrame(0);
  }
  Display::SaveScreenshot(picturePath);
}
