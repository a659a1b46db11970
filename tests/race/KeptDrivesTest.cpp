// Checks that a change leaves every race exactly as it was. Run it before and after the change:
//   VEXA_ROAD_DRIVES=FOLDER build/test-race --gtest_also_run_disabled_tests --gtest_filter='*KeptDrives*'
// The first run stores the position of every car in every frame, in one file per race. Later runs compare the positions with these
// files, to the last digit. The files are numbered like the races, so the change must not add or remove races.
// With GTEST_TOTAL_SHARDS=8 GTEST_SHARD_INDEX=0, only every eighth race is driven, which takes a minute or two.
#include <charconv>
#include "engine/storage/Files.h"
#include "tests/race/DriveToTheEnd.h"

using namespace engine;
using namespace KovraEngine;

using Drive = std::vector<std::string>;  // a line for each frame, with the positions of all cars

static std::string PositionsOfCars() {
  std::string line;
  for (const Ref<DriftCar>& car : GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc()) {
    const Vector3 position = car ? PositionOf(*car) : Vector3Zero;
    for (const float coordinate : {position.x, position.y, position.z}) {
      char digits[24];  // enough for any float
      const auto result = std::to_chars(digits, std::end(digits), coordinate);
      line.append(digits, result.ptr);
      line += ' ';
    }
  }
  return line;
}

// Returns an empty drive if the race doesn't start.
static Drive DriveRace(DRace& rules, SheetRace::Driver driver) {
  constexpr int seed = 7;
  Random::Seed(seed);
  SheetRace session(rules);
  if (!session.StartFairRace(driver, seed)) return {};
  Drive drive;
  const auto skill = driver == SheetRace::Driver::AI ? std::nullopt : std::optional(practised);
  DriveToTheEnd(session, skill, /*timeLimit=*/100, [&] { drive.push_back(PositionsOfCars()); });
  return drive;
}

static void ExpectSameDrive(const Drive& drive, const Drive& storedDrive) {
  const auto firstDifference = std::ranges::mismatch(drive, storedDrive).in1;
  EXPECT_TRUE(drive == storedDrive) << "differs from frame " << firstDifference - drive.begin() << " on";
}

struct DISABLED_KeptDrives : testing::TestWithParam<int> {};

TEST_P(DISABLED_KeptDrives, StayExactlyTheSame) {
  const int number = GetParam();
  const std::string folder = TextVariable("DRIVES");
  ASSERT_FALSE(folder.empty()) << "set VEXA_ROAD_DRIVES to the folder of the drives";
  const Row<DRace> rules = SheetRace::Numbered(number);
  if (!rules) GTEST_SKIP();
  SCOPED_TRACE(rules->id);
  const auto driver = number % 2 ? SheetRace::Driver::SimulatedPlayer : SheetRace::Driver::AI;  // the drivers take turns
  const Drive drive = DriveRace(*rules, driver);
  ASSERT_FALSE(drive.empty()) << "the race didn't start";

  const std::string path = folder + "/" + std::to_string(number) + " " + rules->id + ".txt";
  if (Files::Exists(path)) {
    ExpectSameDrive(drive, Files::ReadAllLines(path));
  } else {
    Files::WriteAllLines(path, drive);
    std::cout << "stored " << path << std::endl;
  }
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_KeptDrives, SheetRace::Numbers());
