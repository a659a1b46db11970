#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "tests/World.h"

using namespace engine;

TEST(Settings, PersistBetweenRuns) {
  constexpr const char* name = "é \"x\"";  // the quotes need escaping in the file
  Settings::SetInt("lives", 3);
  Settings::SetText("name", name);
  Settings::SetInt("gone", 1);
  world::Frames();
  Settings::SetInt("lives", 4);
  Settings::Save();
  Settings::Delete("gone");
  Reset();
  EXPECT_EQ(Settings::GetInt("lives"), 4);
  EXPECT_EQ(Settings::GetText("name"), name);
  EXPECT_FALSE(Settings::Has("gone"));
  EXPECT_EQ(Settings::GetInt("name", 7), 7) << "a value of another type counts as missing";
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

TEST(Settings, DetectASingleDamagedCharacter) {
  Settings::SetText("account", "0123456789");
  Settings::Save();
  Settings::SetInt("lives", 3);
  Settings::Save();  // saves a second time, so that a previous version exists, which replaces the damaged one
  Reset();
  std::string text = Files::ReadAllText(Files::DataFolder() + "/settings.json");
  text[text.find("0123456789") + 4] = 'x';
  Files::WriteAllText(Files::DataFolder() + "/settings.json", text);
  world::CapturedLog log;
  EXPECT_EQ(Settings::GetText("account"), "0123456789");
  EXPECT_TRUE(log.Has("settings.json is damaged"));
}
