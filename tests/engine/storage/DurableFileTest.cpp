#include "engine/storage/DurableFile.h"
#include "engine/storage/Files.h"
#include "tests/World.h"

using namespace engine;

static std::string InDataFolder(const char* name) { return Files::DataFolder() + "/" + name; }

TEST(DurableFile, RestoresThePreviousTextIfLostOrDamaged) {
  const std::string path = InDataFolder("kept"), last = path + ".last";
  const auto read = [&] {
    std::string text = "none";
    DurableFile(path).Read([&](const std::string& kept) {
      if (kept == "damaged") throw std::invalid_argument("it makes no sense");
      else text = kept;
    });
    return text;
  };
  Files::WriteAllText(InDataFolder(".kept.AbCdEf"), "half of it");  // left by a program that was killed while writing
  EXPECT_EQ(read(), "none");
  EXPECT_FALSE(Files::Exists(InDataFolder(".kept.AbCdEf")));

  for (const char* text : {"one", "two", "three"}) DurableFile(path).Write(text);
  EXPECT_EQ(read(), "three");
  Files::Delete(path);
  EXPECT_EQ(read(), "two");

  world::CapturedLog log;
  for (int i = 0; i < 2; ++i) {  // the second file gets the name ".damaged2"
    Files::WriteAllText(path, "damaged");
    EXPECT_EQ(read(), "two");
  }
  EXPECT_TRUE(log.Has(path + " is damaged (it makes no sense); it is kept as " + path + ".damaged2"));
  Files::WriteAllText(last, "damaged");
  EXPECT_EQ(read(), "none");
}

TEST(DurableFile, CantBeUsedByTwoProgramsAtOnce) {
  const std::string path = InDataFolder("first start/kept");
  {
    const DurableFile mine(path);
    EXPECT_THROW(DurableFile{path}, std::runtime_error);
  }
  EXPECT_NO_THROW(DurableFile{path});
}
