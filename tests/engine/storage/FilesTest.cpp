#include "engine/storage/DurableFile.h"
#include "engine/storage/FileAsync.h"
#include "engine/storage/Settings.h"
#include "tests/World.h"

using namespace engine;

static std::string At(const char* name) { return Files::DataFolder() + "/" + name; }

TEST(Files, AreDecodedByTheirByteOrderMark) {
  const std::pair<std::string_view, std::string> files[] = {{"plain é", "plain é"}, {"\xEF\xBB\xBFmarked", "marked"},
      {std::string_view("\xFF\xFEh\0\x3d\xd8\0\xde", 8), "h\U0001F600"}, {std::string_view("\xFE\xFF\0h", 4), "h"}};
  for (auto& [bytes, text] : files) {
    Files::WriteAllText(At("deep/down/text"), bytes);
    EXPECT_EQ(Files::ReadAllText(At("deep/down/text")), text);
  }
  const std::vector<std::string> lines{"é", "h\U0001F600"};
  FileAsync::WriteAllLines(At("sixteen"), lines, Files::Encoding::Utf16)->Wait();
  EXPECT_EQ(Files::ReadAllLines(At("sixteen")), lines);
  EXPECT_EQ(Files::Size(At("sixteen")), 14);
}

TEST(Files, LinesEndWithAnyLineBreak) {
  Files::WriteAllText(At("lines"), "a\r\n\nb\rc");
  EXPECT_EQ(Files::ReadAllLines(At("lines")), (std::vector<std::string>{"a", "", "b", "c"}));
  EXPECT_EQ(Files::Size(At("lines")), 7);
}

TEST(Files, AFailedWriteLeavesTheOldFile) {
  Files::WriteAllText(At("file"), "old");
  EXPECT_THROW(Files::WriteAllText(At("file/below"), "new"), std::runtime_error);
  Files::MakeFolder(At("folder"));
  EXPECT_THROW(Files::WriteAllText(At("folder"), "new"), std::runtime_error);
  EXPECT_EQ(Files::ReadAllText(At("file")), "old");
  EXPECT_EQ(Files::List(Files::DataFolder()), std::vector{At("file")});
  EXPECT_FALSE(Files::Delete(At("nothing")));
}

TEST(Files, DataFolderFollowsTheEnvironment) {
  struct {
    const char* own;     // VEXA_ROAD_DATA
    const char* shared;  // XDG_DATA_HOME
    const char* home;    // HOME
    const char* folder;  // expected
  } environments[] = {{"/own", "/shared", "/home/me", "/own"}, {"", "/shared", "/home/me", "/shared/vexa-road"},
      {"", "relative", "/home/me", "/home/me/.local/share/vexa-road"}, {"", "", "", "/.local/share/vexa-road"}};
  const std::string before = Files::DataFolder(), mine = getenv("HOME") ? getenv("HOME") : "";
  for (auto& [own, shared, home, folder] : environments) {
    setenv("VEXA_ROAD_DATA", own, true);
    setenv("XDG_DATA_HOME", shared, true);
    setenv("HOME", home, true);
    Files::SetDataFolder("");
    EXPECT_THAT(Files::DataFolder(), testing::AllOf(testing::StartsWith("/"), testing::EndsWith(folder)));
    const bool isInRoot = Files::DataFolder().starts_with("/.");
    EXPECT_FALSE(!*home && isInRoot) << "without HOME, the system's list of users has the home folder";
  }
  setenv("HOME", mine.c_str(), true);
  Files::SetDataFolder(before);
}

TEST(FileAsync, WorksInOrderAndReportsErrors) {
  auto missing = FileAsync::ReadAllBytes(At("nowhere"));
  std::vector<Shared<FileTask<>>> writes;
  for (int i = 0; i < 50; ++i) writes.push_back(FileAsync::WriteAllText(At("number"), std::to_string(i)));
  auto read = FileAsync::ReadAllText(At("number"));
  EXPECT_TRUE(world::Await([&] { return read->IsComplete(); }));
  EXPECT_EQ(read->Result(), "49");
  EXPECT_TRUE(missing->IsComplete());
  EXPECT_TRUE(missing->IsFailed());
  EXPECT_TRUE(missing->Result().empty());
  EXPECT_THAT(missing->Exception(), testing::HasSubstr("nowhere: No such file"));
  read->Dispose();
  EXPECT_TRUE(read->IsComplete());
  EXPECT_TRUE(read->Result().empty());
}

