// Reports where the picture alternates between light and dark in the races of the sheets. Since it renders the frames, a race takes
// half a minute, and this test runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceFlickers*'
#include <numeric>
#include "tests/race/RenderedRace.h"
#include "tests/race/TrackPlace.h"

using namespace engine;

// The picture is divided into square blocks. They are numbered row by row, from the bottom left corner, like the pixels.
static constexpr int blockSize = 8;  // pixels
static constexpr int blocksPerRow = pictureWidth / blockSize;
static constexpr int blockCount = blocksPerRow * (pictureHeight / blockSize);
using Blocks = std::vector<float>;  // a value for each block

static float BrightnessOf(uint32_t pixel) {  // 0 to 255
  const uint32_t red = pixel & 255, green = pixel >> 8 & 255, blue = pixel >> 16 & 255;
  return .3f * float(red) + .6f * float(green) + .1f * float(blue);
}

// Returns the average brightness of each block.
static Blocks BrightnessOfBlocks(const Texture& picture) {
  Blocks brightness(blockCount);
  for (int y = 0; y < pictureHeight; ++y)
    for (int x = 0; x < pictureWidth; ++x) {
      const int block = y / blockSize * blocksPerRow + x / blockSize;
      const uint32_t pixel = picture.pixels[size_t(y * pictureWidth + x)];
      brightness[size_t(block)] += BrightnessOf(pixel) / (blockSize * blockSize);
    }
  return brightness;
}

// Returns by how much each block flickers, on average of all frames. A block flickers in a frame if its brightness rises in this
// frame, but falls in the frames before and after, or the other way round.
static Blocks FlickerOf(const std::vector<Blocks>& frames) {
  Blocks flicker(blockCount);
  for (size_t frame = 2; frame + 1 < frames.size(); ++frame)
    for (size_t block = 0; block < flicker.size(); ++block) {
      const auto changeIn = [&](size_t index) { return frames[index][block] - frames[index - 1][block]; };
      const float before = changeIn(frame - 1), now = changeIn(frame), after = changeIn(frame + 1);
      const bool alternates = now * before < 0 && now * after < 0;
      if (alternates) flicker[block] += std::min({std::abs(before), std::abs(now), std::abs(after)});
    }
  for (float& sum : flicker) sum /= float(frames.size());
  return flicker;
}

// Prints how much the picture flickers, and where most: the top left corner of that block, in pixels from the picture's top left
// corner.
static void PrintFlicker(const Blocks& flicker, const std::string& name, const std::string& place) {
  const int worst = int(std::ranges::max_element(flicker) - flicker.begin());
  const int column = worst % blocksPerRow, rowFromBottom = worst / blocksPerRow;
  const int x = column * blockSize;
  const int y = pictureHeight - (rowFromBottom + 1) * blockSize;
  const float average = std::accumulate(flicker.begin(), flicker.end(), 0.f) / float(flicker.size());
  std::cout << "flickers\t" << name << "\tby " << flicker[size_t(worst)] << " at " << x << ' ' << y;
  std::cout << ", the whole picture by " << average << '\t' << place << std::endl;
}

struct DISABLED_EveryRaceFlickers : testing::TestWithParam<int> {};

// Particles flicker more than in the game: they move only every .09 s, since nothing is displayed.
TEST_P(DISABLED_EveryRaceFlickers, PrintAReport) {
  constexpr float interval = 7;             // s between two analyses
  constexpr size_t framesPerAnalysis = 32;  // half a second
  float nextTime = 4;                       // s of the race
  std::vector<Blocks> frames;
  DriveAndRender(GetParam(), [&](SheetRace& session, Camera& camera) {
    if (session.race->TimeElapsed() < nextTime) return;
    const Owned<Texture> picture = PictureOf(camera);
    frames.push_back(BrightnessOfBlocks(*picture));
    if (frames.size() < framesPerAnalysis) return;

    const std::string name = session.row.id + "-" + std::to_string(int(nextTime));
    PrintFlicker(FlickerOf(frames), name, PlaceOf(session.Player()));
    SavePicture(*picture, name);
    frames.clear();
    nextTime = session.race->TimeElapsed() + interval;
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceFlickers, SheetRace::Numbers());
