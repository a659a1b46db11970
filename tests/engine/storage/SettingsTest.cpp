#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "tests/World.h"

using namespace engine;

// In these tests, Reset() ends the game and starts it again.

TEST(Settings, PersistBetweenRuns) {
  constexpr const char* name = "é \"x\"";  // the quotes need escaping in the file
  Settings::SetText("name", name);
  Settings::SetInt("lives", 3);
  world::Frames();  // writes the settings in the background
  Settings::SetInt("lives", 4);
  Reset();
  EXPECT_EQ(Settings::GetText("name"), name);
  EXPECT_EQ(Settings::GetInt("lives"), 4);
}

TEST(Settings, DeletedValuesDontReturn) {
  for (const char* key : {"lives", "cars", "wins"}) Settings::SetInt(key, 1);
  Settings::Save();
  Settings::Delete("lives");
  Reset();
  EXPECT_FALSE(Settings::Has("lives"));
  EXPECT_EQ(Settings::Count(), 2);

  Settings::DeleteAll();
  Reset();
  EXPECT_EQ(Settings::Count(), 0);
}

TEST(Settings, AValueOfAnotherTypeCountsAsMissing) {
  Settings::SetText("name", "Ann");
  Settings::SetInt("lives", 4);
  EXPECT_EQ(Settings::GetInt("name", 7), 7);
  EXPECT_EQ(Settings::GetText("lives", "none"), "none");
}

TEST(Settings, AreStoredOnceTheDiskHasSpaceAgain) {
  const world::CapturedLog log;
  const std::string folder = Files::DataFolder();
  Settings::SetInt("lives", 3);
  Files::Delete(folder);
  Files::WriteAllText(folder, "a file in place of the folder, so that writing fails");
  EXPECT_FALSE(Settings::Save());
  EXPECT_TRUE(log.Has("the settings can't be stored"));

  Files::Delete(folder);
  Reset();
  EXPECT_EQ(Settings::GetInt("lives"), 3);
}

TEST(Settings, ADamagedFileIsReplacedByItsPreviousVersion) {
  Settings::SetText("account", "0123456789");
  Settings::Save();
  Settings::SetInt("lives", 3);
  Settings::Save();  // the file of the first call becomes the previous version
  Reset();

  const std::string path = Files::DataFolder() + "/settings.json";
  std::string text = Files::ReadAllText(path);
  text.replace(text.find("0123456789"), 10, "0123x56789");  // a single wrong character, so that the file is still valid JSON
  Files::WriteAllText(path, text);

  const world::CapturedLog log;
  EXPECT_EQ(Settings::GetText("account"), "0123456789");
  EXPECT_FALSE(Settings::Has("lives"));
  EXPECT_TRUE(log.Has("settings.json is damaged"));
}