TEST(Settings, PersistBetweenRuns) {
  Settings::SetInt("lives", 3);
  Settings::SetText("name", "é \"x\"");
  Settings::SetInt("gone", 1);
  world::Frames();
  Settings::SetInt("lives", 4);
  Settings::Save();
  Settings::Delete("gone");
  Reset();
  EXPECT_EQ(Settings::GetInt("lives"), 4);
  EXPECT_EQ(Settings::GetText("name"), "é \"x\"");
  EXPECT_FALSE(Settings::Has("gone"));
  EXPECT_EQ(Settings::GetInt("name", 7), 7);
  EXPECT_EQ(Settings::GetText("lives", "none"), "none");
  Settings::DeleteAll();
  Reset();
  EXPECT_FALSE(Settings::Has("lives"));
}

// The player is told that the disk is full, ends the game, frees space, and starts it again.
TEST(Settings, AreStoredOnceTheDiskHasSpaceAgain) {
  const world::CapturedLog log;
  const std::string folder = Files::DataFolder();
  Settings::SetInt("lives", 3);
  Files::Delete(folder);
  Files::WriteAllText(folder, "a file in place of the folder, so that writing fails");
  Settings::Save();
  EXPECT_TRUE(log.Has("the settings can't be stored"));

  Files::Delete(folder);
  Reset();  // stores the settings once more, as at the end of the game
  EXPECT_EQ(Settings::GetInt("lives"), 3);
}

TEST(DurableFile, RestoresThePreviousTextIfLostOrDamaged) {
  const std::string path = At("kept"), last = path + ".last";
  const auto read = [&] {
    std::string text = "none";
    DurableFile(path).Read([&](const std::string& kept) {
      if (kept == "damaged") throw std::invalid_argument("it makes no sense");
      else text = kept;
    });
    return text;
  };
  Files::WriteAllText(At(".kept.AbCdEf"), "half of it");  // left by a program that was killed while writing
  EXPECT_EQ(read(), "none");
  EXPECT_FALSE(Files::Exists(At(".kept.AbCdEf")));

  for (const char* text : {"one", "two", "three"}) DurableFile(path).Write(text);
  EXPECT_EQ(read(), "three");
  Files::Delete(path);
  EXPECT_EQ(read(), "two");

  world::CapturedLog log;
  for (int i = 0; i < 2; ++i) {
    Files::WriteAllText(path, "damaged");
    EXPECT_EQ(read(), "two");
  }
  EXPECT_TRUE(log.Has(path + " is damaged (it makes no sense); it is kept as " + path + ".damaged2"));
  Files::WriteAllText(last, "damaged");
  EXPECT_EQ(read(), "none");
}

TEST(DurableFile, CantBeUsedByTwoProgramsAtOnce) {
  const std::string path = At("first start/kept");
  {
    const DurableFile mine(path);
    EXPECT_THROW(DurableFile{path}, std::runtime_error);
  }
  EXPECT_NO_THROW(DurableFile{path});
}

TEST(Settings, DetectASingleDamagedCharacter) {
  Settings::SetText("account", "0123456789");
  Settings::Save();
  Settings::SetInt("lives", 3);
  Settings::Save();
  Reset();
  std::string text = Files::ReadAllText(At("settings.json"));
  text[text.find("0123456789") + 4] = 'x';
  Files::WriteAllText(At("settings.json"), text);
  world::CapturedLog log;
  EXPECT_EQ(Settings::GetText("account"), "0123456789");
  EXPECT_TRUE(log.Has("settings.json is damaged"));
}
