#pragma once
#include <algorithm>
#include <any>
#include <cstdint>
#include <exception>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>
#include "core/SuperString.h"
#include "engine/core/EnumNames.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Text.h"

class ServerSettings;
class UserData;

// Typed values by key that persist between runs. They are encrypted in the player's settings, and cached in memory after their
// first use. Always use a key with the same type.
//   Storage::Set("QualitySet147", true);  if (Storage::Get("TimesPlayed", 0) > 3) …
// Types: bool, int, int64_t, float, strings, enumerations, and records with "std::string ToText() const" and "static R
// FromText(text)", which throws if it can't parse the text. Stored text that can't be parsed reads as 0, "" or false, and is
// logged.
//
// This is also the base of the profile's parts and of the server's settings, which keep their data here. They override
// LoadLocalCache and DeleteLocalCache.
class Storage {
 public:
  // ---- the only instances of these classes
  static ::ServerSettings& ServerSettings();
  static UserData& User();

  // ---- single values
  template <class T> static void Set(const std::string& key, const T& value);
  static void Set(const std::string& key, const char* value) { Set(key, std::string(value)); }
  // The default of an absent key is cached, too: a different default has no effect until the key is set or deleted.
  template <class T> static T Get(const std::string& key, T valueDefault);
  static std::string Get(const std::string& key, const char* valueDefault) { return Get(key, std::string(valueDefault)); }
  // Also true after a Get of an absent key, since its default is cached.
  static bool Has(const std::string& key) { return FindCached(key) || IsStored(key); }
  static void Delete(const std::string& key);

  // ---- lists, stored as "name_count", "name_000", "name_001" …
  template <class T> static void SetArray(const std::string& key, const std::vector<T>& array);
  // length: of the result, in which missing elements have the default value; by default the stored length.
  template <class T>
  static std::vector<T> GetArray(const std::string& key, const T& valueDefault = {}, std::optional<int> length = std::nullopt);
  static bool HasArray(const std::string& key) { return Has(key + "_count"); }
  static void DeleteArray(const std::string& key);

  // ---- maps of any type, stored as "name_count", "name_key_000", "name_val_000" …
  template <class M> static void SetDict(const std::string& key, const M& dictionary);
  template <class M> static M GetDict(const std::string& key, const typename M::mapped_type& valueDefault = {});
  static void DeleteDict(const std::string& key);

  // ---- lists of strings in a single entry. No string may contain the delimiter; empty strings are skipped when read.
  static void SetStringArray(const std::string& key, const std::vector<std::string>& array, char delimiter);
  static std::vector<std::string> GetStringArray(const std::string& key, char delimiter);
  static bool HasStringArray(const std::string& key) { return Has(key); }
  static void DeleteStringArray(const std::string& key) { Delete(key); }

  // ---- everything
  static void ClearCache();  // keeps the stored values
  static void DeleteAll();   // all settings of the game, including those of other classes

  // ---- for the parts of the profile
  virtual void LoadLocalCache() = 0;    // reads this part's fields from the store
  virtual void DeleteLocalCache() = 0;  // deletes this part's keys and resets its fields

  // ---- not called by the game yet
  static bool HasDict(const std::string& key) { return HasArray(key); }
  static std::string GetCacheDump();  // "key: value" lines

 protected:
  Storage() = default;
  virtual ~Storage() = default;

 private:
  // ---- the text of a value, such as "True", "-5", "0.5" or "Muscle"
  template <class T> static std::string ToText(const T& value);
  template <class T> static T FromText(const std::string& text);  // throws if the text can't be parsed
  template <class T> static T ReadNumber(const std::string& text);
  template <class T> static T ReadEnum(const std::string& text);
  static bool ReadBool(const std::string& text);
  static std::string TrimNumber(const std::string& text);        // removes surrounding blanks and a leading plus
  template <class T> static T Convert(const std::string& text);  // logs an error and returns T() if the text can't be parsed
  static void ReportUnreadable(const std::exception& e, const std::string& text, const std::type_info& type);

  // ---- the cache, by key
  struct Entry {
    std::any value;
    std::string (*toText)(const std::any&);  // for GetCacheDump
  };
  static engine::OrderedMap<std::string, Entry>& Cache();
  template <class T> static Entry MakeEntry(const T& value);
  static void AddToCache(const std::string& key, Entry entry);
  static const std::any* FindCached(const std::string& key);  // null if the key isn't cached

  // ---- the player's settings
  static bool IsStored(const std::string& key);
  static std::string Read(const std::string& key);
  static void Write(const std::string& key, const std::string& text);

