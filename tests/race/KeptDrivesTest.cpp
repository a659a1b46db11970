// Checks that a change leaves every race exactly as it was. Run it before and after the change:
//   VEXA_ROAD_DRIVES=FOLDER build/test-race --gtest_also_run_disabled_tests --gtest_filter='*KeptDrives*'
// The first run stores the drives in the folder. Later runs compare them: the position of every car in every frame, to the last
// digit. The files are numbered like the races, so the change must not add or remove races. The test is called DISABLED_, so it
// runs only on request, see tests/README.md. GTEST_TOTAL_SHARDS=8 GTEST_SHARD_INDEX=0 drives every eighth race of the sheets, which
// takes a minute or two.
#include <charconv>
#include "engine/storage/Files.h"
#include "tests/race/DriveToTheEnd.h"

using namespace engine;
using namespace KovraEngine;

// Returns the positions of all cars in this frame as one line.
static std::string PositionsOfCars() {
  std::string line;
  for (const Ref<DriftCar>& car : GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc()) {
    const Vector3 position = car ? PositionOf(*car) : Vector3Zero;
    for (const float coordinate : {position.x, position.y, position.z}) {
      char digits[24];
      line.append(digits, std::to_chars(digits, std::end(digits), coordinate).ptr);
      line += ' ';
    }
  }
  return line;
}

// Drives the race, and returns one line per frame.
static std::vector<std::string> DriveRace(DRace& rules, SheetRace::Driver driver) {
  constexpr int seed = 7;
  Random::Seed(seed);
  SheetRace session(rules);
  if (!session.StartFairRace(driver, seed)) return {};
  std::vector<std::string> drive;
  const auto skill = driver == SheetRace::Driver::AI ? std::nullopt : std::optional(practised);
  DriveToTheEnd(session, skill, /*timeLimit=*/100, [&] { drive.push_back(PositionsOfCars()); });
  return drive;
}

struct DISABLED_KeptDrives : testing::TestWithParam<int> {};

TEST_P(DISABLED_KeptDrives, StayExactlyTheSame) {
  const std::string folder = TextVariable("DRIVES");
  ASSERT_FALSE(folder.empty()) << "set VEXA_ROAD_DRIVES to the folder of the drives";
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  const std::string path = folder + "/" + std::to_string(GetParam()) + " " + rules->id + ".txt";
  const auto driver = GetParam() % 2 ? SheetRace::Driver::SimulatedPlayer : SheetRace::Driver::AI;  // the drivers take turns
  const std::vector<std::string> drive = DriveRace(*rules, driver);
  ASSERT_FALSE(drive.empty()) << rules->id << " didn't begin";
  if (!Files::Exists(path)) {
    Files::WriteAllLines(path, drive);
    std::cout << "stored " << path << std::endl;
    return;
  }
  const std::vector<std::string> before = Files::ReadAllLines(path);
  const size_t frame = size_t(std::ranges::mismatch(drive, before).in1 - drive.begin());
  EXPECT_TRUE(drive == before) << rules->id << " differs from frame " << frame << " on";
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_KeptDrives, SheetRace::Numbers());
