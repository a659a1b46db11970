#include "engine/storage/Tar.h"
#include "tests/World.h"

using namespace engine;

// Archives made by other programs can have paths of more than 100 bytes.
TEST(Tar, ReadsTheLongPathsOfOtherPrograms) {
  const std::string longPath = std::string(120, 'a') + "/car.json";
  std::string archive = WriteTar({{"././@LongLink", longPath}, {longPath.substr(0, 100), "wheels"}});
  // The first record gets the kind 'L', which makes its content the path of the next record.
  constexpr size_t kindPosition = 156, checksumPosition = 148;
  archive[kindPosition] = 'L';
  // The checksum is the sum of all bytes, of which one was '0' before.
  const int checksum = std::stoi(archive.substr(checksumPosition, 6), nullptr, 8) + 'L' - '0';
  char digits[8];
  std::snprintf(digits, sizeof digits, "%06o", unsigned(checksum));
  archive.replace(checksumPosition, 6, digits);
  EXPECT_EQ(ReadTar(archive), (TarFiles{{longPath, "wheels"}}));
}
