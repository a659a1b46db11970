// Tests of the folders that the game chooses for the player's files, by the variables of the environment.
#include <cstdlib>
#include <optional>
#include "engine/storage/Files.h"
#include "tests/World.h"

using namespace engine;

namespace {

// Sets a variable of the environment until the end of its scope.
class ScopedVariable {
 public:
  ScopedVariable(const char* name, const std::string& value) : name(name) {
    // The value is copied because setenv may invalidate the pointer from getenv. A variable that
    // wasn't set leaves oldValue empty, and the destructor then removes it instead of setting it
    // to an empty text.
    if (const char* previous = std::getenv(name)) oldValue = previous;
    setenv(name, value.c_str(), /*overwrite=*/true);
  }
  // A copy would restore the variable a second time.
  ScopedVariable(const ScopedVariable&) = delete;
  ~ScopedVariable() {
    if (oldValue) setenv(name, oldValue->c_str(), /*overwrite=*/true);
    else unsetenv(name);
  }

 private:
  // Just the pointer is kept, so the name must outlive this object, as a literal does.
  const char* name;
  std::optional<std::string> oldValue;
};

// Variables that affect the choice of the data folder.
struct Variables {
  // An empty value acts like a missing variable: with these defaults, the choice falls to HOME.
  std::string VEXA_ROAD_DATA = "";
  std::string XDG_DATA_HOME = "";
  std::string HOME = "/home/me";
};

std::string DataFolderFor(const Variables& variables) {
  // These must be set before DataFolder chooses below, and they restore the environment on return.
  const ScopedVariable data("VEXA_ROAD_DATA", variables.VEXA_ROAD_DATA);
  const ScopedVariable dataHome("XDG_DATA_HOME", variables.XDG_DATA_HOME);
  const ScopedVariable home("HOME", variables.HOME);

  const std::string folderOfTests = Files::DataFolder();
  Files::SetDataFolder("");  // the next call of DataFolder chooses a folder
  const std::string chosen = Files::DataFolder();
  Files::SetDataFolder(folderOfTests);
  return chosen;
}

}  // namespace

TEST(PlayerFolders, DataFolderFollowsTheEnvironment) {
  EXPECT_EQ(DataFolderFor({.VEXA_ROAD_DATA = "/own", .XDG_DATA_HOME = "/shared"}), "/own");
  EXPECT_EQ(DataFolderFor({.XDG_DATA_HOME = "/shared"}), "/shared/vexa-road");
  EXPECT_EQ(DataFolderFor({}), "/home/me/.local/share/vexa-road");
  EXPECT_EQ(DataFolderFor({.XDG_DATA_HOME = "relative"}), "/home/me/.local/share/vexa-road") << "relative paths are ignored";
}

TEST(PlayerFolders, TheHomeFolderIsKnownWithoutTheVariableHOME) {
  const std::string folder = DataFolderFor({.HOME = ""});
  EXPECT_THAT(folder, testing::AllOf(testing::StartsWith("/"), testing::EndsWith("/.local/share/vexa-road")));
  // An empty home would give /.local/share/vexa-road, which passes the expectation above, so this
  // one is needed too.
  EXPECT_FALSE(folder.starts_with("/.")) << "the home folder is empty";
}

TEST(PlayerFolders, PicturesFolderHasTheNameThatTheDesktopGivesIt) {
  const std::string home = Files::DataFolder() + "/home";
  // XDG_CONFIG_HOME is emptied so that a value from outside can't lead away from the .config
  // folder written below.
  const ScopedVariable homeVariable("HOME", home), configVariable("XDG_CONFIG_HOME", "");
  Files::MakeFolder(home + "/Bilder");
  // The file holds $HOME literally, so it has to be replaced by the variable's value to give the
  // expected path.
  Files::WriteAllText(home + "/.config/user-dirs.dirs", "# a comment\nXDG_PICTURES_DIR=\"$HOME/Bilder\"\n");
  EXPECT_EQ(Files::PicturesFolder(), home + "/Bilder");
}

TEST(PlayerFolders, PicturesAreInTheDataFolderIfTheDesktopHasNoFolderForThem) {
  const ScopedVariable home("HOME", Files::DataFolder() + "/home"), config("XDG_CONFIG_HOME", "");
  EXPECT_EQ(Files::PicturesFolder(), Files::DataFolder() + "/Pictures");
}
