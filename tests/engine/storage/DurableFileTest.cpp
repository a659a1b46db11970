#include "engine/storage/DurableFile.h"
#include "engine/storage/Files.h"
#include "tests/World.h"

using namespace engine;

static std::string InDataFolder(const char* name) { return Files::DataFolder() + "/" + name; }

// Returns the text of a DurableFile, or "none" if it has none. The text "damaged" counts as damaged.
static std::string Read(const std::string& path) {
  std::string result = "none";
  DurableFile(path).Read([&](const std::string& text) {
    if (text == "damaged") throw std::invalid_argument("it makes no sense");
    result = text;
  });
  return result;
}

TEST(DurableFile, RemovesTheRestOfAnUnfinishedWrite) {
  const std::string unfinished = InDataFolder(".kept.AbCdEf");
  Files::WriteAllText(unfinished, "half of it");
  EXPECT_EQ(Read(InDataFolder("kept")), "none");
  EXPECT_FALSE(Files::Exists(unfinished));
}

TEST(DurableFile, RestoresThePreviousTextIfTheFileIsLost) {
  const std::string path = InDataFolder("lost");
  for (const char* text : {"one", "two", "three"}) DurableFile(path).Write(text);
  EXPECT_EQ(Read(path), "three");
  Files::Delete(path);
  EXPECT_EQ(Read(path), "two");
}

TEST(DurableFile, KeepsDamagedFilesUnderAnotherName) {
  const std::string path = InDataFolder("damaged");
  for (const char* text : {"one", "two"}) DurableFile(path).Write(text);
  const world::CapturedLog log;
  for (int i = 0; i < 2; ++i) {
    Files::WriteAllText(path, "damaged");
    EXPECT_EQ(Read(path), "one");
  }
  EXPECT_TRUE(log.Has(path + " is damaged (it makes no sense); it is kept as " + path + ".damaged2"));
  Files::WriteAllText(path + ".last", "damaged");
  EXPECT_EQ(Read(path), "none") << "the previous version is damaged, too";
}

TEST(DurableFile, CantBeUsedByTwoProgramsAtOnce) {
  const std::string path = InDataFolder("first start/kept");  // the folder doesn't exist yet
  {
    const DurableFile mine(path);
    EXPECT_THROW(DurableFile{path}, std::runtime_error);  // throws after waiting for 3 s
  }
  EXPECT_NO_THROW(DurableFile{path});
}
