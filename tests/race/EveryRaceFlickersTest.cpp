// Reports where the picture alternates between light and dark in the races of the sheets. Since it renders the frames, a race takes
// half a minute, and this test runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceFlickers*'
#include <numeric>
#include "tests/race/RenderedRace.h"
#include "tests/race/TrackPlace.h"

using namespace engine;

static constexpr int blockSize = 8;  // pixels
static constexpr int blocksPerRow = pictureWidth / blockSize;
static constexpr int blockCount = blocksPerRow * (pictureHeight / blockSize);
using Blocks = std::vector<float>;  // brightness of each block, 0 to 255

static float BrightnessOf(uint32_t pixel) {
  const uint32_t red = pixel & 255, green = pixel >> 8 & 255, blue = pixel >> 16 & 255;
  return .3f * float(red) + .6f * float(green) + .1f * float(blue);
}

static Blocks BlocksOf(const Texture& picture) {
  Blocks blocks(blockCount);
  for (int y = 0; y < pictureHeight; ++y)
    for (int x = 0; x < pictureWidth; ++x) {
      const float brightness = BrightnessOf(picture.pixels[size_t(y * pictureWidth + x)]);
      blocks[size_t(y / blockSize * blocksPerRow + x / blockSize)] += brightness / (blockSize * blockSize);
    }
  return blocks;
}

// Returns by how much each block flickers, on average of all frames. A block flickers in a frame if its brightness rises in this
// frame, but falls in the frames before and after, or the other way round.
static Blocks FlickerOf(const std::vector<Blocks>& series) {
  Blocks flicker(blockCount);
  for (size_t t = 2; t + 1 < series.size(); ++t)
    for (size_t i = 0; i < flicker.size(); ++i) {
      const float before = series[t - 1][i] - series[t - 2][i];
      const float now = series[t][i] - series[t - 1][i];
      const float after = series[t + 1][i] - series[t][i];
      const bool alternates = now * before < 0 && now * after < 0;
      if (alternates) flicker[i] += std::min({std::abs(before), std::abs(now), std::abs(after)});
    }
  for (float& sum : flicker) sum /= float(series.size());
  return flicker;
}

// Prints how much the picture flickers, and where most. x and y are the top left corner of that block.
static void PrintFlicker(const Blocks& flicker, const std::string& name, const std::string& place) {
  const int worst = int(std::ranges::max_element(flicker) - flicker.begin());
  const int column = worst % blocksPerRow, row = worst / blocksPerRow;
  const int x = column * blockSize;
  const int y = pictureHeight - (row + 1) * blockSize;  // the rows begin at the bottom of the picture
  const float average = std::accumulate(flicker.begin(), flicker.end(), 0.f) / float(flicker.size());
  std::cout << "flickers\t" << name << "\tby " << flicker[size_t(worst)] << " at " << x << ' ' << y;
  std::cout << ", the whole picture by " << average << '\t' << place << std::endl;
}

struct DISABLED_EveryRaceFlickers : testing::TestWithParam<int> {};

// Analyses half a second at intervals of some seconds. Particles flicker more than in the game: here they move only every .09 s,
// since the display is unwatched.
TEST_P(DISABLED_EveryRaceFlickers, PrintAReport) {
  constexpr float interval = 7;  // s
  constexpr size_t frames = 32;
  float nextTime = 4;  // s of the race
  std::vector<Blocks> series;
  DriveAndRender(GetParam(), [&](SheetRace& session, Camera& camera) {
    if (session.race->TimeElapsed() < nextTime) return;
    const Owned<Texture> picture = PictureOf(camera);
    series.push_back(BlocksOf(*picture));
    if (series.size() < frames) return;

    const std::string name = session.row.id + "-" + std::to_string(int(nextTime));
    PrintFlicker(FlickerOf(series), name, PlaceOf(session.Player()));
    SavePicture(*picture, name);
    series.clear();
    nextTime = session.race->TimeElapsed() + interval;
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceFlickers, SheetRace::Numbers());
