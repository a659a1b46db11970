#include <cstdlib>
#include <optional>
#include "engine/storage/FileAsync.h"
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
      {"UTF-16 with halves of surrogate pairs", std::string_view("\xFE\xFF\xde\0\xd8\x3d\0h\xd8\x3d", 10), "\uFFFD\uFFFDh\uFFFD"},
  };
  for (auto& [encoding, bytes, text] : files) {
    Files::WriteAllText(At("deep/down/text"), bytes);
    EXPECT_EQ(Files::ReadAllText(At("deep/down/text")), text) << encoding;
  }
}

TEST(Files, CanBeWrittenInUtf16) {
  const std::vector<std::string> lines{"é", "h\U0001F600"};
  FileAsync::WriteAllLines(At("sixteen"), lines, Files::Encoding::Utf16)->Wait();
  EXPECT_EQ(Files::ReadAllLines(At("sixteen")), lines);
  constexpr int mark = 1, firstLine = 1, secondLine = 1 + 2, lineEnds = 2;  // in units of 2 bytes; the emoji takes two
  EXPECT_EQ(Files::Size(At("sixteen")), (mark + firstLine + secondLine + lineEnds) * 2);
}

TEST(Files, LinesEndWithAnyLineBreak) {
  Files::WriteAllText(At("lines"), "a\r\n\nb\rc");
  EXPECT_EQ(Files::ReadAllLines(At("lines")), (std::vector<std::string>{"a", "", "b", "c"}));
  EXPECT_EQ(Files::Size(At("lines")), 7);
}

TEST(Files, AFailedWriteChangesNothing) {
  Files::WriteAllText(At("file"), "old");
  EXPECT_THROW(Files::WriteAllText(At("file/below"), "new"), std::runtime_error) << "a file can't contain another one";
  Files::MakeFolder(At("folder"));
  EXPECT_THROW(Files::WriteAllText(At("folder"), "new"), std::runtime_error) << "a folder can't be overwritten";
  EXPECT_EQ(Files::ReadAllText(At("file")), "old");
  EXPECT_EQ(Files::List(Files::DataFolder()), std::vector{At("file")}) << "a temporary file is left";
}

TEST(Files, DeletingAMissingFileFails) { EXPECT_FALSE(Files::Delete(At("nothing"))); }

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

// Returns the data folder that the game chooses with these variables: VEXA_ROAD_DATA, XDG_DATA_HOME and HOME.
static std::string DataFolderFor(const char* own, const char* shared, const char* home) {
  const ScopedVariable ownFolder("VEXA_ROAD_DATA", own), sharedFolder("XDG_DATA_HOME", shared), homeFolder("HOME", home);
  const std::string previous = Files::DataFolder();
  Files::SetDataFolder("");  // chooses it again
  const std::string chosen = Files::DataFolder();
  Files::SetDataFolder(previous);
  return chosen;
}

TEST(Files, DataFolderFollowsTheEnvironment) {
  EXPECT_EQ(DataFolderFor("/own", "/shared", "/home/me"), "/own");
  EXPECT_EQ(DataFolderFor("", "/shared", "/home/me"), "/shared/vexa-road");
  EXPECT_EQ(DataFolderFor("", "relative", "/home/me"), "/home/me/.local/share/vexa-road") << "relative paths are ignored";
}

TEST(Files, DataFolderIsInTheHomeFolderOfTheSystemsUserListWithoutHOME) {
  const std::string folder = DataFolderFor("", "", "");
  EXPECT_THAT(folder, testing::AllOf(testing::StartsWith("/"), testing::EndsWith("/.local/share/vexa-road")));
  EXPECT_FALSE(folder.starts_with("/.")) << "the home folder is empty";
}

TEST(Files, PicturesFolderHasTheNameThatTheDesktopGivesIt) {
  const ScopedVariable home("HOME", At("home")), config("XDG_CONFIG_HOME", "");
  EXPECT_EQ(Files::PicturesFolder(), At("Pictures")) << "the home folder has none, so it is in the data folder";
  Files::MakeFolder(At("home/Bilder"));
  Files::WriteAllText(At("home/.config/user-dirs.dirs"), "# a comment\nXDG_PICTURES_DIR=\"$HOME/Bilder\"\n");
  EXPECT_EQ(Files::PicturesFolder(), At("home/Bilder"));
}

TEST(FileAsync, RunsTasksInOrder) {
  std::vector<Shared<FileTask<>>> writes;
  for (int i = 0; i < 50; ++i) writes.push_back(FileAsync::WriteAllText(At("number"), std::to_string(i)));
  const auto read = FileAsync::ReadAllText(At("number"));
  EXPECT_TRUE(world::Await([&] { return read->IsComplete(); }));
  EXPECT_EQ(read->Result(), "49");
}

TEST(FileAsync, ReportsErrors) {
  const auto missing = FileAsync::ReadAllBytes(At("nowhere"));
  EXPECT_TRUE(world::Await([&] { return missing->IsComplete(); }));
  EXPECT_TRUE(missing->IsFailed());
  EXPECT_TRUE(missing->Result().empty());
  EXPECT_THAT(missing->Exception(), testing::HasSubstr("nowhere: No such file"));
}

TEST(FileAsync, DisposedTasksLoseTheirResult) {
  Files::WriteAllText(At("file"), "text");
  const auto read = FileAsync::ReadAllText(At("file"));
  EXPECT_TRUE(world::Await([&] { return read->IsComplete(); }));
  read->Dispose();
  EXPECT_TRUE(read->IsComplete());
  EXPECT_TRUE(read->Result().empty());
}
