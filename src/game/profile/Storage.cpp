#include "game/profile/Storage.h"
#include <sstream>
#include "engine/core/Log.h"
#include "engine/core/Object.h"
#include "engine/core/Static.h"
#include "engine/core/Text.h"
#include "engine/storage/Settings.h"
#include "game/profile/Encrypter.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ServerSettings.h"

using engine::Settings;

STORAGE_OF_ALL(/*prefix=*/)  // instantiates Get and Set for the common types, see the end of Storage.h

// ---- the only instances of the profile and of the server's settings

template <class T> static T& Singleton() {
  static engine::Static<std::unique_ptr<T>> instance;
  if (!instance) instance = std::make_unique<T>();
  return *instance;
}
::ServerSettings& Storage::ServerSettings() { return Singleton<::ServerSettings>(); }
UserData& Storage::User() { return Singleton<UserData>(); }

// ---- cached and stored values

engine::OrderedMap<std::string, Storage::Entry>& Storage::Cache() {
  static engine::Static<engine::OrderedMap<std::string, Entry>> cache;
  return cache;
}

void Storage::Delete(const std::string& key) {
  Cache().erase(key);
  Settings::Delete(key);
}
void Storage::ClearCache() { Cache().clear(); }
void Storage::DeleteAll() {
  Settings::DeleteAll();
  ClearCache();
}

void Storage::AddToCache(const std::string& key, Entry entry) { Cache()[key] = std::move(entry); }
const std::any* Storage::FindCached(const std::string& key) {
  const auto found = Cache().find(key);
  return found == Cache().end() ? nullptr : &found->second.value;
}

bool Storage::IsStored(const std::string& key) { return Settings::Has(key); }

std::string Storage::Read(const std::string& key) {
  const std::string stored = Settings::GetText(key);
  if (stored.empty()) return "";
  try {
    return Encrypter::DecryptFromString(stored, Encrypter::defaultKey);
  } catch (const std::invalid_argument& e) {
    engine::LogWarning("the stored value " + key + " is damaged: " + e.what());
    return "";
  }
}

void Storage::Write(const std::string& key, const std::string& text) {
  Settings::SetText(key, text.empty() ? "" : Encrypter::EncryptToString(text, Encrypter::defaultKey));
}

std::string_view Storage::Trimmed(std::string_view number) {
  constexpr std::string_view blanks = " \t\r\n";
  const size_t first = number.find_first_not_of(blanks);
  if (first == number.npos) return "";
  number = number.substr(first, number.find_last_not_of(blanks) + 1 - first);
  const bool hasPlus = number.size() > 1 && number[0] == '+' && number[1] != '-';  // "+-5" must not become "-5"
  if (hasPlus) number.remove_prefix(1);
  return number;
}

bool Storage::ReadBool(std::string_view text) {
  const bool isTrue = engine::EqualIgnoringCase(Trimmed(text), "True");
  if (!isTrue && !engine::EqualIgnoringCase(Trimmed(text), "False")) throw std::invalid_argument("neither True nor False");
  return isTrue;
}

void Storage::ReportUnreadable(const std::exception& e, const std::string& text, const std::type_info& type) {
  engine::LogError("The stored text \"" + text + "\" can't be read as " + engine::ClassName(type) + ": " + e.what());
}

std::string Storage::ElementKey(const std::string& key, const char* part, int index) {
  const std::string number = std::to_string(index);
  const std::string zeros(3 - std::min<size_t>(3, number.size()), '0');  // 7 gives "007"
  return key + part + zeros + number;
}

// ---- lists and maps

// Never returns more than the number of settings, since a corrupt count could require any amount of memory.
int Storage::Count(const std::string& key) { return std::min(Get(key + "_count", 0), Settings::Count()); }

void Storage::DeleteElements(const std::string& key, int startIndex) {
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
  if (!joined.empty()) joined.pop_back();
  Set(key, joined);
}

std::vector<std::string> Storage::GetStringArray(const std::string& key, char delimiter) {
  std::vector<std::string> array;
  std::istringstream joined(Get(key, ""));
  for (std::string text; std::getline(joined, text, delimiter);)
    if (!text.empty()) array.push_back(text);
  return array;
}

// ---- not called by the game yet

std::string Storage::GetCacheDump() {
  std::string dump;
  for (auto& [key, entry] : Cache()) dump += key + ": " + entry.toText(entry.value) + "\n";
  return dump;
}
