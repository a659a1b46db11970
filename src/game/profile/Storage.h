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
  // The only instances of these classes.
  static ::ServerSettings& ServerSettings();
  static UserData& User();

  template <class T> static void Set(const std::string& key, const T& value);
  static void Set(const std::string& key, const char* value) { Set(key, std::string(value)); }
  // The default of an absent key is cached, too: a different default has no effect until the key is set or deleted.
  template <class T> static T Get(const std::string& key, T valueDefault);
  static std::string Get(const std::string& key, const char* valueDefault) { return Get(key, std::string(valueDefault)); }
  // Also true after a Get of an absent key, since its default is cached.
  static bool Has(const std::string& key) { return FindCached(key) || IsStored(key); }
  static void Delete(const std::string& key);
  static void ClearCache();  // keeps the stored values
  static void DeleteAll();   // all settings of the game, including those of other classes

  // Lists are stored under several keys: "name_count", "name_000", "name_001" …
  template <class T> static void SetArray(const std::string& key, const std::vector<T>& array) {
    DeleteElements(key, int(array.size()));  // deletes the surplus elements of a longer previous list
    Set(key + "_count", int(array.size()));
    // T(): the elements of a vector<bool> aren't bools.
    for (size_t i = 0; i < array.size(); ++i) Set(ElementKey(key, "_", int(i)), T(array[i]));
  }
  // length: of the result, in which missing elements have the default value; by default the stored length.
  template <class T>
  static std::vector<T> GetArray(const std::string& key, const T& valueDefault = {}, std::optional<int> length = std::nullopt) {
    const int count = Count(key);
    std::vector<T> array(size_t(std::max(0, length.value_or(count))), valueDefault);
    if (count > 0)
      for (size_t i = 0; i < array.size(); ++i) array[i] = Get<T>(ElementKey(key, "_", int(i)), valueDefault);
    return array;
  }
  static bool HasArray(const std::string& key) { return Has(key + "_count"); }
  static void DeleteArray(const std::string& key);
  // Maps of any type are stored as "name_count", "name_key_000", "name_val_000" and so on.
  template <class M> static void SetDict(const std::string& key, const M& dictionary) {
    DeleteEntries(key, int(dictionary.size()));
    Set(key + "_count", int(dictionary.size()));
    int i = 0;
    for (auto& [name, value] : dictionary) {
      Set(ElementKey(key, "_key_", i), name);
      Set(ElementKey(key, "_val_", i), value);
      ++i;
    }
  }
  template <class M> static M GetDict(const std::string& key, const typename M::mapped_type& valueDefault = {}) {
    M dictionary;
    for (int i = 0, count = Count(key); i < count; ++i) {
      const std::string nameKey = ElementKey(key, "_key_", i);
      if (Has(nameKey)) dictionary[Get(nameKey, typename M::key_type())] = Get(ElementKey(key, "_val_", i), valueDefault);
    }
    return dictionary;
  }
  static void DeleteDict(const std::string& key);
  // Lists of strings in a single entry. No string may contain the delimiter; empty strings are skipped when read.
  static void SetStringArray(const std::string& key, const std::vector<std::string>& array, char delimiter);
  static std::vector<std::string> GetStringArray(const std::string& key, char delimiter);
  static bool HasStringArray(const std::string& key) { return Has(key); }
  static void DeleteStringArray(const std::string& key) { Delete(key); }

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
  struct Entry {
    std::any value;
    std::string (*toText)(const std::any&);  // for GetCacheDump
  };

  template <class T> static std::string ToText(const T& value) {
    if constexpr (requires { value.ToText(); }) return value.ToText();
    else return StringCollider::SuperString::Format(value);  // "True", "-5", "0.5", "Muscle"
  }

  template <class T> static T Convert(const std::string& text) {
    if constexpr (std::is_same_v<T, std::string>) return text;
    else {
      try {
        if (text.empty()) return T();
        if constexpr (std::is_enum_v<T>) return ReadEnum<T>(text);
        else if constexpr (std::is_same_v<T, bool>) return ReadBool(text);
        else if constexpr (std::is_arithmetic_v<T>) return ReadNumber<T>(Trimmed(text));
        else return T::FromText(text);
      } catch (const std::exception& e) {
        ReportUnreadable(e, text, typeid(T));
        return T();
      }
    }
  }
  template <class T> static T ReadNumber(std::string_view text) {
    T number{};
    if (!engine::ReadNumber(text, number)) throw std::invalid_argument("not a valid number");
    return number;
  }
  template <class T> static T ReadEnum(const std::string& text) {
    const std::optional<T> value = engine::EnumNames<T>::Find(text);
    if (!value) throw std::invalid_argument("no such value");
    return *value;
  }
  static bool ReadBool(std::string_view text);
  static std::string_view Trimmed(std::string_view number);  // without surrounding blanks and a leading plus
  static void ReportUnreadable(const std::exception& e, const std::string& text, const std::type_info& type);

  static engine::OrderedMap<std::string, Entry>& Cache();  // by key
  static void AddToCache(const std::string& key, Entry entry);
  template <class T> static Entry MakeEntry(const T& value) {
    return {value, [](const std::any& any) { return ToText(std::any_cast<const T&>(any)); }};
  }
  static const std::any* FindCached(const std::string& key);
  static bool IsStored(const std::string& key);
  static std::string Read(const std::string& key);
  static void Write(const std::string& key, const std::string& text);
  // Returns the size of a list or map; at most the number of stored settings, in case the count is corrupt.
  static int Count(const std::string& key);
  static std::string ElementKey(const std::string& key, const char* part, int index);
  static void DeleteElements(const std::string& key, int startIndex);  // deletes the elements of a list from startIndex on
  static void DeleteEntries(const std::string& key, int startIndex);   // deletes the entries of a map from startIndex on
};

template <class T> void Storage::Set(const std::string& key, const T& value) {
  Write(key, ToText(value));
  AddToCache(key, MakeEntry(value));
}
template <class T> T Storage::Get(const std::string& key, T valueDefault) {
  if (const std::any* cached = FindCached(key)) return std::any_cast<const T&>(*cached);
  if (IsStored(key)) valueDefault = Convert<T>(Read(key));
  AddToCache(key, MakeEntry(valueDefault));
  return valueDefault;
}

// To save compile time, Get and Set of the common types are compiled once, in Storage.cpp. Here they are declared:
//   extern template void Storage::Set(const std::string&, const bool&); …
// Storage.cpp uses the macro with an empty prefix, which defines them.
#define STORAGE_OF(prefix, Type)                                      \
  prefix template void Storage::Set(const std::string&, const Type&); \
  prefix template Type Storage::Get(const std::string&, Type);
#define STORAGE_OF_ALL(prefix) \
  STORAGE_OF(prefix, bool)     \
  STORAGE_OF(prefix, int) STORAGE_OF(prefix, int64_t) STORAGE_OF(prefix, float) STORAGE_OF(prefix, std::string)
STORAGE_OF_ALL(extern)
