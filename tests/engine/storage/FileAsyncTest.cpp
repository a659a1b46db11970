/*
 * Checks that background file tasks run one after another and that each returned task gives its
 * result, an error text or, once disposed, an empty result. Writes are started without waiting, so
 * the reads after them rely on the order of the tasks.
 */
#include "engine/storage/FileAsync.h"
#include "tests/World.h"

using namespace engine;

TEST(FileAsync, RunsTasksInOrder) {
  const std::string path = Files::DataFolder() + "/number";
  // Nothing waits for these writes, so 49 is read only if the read runs after the last of them.
  for (int i = 0; i < 50; ++i) FileAsync::WriteAllText(path, std::to_string(i));
  EXPECT_EQ(FileAsync::ReadAllText(path)->Result(), "49");
}

TEST(FileAsync, WritesAndReadsLines) {
  const std::string path = Files::DataFolder() + "/lines";
  const std::vector<std::string> lines{"é", "h\U0001F600"};
  FileAsync::WriteAllLines(path, lines, Files::Encoding::Utf16);
  EXPECT_EQ(FileAsync::ReadAllLines(path)->Result(), lines);
}

TEST(FileAsync, ReportsErrors) {
  const auto missing = FileAsync::ReadAllBytes(Files::DataFolder() + "/nowhere");
  missing->Wait();
  EXPECT_TRUE(missing->IsFailed());
  EXPECT_TRUE(missing->Result().empty());
  EXPECT_THAT(missing->Exception(), testing::HasSubstr("nowhere: No such file"));
}

TEST(FileAsync, ADisposedTaskHasNoResult) {
  const std::string path = Files::DataFolder() + "/file";
  Files::WriteAllText(path, "text");
  const auto read = FileAsync::ReadAllText(path);
  read->Wait();
  read->Dispose();
  EXPECT_TRUE(read->IsComplete());
  EXPECT_TRUE(read->Result().empty());
}
