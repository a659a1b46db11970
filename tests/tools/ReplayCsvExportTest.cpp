#include "game/race/replays/Replay.h"
#include "tests/World.h"
#include "tools/replays/ReplayCsvExport.h"

using namespace engine;
using namespace KovraEngine::Replays;

TEST(ReplayCsv, HasARowForEachKeyframe) {
  Replay replay;
  EXPECT_EQ(ReplayCsvExport::KeyframesToCsv(replay, ReplayCsvExport::Headers | ReplayCsvExport::Flags, ";"),
      "Crashed;Boosting;Grounded\n");
  ReplayKeyframe frame{.Timestamp = .5f,
      .Position = {1, 2, 3},
      .Rotation = Euler(0, 90, 0),
      .Flags = ReplayKeyframe::Crashed | ReplayKeyframe::Grounded};
  replay.AddKeyframe(frame);
  frame.Timestamp = .75f;
  frame.Position.z = 3.5f;
  frame.Flags = 0;
  replay.AddKeyframe(frame);
  EXPECT_EQ(
      ReplayCsvExport::KeyframesToCsv(replay,
          ReplayCsvExport::Timestamp | ReplayCsvExport::DeltaTime | ReplayCsvExport::DeltaPosition | ReplayCsvExport::Flags, ","),
      "0.5,0,0,0,0,TRUE,FALSE,TRUE\n0.75,0.25,0,0,0.5,FALSE,FALSE,FALSE\n");
  const std::string all = ReplayCsvExport::KeyframesToCsv(replay, ReplayCsvExport::All, ",");
  EXPECT_EQ(std::ranges::count(all.substr(0, all.find('\n')), ','), 16);

  const std::string folder = testing::TempDir();
  const std::string first = ReplayCsvExport::KeyframesToCsv(replay, ReplayCsvExport::All, folder, "drive.csv", ",");
  const std::string second = ReplayCsvExport::KeyframesToCsv(replay, ReplayCsvExport::All, folder, "drive.csv", ",");
  EXPECT_FALSE(first.empty());
  EXPECT_FALSE(second.empty());
  EXPECT_NE(first, second);
  for (const std::string& path : {first, second}) std::remove(path.c_str());
}
