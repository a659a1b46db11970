#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "game/profile/Encrypter.h"
#include "game/profile/Storage.h"
#include "tests/World.h"

using engine::Settings;

namespace {
ENUM(Mood, Red, Blue = 5)
struct Crossing {  // a caller's own type, which converts itself to text
  int x = 0;
  std::string ToText() const { return "x" + std::to_string(x); }
  static Crossing FromText(const std::string& text) { return {std::stoi(text.substr(1))}; }
};
}  // namespace

TEST(Storage, ValuesSurviveARestart) {
  Storage::Set("int", -5);
  Storage::Set("long", int64_t(1) << 60);
  Storage::Set("float", .1f);
  Storage::Set("bool", true);
  Storage::Set("text", "Zoë | 東京\n");
  Storage::Set("enum", Mood::Blue);
  Storage::Set("record", Crossing{7});
  Storage::Set("empty", "");
  engine::Reset();  // the game restarts
  EXPECT_EQ(Storage::Get("int", 0), -5);
  EXPECT_EQ(Storage::Get("long", int64_t(0)), int64_t(1) << 60);
  EXPECT_EQ(Storage::Get("float", 0.f), .1f);
  EXPECT_TRUE(Storage::Get("bool", false));
  EXPECT_EQ(Storage::Get("text", ""), "Zoë | 東京\n");
  EXPECT_EQ(Storage::Get("enum", Mood::Red), Mood::Blue);
  EXPECT_EQ(Storage::Get("record", Crossing()).x, 7);
  EXPECT_TRUE(Storage::Has("empty"));
  EXPECT_EQ(Storage::Get("empty", "default"), "");
}

TEST(Storage, ValuesAreEncryptedInTheFile) {
  Storage::Set("text", "a secret");
  Settings::Save();
  const std::string file = engine::Files::ReadAllText(engine::Files::DataFolder() + "/settings.json");
  EXPECT_THAT(file, testing::HasSubstr("text"));
  EXPECT_THAT(file, testing::Not(testing::HasSubstr("secret")));
}

// Get stores the value that it returns in the cache, even if this is only the default. Later calls with another default return the
// same value.
TEST(Storage, AnAbsentValueKeepsItsFirstDefault) {
  Storage::Set("int", -5);
  Storage::Delete("int");
  EXPECT_FALSE(Storage::Has("int"));
  EXPECT_EQ(Storage::Get("int", 3), 3);
  EXPECT_EQ(Storage::Get("int", 9), 3);
}

TEST(Storage, AKeyHasOneType) {
  Storage::Set("int", -5);
  EXPECT_THROW(Storage::Get("int", true), std::bad_any_cast);
}

TEST(Storage, CanListTheValuesInUse) {
  Storage::Set("int", -5);
  Storage::Set("bool", true);
  Storage::Set("enum", Mood::Blue);
  Storage::Set("record", Crossing{7});
  EXPECT_EQ(Storage::GetCacheDump(), "int: -5\nbool: True\nenum: Blue\nrecord: x7\n");
}

TEST(Storage, DamagedValuesReadAsEmptyAndDoNotAffectOthers) {
  Storage::Set("good", 1);
  const std::string whole = Encrypter::EncryptToString("12345678901", Encrypter::defaultKey);
  const std::pair<const char*, std::string> cases[] = {
      {"no Base64", "%%%"},
      {"too short", "QUJD"},
      {"cut off", whole.substr(0, whole.size() - 4)},
      {"no number", Encrypter::EncryptToString("twelve", Encrypter::defaultKey)},
  };
  for (auto& [description, damaged] : cases) {
    SCOPED_TRACE(description);
    world::CapturedLog logged;
    Storage::Delete("number");
    Settings::SetText("number", damaged);
    EXPECT_EQ(Storage::Get("number", 5), 0);
    EXPECT_EQ(logged.lines.size(), 1);
  }
  EXPECT_EQ(Storage::Get("good", 0), 1);
}

TEST(Storage, AnUnknownNameReadsAsTheFirstValue) {
  Settings::SetText("enum", Encrypter::EncryptToString("Green", Encrypter::defaultKey));  // Mood has no such value
  EXPECT_EQ(Storage::Get("enum", Mood::Blue), Mood::Red);
}

TEST(Storage, ADamagedCountDoesNotMakeAHugeList) {
  Settings::SetText("list_count", Encrypter::EncryptToString("2000000000", Encrypter::defaultKey));
  EXPECT_LE(Storage::GetArray<int>("list").size(), 10) << "a list can't be longer than the number of all stored values";
  Storage::DeleteArray("list");  // doesn't take 2000000000 steps
}

TEST(Storage, AShorterListDeletesTheOldElements) {
  Storage::SetArray("list", std::vector{1, 2, 3});
  Storage::SetArray("list", std::vector{4, 5});
  EXPECT_FALSE(Storage::Has("list_002"));
  EXPECT_EQ(Storage::GetArray<int>("list"), (std::vector{4, 5}));
  Storage::DeleteArray("list");
  EXPECT_FALSE(Storage::HasArray("list"));
  EXPECT_FALSE(Storage::Has("list_000"));
}

TEST(Storage, AListCanBeReadWithAFixedLength) {
  constexpr int missing = 9;
  Storage::SetArray("list", std::vector{4, 5});
  EXPECT_EQ(Storage::GetArray("list", missing, 4), (std::vector{4, 5, missing, missing}));
  EXPECT_EQ(Storage::GetArray("none", missing, 2), (std::vector{missing, missing}));
}

TEST(Storage, ASmallerMapDeletesTheOldEntries) {
  using Map = engine::OrderedMap<std::string, int64_t>;
  Storage::SetDict("map", Map{{"z", 1}, {"a", 2}, {"m", 3}});
  Storage::SetDict("map", Map{{"b", 4}});
  Storage::ClearCache();
  EXPECT_EQ(Storage::GetDict<Map>("map"), (Map{{"b", 4}}));
  EXPECT_FALSE(Storage::Has("map_key_001"));
  EXPECT_FALSE(Storage::Has("map_val_002"));
}

TEST(Storage, AListOfTextsInOneEntryOmitsEmptyOnes) {
  Storage::SetStringArray("texts", {"a", "", "b"}, ',');
  EXPECT_EQ(Storage::Get("texts", ""), "a,,b");
  EXPECT_EQ(Storage::GetStringArray("texts", ','), (std::vector<std::string>{"a", "b"}));
}