  // ---- lists and maps
  // Returns the size of a list or map; at most the number of stored settings, in case the count is corrupt.
  static int Count(const std::string& key);
  static std::string ElementKey(const std::string& key, const char* part, int index);  // part: "_", "_key_" or "_val_"
  static void DeleteElements(const std::string& key, int startIndex);  // deletes the elements of a list from startIndex on
  static void DeleteEntries(const std::string& key, int startIndex);   // deletes the entries of a map from startIndex on
};

// ---- single values

template <class T> void Storage::Set(const std::string& key, const T& value) {
  Write(key, ToText(value));
  AddToCache(key, MakeEntry(value));
}

template <class T> T Storage::Get(const std::string& key, T valueDefault) {
  if (const std::any* cached = FindCached(key)) return std::any_cast<const T&>(*cached);
  const T value = IsStored(key) ? Convert<T>(Read(key)) : valueDefault;
  AddToCache(key, MakeEntry(value));
  return value;
}

template <class T> Storage::Entry Storage::MakeEntry(const T& value) {
  return {value, [](const std::any& any) { return ToText(std::any_cast<const T&>(any)); }};
}

template <class T> std::string Storage::ToText(const T& value) {
  if constexpr (requires { value.ToText(); }) return value.ToText();
  else return StringCollider::SuperString::Format(value);
}

template <class T> T Storage::Convert(const std::string& text) {
  if (text.empty()) return T();
  try {
    return FromText<T>(text);
  } catch (const std::exception& e) {
    ReportUnreadable(e, text, typeid(T));
    return T();
  }
}

template <class T> T Storage::FromText(const std::string& text) {
  if constexpr (std::is_same_v<T, std::string>) return text;
  else if constexpr (std::is_same_v<T, bool>) return ReadBool(text);
  else if constexpr (std::is_arithmetic_v<T>) return ReadNumber<T>(text);
  else if constexpr (std::is_enum_v<T>) return ReadEnum<T>(text);
  else return T::FromText(text);
}

template <class T> T Storage::ReadNumber(const std::string& text) {
  T number{};
  if (!engine::ReadNumber(TrimNumber(text), number)) throw std::invalid_argument("not a valid number");
  return number;
}

template <class T> T Storage::ReadEnum(const std::string& text) {
  return engine::EnumNames<T>::Find(text).value_or(T());  // other versions of the game may have other names, so this is no error
}

// To save compile time, these functions are compiled only once for the common types, in Storage.cpp.
extern template void Storage::Set(const std::string&, const bool&);
extern template void Storage::Set(const std::string&, const int&);
extern template void Storage::Set(const std::string&, const int64_t&);
extern template void Storage::Set(const std::string&, const float&);
extern template void Storage::Set(const std::string&, const std::string&);
extern template bool Storage::Get(const std::string&, bool);
extern template int Storage::Get(const std::string&, int);
extern template int64_t Storage::Get(const std::string&, int64_t);
extern template float Storage::Get(const std::string&, float);
extern template std::string Storage::Get(const std::string&, std::string);

// ---- lists and maps

template <class T> void Storage::SetArray(const std::string& key, const std::vector<T>& array) {
  const int count = int(array.size());
  DeleteElements(key, count);  // deletes the surplus elements of a longer previous list
  Set(key + "_count", count);
  for (int i = 0; i < count; ++i) Set<T>(ElementKey(key, "_", i), array[size_t(i)]);
}

template <class T> std::vector<T> Storage::GetArray(const std::string& key, const T& valueDefault, std::optional<int> length) {
  const int storedCount = Count(key);
  std::vector<T> array(size_t(length.value_or(storedCount)), valueDefault);
  for (int i = 0; i < std::min(storedCount, int(array.size())); ++i)
    array[size_t(i)] = Get<T>(ElementKey(key, "_", i), valueDefault);
  return array;
}

template <class M> void Storage::SetDict(const std::string& key, const M& dictionary) {
  DeleteEntries(key, int(dictionary.size()));  // deletes the surplus entries of a larger previous map
  Set(key + "_count", int(dictionary.size()));
  int i = 0;
  for (auto& [name, value] : dictionary) {
    Set(ElementKey(key, "_key_", i), name);
    Set(ElementKey(key, "_val_", i), value);
    ++i;
  }
}

template <class M> M Storage::GetDict(const std::string& key, const typename M::mapped_type& valueDefault) {
  M dictionary;
  for (int i = 0, count = Count(key); i < count; ++i) {
    const std::string nameKey = ElementKey(key, "_key_", i);
    if (Has(nameKey)) dictionary[Get(nameKey, typename M::key_type())] = Get(ElementKey(key, "_val_", i), valueDefault);
  }
  return dictionary;
}
