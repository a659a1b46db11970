/*
 * Writes values through Storage and reads them back, either from its cache or, after engine::Reset
 * or ClearCache, from the settings below it. Storage keeps a value as encrypted text under its
 * key, so the tests can plant damaged entries directly in Settings, past the cache. Lists and maps
 * are spread over several numbered entries, and a list also has a count, which is why shrinking
 * and deleting them need tests of their own.
 */
#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "game/profile/Encrypter.h"
#include "game/profile/Storage.h"
#include "tests/World.h"

using engine::Settings;

namespace {

// With the gap between 0 and 5, a value can't be confused with its position. What Storage writes
// is the name, such as "Blue".
ENUM(Mood, Red, Blue = 5)

// A type that converts itself to text, which Storage therefore accepts.
struct Crossing {
  int x = 0;
  std::string ToText() const { return "x" + std::to_string(x); }
  // Skips the leading "x", so "x7" gives 7. std::stoi throws if no number follows.
  static Crossing FromText(const std::string& text) { return {std::stoi(text.substr(1))}; }
  bool operator==(const Crossing&) const = default;
};

// Stores a value as the game does, but without the conversion to text.
void StoreText(const std::string& key, const std::string& text) {
  // Storage's cache doesn't learn of this entry, so the key must not have been read or set before;
  // otherwise Get would return the cached value.
  Settings::SetText(key, Encrypter::EncryptToString(text, Encrypter::defaultKey));
}

// ---- single values

template <class T> void ExpectRestored(const T& value, const T& defaultValue) {
  // Callers pass a default that differs from the value, so that a lost value can't pass for a
  // restored one.
  Storage::Set("key", value);
  engine::Reset();  // the game restarts
  EXPECT_EQ(Storage::Get("key", defaultValue), value);
}

TEST(Storage, ValuesSurviveARestart) {
  ExpectRestored(-5, 0);
  ExpectRestored(int64_t(1) << 60, int64_t(0));
  ExpectRestored(.1f, 0.f);
  ExpectRestored(true, false);
  ExpectRestored<std::string>("Zoë | 東京\n", "default");
  // An empty text is a stored value, not an absent one, and must not turn into the default.
  ExpectRestored<std::string>("", "default");
  ExpectRestored(Mood::Blue, Mood::Red);
  ExpectRestored(Crossing{7}, Crossing());
}

TEST(Storage, ValuesAreEncryptedInTheFile) {
  Storage::Set("text", "a secret");
  Settings::Save();
  const std::string file = engine::Files::ReadAllText(engine::Files::DataFolder() + "/settings.json");
  // Keys stay legible in the file. Finding the key also proves that the entry was written, without
  // which the next check would mean little.
  EXPECT_THAT(file, testing::HasSubstr("text"));
  EXPECT_THAT(file, testing::Not(testing::HasSubstr("secret")));
}

TEST(Storage, DeletedValuesAreAbsent) {
  Storage::Set("int", -5);
  Storage::Delete("int");
  EXPECT_FALSE(Storage::Has("int"));
  EXPECT_EQ(Storage::Get("int", 3), 3);
}

// Get caches the value that it returns, even if this is only the default.
TEST(Storage, AnAbsentValueKeepsItsFirstDefault) {
  EXPECT_EQ(Storage::Get("int", 3), 3);
  EXPECT_EQ(Storage::Get("int", 9), 3);
}

TEST(Storage, AKeyHasOneType) {
  Storage::Set("int", -5);
  // The cache holds the value as an int in a std::any, and the cast to bool throws instead of
  // converting.
  EXPECT_THROW(Storage::Get("int", true), std::bad_any_cast);
}

TEST(Storage, CanListTheValuesInUse) {
  Storage::Set("int", -5);
  Storage::Set("bool", true);
  Storage::Set("enum", Mood::Blue);
  Storage::Set("record", Crossing{7});
  EXPECT_EQ(Storage::GetCacheDump(), "int: -5\nbool: True\nenum: Blue\nrecord: x7\n");
}

// ---- damaged values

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
    // Also drops the value cached in the previous round, which would otherwise hide the new
    // damaged text.
    Storage::Delete("number");
    Settings::SetText("number", damaged);
    // The result is 0, not the default 5: the default is for absent entries, while an unreadable
    // one gives the empty value of its type.
    EXPECT_EQ(Storage::Get("number", 5), 0);
    EXPECT_EQ(logged.lines.size(), 1);
  }
  EXPECT_EQ(Storage::Get("good", 0), 1);
}

TEST(Storage, AnUnknownNameReadsAsTheFirstValue) {
  StoreText("enum", "Green");  // Mood has no such value
  world::CapturedLog logged;
  EXPECT_EQ(Storage::Get("enum", Mood::Blue), Mood::Red);
  EXPECT_THAT(logged.lines, testing::IsEmpty()) << "a name from another version isn't an error";
}

TEST(Storage, ADamagedCountDoesNotMakeAHugeList) {
  // The count fits into an int, so it is read as a valid number. Only the comparison with what is
  // stored can expose it.
  StoreText("list_count", "2000000000");
  EXPECT_LE(Storage::GetArray<int>("list").size(), 10) << "a list can't be longer than the number of all stored values";
  Storage::DeleteArray("list");  // doesn't take 2000000000 steps
}

// ---- lists and maps: each element is stored separately, as "list_000", "list_001" …

TEST(Storage, AShorterListDeletesTheOldElements) {
  Storage::SetArray("list", std::vector{1, 2, 3});
  Storage::SetArray("list", std::vector{4, 5});
  // The first list used list_000 to list_002. The second needs two entries, so the third has to
  // go.
  EXPECT_FALSE(Storage::Has("list_002"));
  EXPECT_EQ(Storage::GetArray<int>("list"), (std::vector{4, 5}));
}

TEST(Storage, DeletingAListDeletesItsElements) {
  Storage::SetArray("list", std::vector{4, 5});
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
  // Makes GetDict read the stored entries instead of the map that SetDict has just cached.
  Storage::ClearCache();
  EXPECT_EQ(Storage::GetDict<Map>("map"), (Map{{"b", 4}}));
  EXPECT_FALSE(Storage::Has("map_key_001"));
  EXPECT_FALSE(Storage::Has("map_val_002"));
}

TEST(Storage, AListOfTextsInOneEntryOmitsEmptyOnes) {
  Storage::SetStringArray("texts", {"a", "", "b"}, ',');
  // The empty text is still there in the entry. It is dropped on reading, so three texts come back
  // as two.
  EXPECT_EQ(Storage::Get("texts", ""), "a,,b");
  EXPECT_EQ(Storage::GetStringArray("texts", ','), (std::vector<std::string>{"a", "b"}));
}

}  // namespace
