#include <cstdlib>
#include <optional>
#include "engine/storage/DurableFile.h"
#include "engine/storage/FileAsync.h"
#include "engine/storage/Settings.h"
#include "engine/storage/Tar.h"
#include "tests/World.h"

using namespace engine;

static std::string At(const char* name) { return Files::DataFolder() + "/" + name; }

TEST(Files, AreDecodedByTheirByteOrderMark) {
  const struct {
    const char* encoding;
    std::string_view bytes;
    std::string text;
  } files[] = {
      {"UTF-8 without a mark", "plain é", "plain é"},
      {"UTF-8", "\xEF\xBB\xBFmarked", "marked"},
      {"UTF-16, low byte first", std::string_view("\xFF\xFEh\0\x3d\xd8\0\xde", 8), "h\U0001F600"},
      {"UTF-16, high byte first", std::string_view("\xFE\xFF\0h", 4), "h"},
  };
  for (auto& [encoding, bytes, text] : files) {
    Files::WriteAllText(At("deep/down/text"), bytes);
    EXPECT_EQ(Files::ReadAllText(At("deep/down/text")), text) << encoding;
  }
  const std::vector<std::string> lines{"é", "h\U0001F600"};
  FileAsync::WriteAllLines(At("sixteen"), lines, Files::Encoding::Utf16)->Wait();
  EXPECT_EQ(Files::ReadAllLines(At("sixteen")), lines);
  constexpr int units = 1 + 1 + 3 + 2;  // the mark, é, h and the two of the emoji, and two line ends
  EXPECT_EQ(Files::Size(At("sixteen")), units * 2);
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

// Sets a variable of the environment until the end of its scope.
class ScopedVariable {
 public:
  ScopedVariable(const char* name, const std::string& value) : name(name) {
    if (const char* previous = std::getenv(name)) oldValue = previous;
    setenv(name, value.c_str(), /*overwrite=*/true);
  }
  ScopedVariable(const ScopedVariable&) = delete;
  ~ScopedVariable() {
    if (oldValue) setenv(name, oldValue->c_str(), /*overwrite=*/true);
    else unsetenv(name);
  }

 private:
  const char* name;
  std::optional<std::string> oldValue;
};

TEST(Files, DataFolderFollowsTheEnvironment) {
  const struct {
    const char* own;     // VEXA_ROAD_DATA
    const char* shared;  // XDG_DATA_HOME
    const char* home;    // HOME
    const char* folder;  // expected
  } environments[] = {{"/own", "/shared", "/home/me", "/own"}, {"", "/shared", "/home/me", "/shared/vexa-road"},
      {"", "relative", "/home/me", "/home/me/.local/share/vexa-road"}, {"", "", "", "/.local/share/vexa-road"}};
  const std::string oldFolder = Files::DataFolder();
  for (auto& [own, shared, home, folder] : environments) {
    const ScopedVariable ownFolder("VEXA_ROAD_DATA", own), sharedFolder("XDG_DATA_HOME", shared), homeFolder("HOME", home);
    Files::SetDataFolder("");
    EXPECT_THAT(Files::DataFolder(), testing::AllOf(testing::StartsWith("/"), testing::EndsWith(folder)));
    // Without HOME, the system's list of users names the home folder.
    if (!*home) {
      EXPECT_FALSE(Files::DataFolder().starts_with("/."));
    }
  }
  Files::SetDataFolder(oldFolder);
}

TEST(Files, PicturesFolderHasTheNameThatTheDesktopGivesIt) {
  const ScopedVariable home("HOME", At("home")), config("XDG_CONFIG_HOME", "");
  EXPECT_EQ(Files::PicturesFolder(), At("Pictures")) << "there is no such folder in the home folder";
  Files::MakeFolder(At("home/Bilder"));
  Files::WriteAllText(At("home/.config/user-dirs.dirs"), "# a comment\nXDG_PICTURES_DIR=\"$HOME/Bilder\"\n");
  EXPECT_EQ(Files::PicturesFolder(), At("home/Bilder"));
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

// Archives made by other programs can have paths of more than 100 bytes.
TEST(Tar, ReadsTheLongPathsOfOtherPrograms) {
  const std::string longPath = std::string(120, 'a') + "/car.json";
  std::string archive = WriteTar({{"././@LongLink", longPath}, {longPath.substr(0, 100), "wheels"}});
  // The first record gets the kind 'L', which makes its content the path of the next one.
  constexpr size_t kindPosition = 156, checksumPosition = 148;
  archive[kindPosition] = 'L';
  const int checksum = std::stoi(archive.substr(checksumPosition, 6), nullptr, 8) + 'L' - '0';
  char digits[8];
  std::snprintf(digits, sizeof digits, "%06o", unsigned(checksum));
  archive.replace(checksumPosition, 6, digits);
  EXPECT_EQ(ReadTar(archive), (TarFiles{{longPath, "wheels"}}));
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
  for (int i = 0; i < 2; ++i) {  // the second file gets the name ".damaged2"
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
