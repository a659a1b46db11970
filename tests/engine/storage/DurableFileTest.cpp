/*
 * Checks that a saved text survives interrupted writes, loss and damage: the tests put the disk
 * into such a state with plain Files calls, then read it through a new DurableFile. Apart from the
 * last test, each DurableFile is a temporary that ends with its statement, since one that still
 * exists blocks another on the same path.
 */
#include "engine/storage/DurableFile.h"
#include "engine/storage/Files.h"
#include "tests/World.h"

using namespace engine;

static std::string PathOf(const char* name) { return Files::DataFolder() + "/" + name; }

// Reads the file as after a restart of the game. Returns its text, or "none" if it has none. The text "damaged" counts as invalid.
static std::string Read(const std::string& path) {
  std::string result = "none";
  // An exception from this callback rejects the text and makes DurableFile turn to the previous
  // version, so result is set only after the check.
  DurableFile(path).Read([&](const std::string& text) {
    if (text == "damaged") throw std::invalid_argument("it makes no sense");
    result = text;
  });
  return result;
}

TEST(DurableFile, RemovesTheRestOfAnUnfinishedWrite) {
  const std::string unfinished = PathOf(".settings.AbCdEf");  // the name of a temporary file
  Files::WriteAllText(unfinished, "half of it");
  EXPECT_EQ(Read(PathOf("settings")), "none");
  EXPECT_FALSE(Files::Exists(unfinished));
}

TEST(DurableFile, RestoresThePreviousTextIfTheFileIsLost) {
  const std::string path = PathOf("settings");
  // The third write makes "previous" the fallback in place of "first".
  for (const char* text : {"first", "previous", "latest"}) DurableFile(path).Write(text);
  EXPECT_EQ(Read(path), "latest");
  Files::Delete(path);
  EXPECT_EQ(Read(path), "previous");
}

TEST(DurableFile, KeepsDamagedFilesUnderAnotherName) {
  const std::string path = PathOf("settings");
  for (const char* text : {"previous", "latest"}) DurableFile(path).Write(text);
  const world::CapturedLog log;
  // In the second round ".damaged" is taken, hence the number. Both rounds expect "previous", so a
  // recovery must not use up the fallback.
  for (const char* keptAs : {".damaged", ".damaged2"}) {
    Files::WriteAllText(path, "damaged");
    EXPECT_EQ(Read(path), "previous");
    EXPECT_TRUE(log.Has(path + " is damaged (it makes no sense); it is kept as " + path + keptAs));
    EXPECT_EQ(Files::ReadAllText(path + keptAs), "damaged");
  }
}

TEST(DurableFile, HasNoTextIfBothVersionsAreDamaged) {
  const std::string path = PathOf("settings");
  const world::CapturedLog log;
  Files::WriteAllText(path, "damaged");
  // The fallback is stored under the suffix ".last".
  Files::WriteAllText(path + ".last", "damaged");
  EXPECT_EQ(Read(path), "none");
}

TEST(DurableFile, CreatesItsFolder) {
  const std::string path = PathOf("first start/settings");
  DurableFile(path).Write("text");
  EXPECT_EQ(Read(path), "text");
}

TEST(DurableFile, CantBeUsedTwiceAtOnce) {
  const std::string path = PathOf("settings");
  {
    const DurableFile first(path);
    EXPECT_THROW(DurableFile{path}, std::runtime_error);  // throws after waiting for 3 s
  }
  // The path is free again because first was destroyed at the end of the block.
  EXPECT_NO_THROW(DurableFile{path});
}
