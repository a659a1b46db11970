#include "engine/storage/Tar.h"
#include "tests/World.h"

using namespace engine;

// Changes the kind of the first record, and the checksum of its header: the sum of the bytes, in six octal digits.
static void SetKindOfFirstRecord(std::string& archive, char kind) {
  constexpr size_t checksumPosition = 148, checksumLength = 6, kindPosition = 156;
  const int oldChecksum = std::stoi(archive.substr(checksumPosition, checksumLength), nullptr, /*base=*/8);
  const int newChecksum = oldChecksum + kind - archive[kindPosition];
  char digits[checksumLength + 1];
  std::snprintf(digits, sizeof digits, "%06o", unsigned(newChecksum));
  archive.replace(checksumPosition, checksumLength, digits);
  archive[kindPosition] = kind;
}

// WriteTar refuses paths of more than 100 bytes. Other programs store such a path in a record of its own, before that of the file.
TEST(Tar, ReadsTheLongPathsOfOtherPrograms) {
  constexpr char longPathKind = 'L';
  const std::string longPath = "folder/" + std::string(120, 'a');
  std::string archive = WriteTar({{"././@LongLink", longPath}, {longPath.substr(0, 100), "wheels"}});
  SetKindOfFirstRecord(archive, longPathKind);
  EXPECT_EQ(ReadTar(archive), (TarFiles{{longPath, "wheels"}}));
}
