/*
 * Converts small replays to CSV text and compares the rows, columns and file names. The selected
 * columns are flags joined with |, and their order in the output is fixed by the exporter. One
 * overload returns the text itself, the other takes a folder and a name and returns the path of
 * the saved file.
 */
#include "engine/storage/Files.h"
#include "game/race/replays/Replay.h"
#include "tests/World.h"
#include "tools/replays/ReplayCsvExport.h"

using namespace engine;
using namespace KovraEngine::Replays;

static Replay TwoKeyframes() {
  Replay replay;
  replay.AddKeyframe({.Timestamp = .5f,
      .Position = {1, 2, 3},
      .Rotation = Euler(0, 90, 0),
      .Flags = ReplayKeyframe::Crashed | ReplayKeyframe::Grounded});
  replay.AddKeyframe({.Timestamp = .75f, .Position = {1, 2, 3.5f}, .Rotation = Euler(0, 90, 0)});
  return replay;
}

TEST(ReplayCsv, BeginsWithHeadersOnRequest) {
  // An empty replay leaves just the header line, in which Flags takes up three columns.
  EXPECT_EQ(ReplayCsvExport::KeyframesToCsv(Replay(), ReplayCsvExport::Headers | ReplayCsvExport::Flags, ";"),
      "Crashed;Boosting;Grounded\n");
}

TEST(ReplayCsv, HasARowForEachKeyframe) {
  const auto columns =
      ReplayCsvExport::Timestamp | ReplayCsvExport::DeltaTime | ReplayCsvExport::DeltaPosition | ReplayCsvExport::Flags;
  // The first row has no predecessor, so its differences are 0. The second is .25 s and .5 m in z
  // later.
  EXPECT_EQ(ReplayCsvExport::KeyframesToCsv(TwoKeyframes(), columns, ","),
      "0.5,0,0,0,0,TRUE,FALSE,TRUE\n"
      "0.75,0.25,0,0,0.5,FALSE,FALSE,FALSE\n");
}

TEST(ReplayCsv, HasSeventeenColumnsIfAllAreSelected) {
  const std::string all = ReplayCsvExport::KeyframesToCsv(TwoKeyframes(), ReplayCsvExport::All, ",");
  const std::string firstRow = all.substr(0, all.find('\n'));
  EXPECT_EQ(std::ranges::count(firstRow, ',') + 1, 17);
}

TEST(ReplayCsv, KeepsEarlierFilesOfTheSameName) {
  const auto save = [] {
    return ReplayCsvExport::KeyframesToCsv(TwoKeyframes(), ReplayCsvExport::All, Files::DataFolder(), "drive.csv", ",");
  };
  EXPECT_THAT(save(), testing::EndsWith("drive.csv"));
  // The number goes before the extension.
  EXPECT_THAT(save(), testing::EndsWith("drive1.csv"));
}
