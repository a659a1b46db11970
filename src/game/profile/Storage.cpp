/*
 * Keeps values as encrypted text in the settings and, once used, in typed form in a cache. Set
 * writes to both, while Get asks the cache first, then the settings, and takes the caller's
 * default only if neither has the key. Lists and maps are spread over single entries that can be
 * found only through their "_count" entry, so the old count has to be read before it is
 * overwritten or deleted.
 */
#include "game/profile/Storage.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Log.h"
#include "engine/core/Object.h"
#include "engine/core/Split.h"
#include "engine/core/Static.h"
#include "engine/storage/Settings.h"
#include "game/profile/Encrypter.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ServerSettings.h"

using engine::Settings;

// ---- the only instances of the profile and of the server's settings

template <class T> static T& Singleton() {
  static engine::Static<std::unique_ptr<T>> instance;
  if (!instance) instance = std::make_unique<T>();
  return *instance;
}
::ServerSettings& Storage::ServerSettings() { return Singleton<::ServerSettings>(); }
UserData& Storage::User() { return Singleton<UserData>(); }

// ---- the cache

engine::OrderedMap<std::string, Storage::Entry>& Storage::Cache() {
  static engine::Static<engine::OrderedMap<std::string, Entry>> cache;
  return cache;
}

void Storage::AddToCache(const std::string& key, Entry entry) { Cache()[key] = std::move(entry); }

// The pointer leads into the cache entry itself, so use it before the entry is replaced or
// deleted. Get copies the value at once.
const std::any* Storage::FindCached(const std::string& key) {
  const auto found = Cache().find(key);
  return found == Cache().end() ? nullptr : &found->second.value;
}

void Storage::ClearCache() { Cache().clear(); }

// ---- the player's settings

void Storage::Delete(const std::string& key) {
  // With the cached copy left, Get would go on returning the deleted value.
  Cache().erase(key);
  Settings::Delete(key);
}

void Storage::DeleteAll() {
  Settings::DeleteAll();
  ClearCache();
}

bool Storage::IsStored(const std::string& key) { return Settings::Has(key); }

std::string Storage::Read(const std::string& key) {
  const std::string stored = Settings::GetText(key);
  // Empty and damaged text both give "", which Convert turns into T(). A damaged number therefore
  // reads as 0, not as the default passed to Get.
  if (stored.empty()) return "";
  try {
    return Encrypter::DecryptFromString(stored, Encrypter::defaultKey);
  } catch (const std::invalid_argument& e) {
    engine::LogWarning("the stored value " + key + " is damaged: " + e.what());
    return "";
  }
}

void Storage::Write(const std::string& key, const std::string& text) {
  // Empty text is stored without encryption, to match the early return in Read.
  Settings::SetText(key, text.empty() ? "" : Encrypter::EncryptToString(text, Encrypter::defaultKey));
}

// ---- the text of a value

std::string Storage::TrimNumber(const std::string& text) {
  std::string number = Norv::Extensions::Trim(text);
  if (number.starts_with('+')) number.erase(0, 1);
  return number;
}

bool Storage::ReadBool(const std::string& text) {
  const std::string name = Norv::Extensions::Trim(text);
  if (engine::EqualIgnoringCase(name, "True")) return true;
  if (engine::EqualIgnoringCase(name, "False")) return false;
  throw std::invalid_argument("neither True nor False");
}

void Storage::ReportUnreadable(const std::exception& e, const std::string& text, const std::type_info& type) {
  engine::LogError(std::string("Handled Exception: Storage::Convert<T>[") + e.what() + "] with value:[" + text +
      "] Trying to Get:[" + engine::ClassName(type) + "]");
}

// ---- lists and maps

std::string Storage::ElementKey(const std::string& key, const char* part, int index) {
  const std::string number = std::to_string(index);
  // The minimum keeps the unsigned subtraction from wrapping: 1234 has four digits, so 3 - 3 gives
  // no zeros.
  const std::string zeros(3 - std::min<size_t>(3, number.size()), '0');  // 7 gives "007"
  return key + part + zeros + number;
}

// A stored count of -4 gives 0, and one of 5000 among 40 settings gives 40.
int Storage::Count(const std::string& key) { return std::clamp(Get(key + "_count", 0), 0, Settings::Count()); }

void Storage::DeleteElements(const std::string& key, int startIndex) {
  // The count is fetched once because each deletion can lower the limit in Count. If a list of 3
  // and its count were the only 4 settings, the limit would be 2 after two deletions, and "_002"
  // would remain.
  for (int i = startIndex, count = Count(key); i < count; ++i) Delete(ElementKey(key, "_", i));
}

void Storage::DeleteArray(const std::string& key) {
  DeleteElements(key, 0);
  Delete(key + "_count");
}

void Storage::DeleteEntries(const std::string& key, int startIndex) {
  for (int i = startIndex, count = Count(key); i < count; ++i) {
    Delete(ElementKey(key, "_key_", i));
    Delete(ElementKey(key, "_val_", i));
  }
}

void Storage::DeleteDict(const std::string& key) {
  DeleteEntries(key, 0);
  Delete(key + "_count");
}

void Storage::SetStringArray(const std::string& key, const std::vector<std::string>& array, char delimiter) {
  std::string joined;
  for (auto& text : array) joined += text + delimiter;
  // Removes the last delimiter: {"a", "b"} has given "a,b,". Calling pop_back on an empty string
  // would be undefined.
  if (!joined.empty()) joined.pop_back();
  Set(key, joined);
}

std::vector<std::string> Storage::GetStringArray(const std::string& key, char delimiter) {
  std::vector<std::string> array = engine::Split(Get(key, ""), delimiter);
  std::erase(array, "");
  return array;
}

// ---- not called by the game yet

std::string Storage::GetCacheDump() {
  std::string dump;
  // std::any hides the type of a value, so each entry brings the function that turns it back into
  // text. The dump is unencrypted.
  for (auto& [key, entry] : Cache()) dump += key + ": " + entry.toText(entry.value) + "\n";
  return dump;
}

// ---- the instantiations that Storage.h declares as "extern template"

template void Storage::Set(const std::string&, const bool&);
template void Storage::Set(const std::string&, const int&);
template void Storage::Set(const std::string&, const int64_t&);
template void Storage::Set(const std::string&, const float&);
template void Storage::Set(const std::string&, const std::string&);
template bool Storage::Get(const std::string&, bool);
template int Storage::Get(const std::string&, int);
template int64_t Storage::Get(const std::string&, int64_t);
template float Storage::Get(const std::string&, float);
template std::string Storage::Get(const std::string&, std::string);
