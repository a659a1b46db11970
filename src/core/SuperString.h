#pragma once
#include <string>
#include <type_traits>
#include "engine/core/EnumNames.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace StringCollider {

// Concatenates values of any type. Main thread only, since all calls share one buffer.
class SuperString {
 public:
  static constexpr int MAX_STRING_SIZE = 512;  // initial capacity of the buffer

  template <class... Values> static std::string Format(const Values&... values) {
    OptimString.clear();
    (Append(OptimString, values), ...);
    return OptimString;
  }
  static std::string RandomString(int length);  // letters and digits from the secure generator

  template <class V> static void Append(std::string& text, const V& value) {
    if constexpr (std::is_same_v<V, bool>) text += value ? "True" : "False";
    else if constexpr (std::is_same_v<V, char>) text += value;
    else if constexpr (std::is_arithmetic_v<V>) engine::AppendNumber(text, value);
    else if constexpr (std::is_enum_v<V>) text += engine::EnumNames<V>::Of(value);
    else text += value;
  }

  // ---- not called by the game yet
  static std::string Truncate(const std::string& source, int length);  // to its first `length` characters; never splits one

 private:
  static std::string OptimString;
};

// Log lines for developers, concatenated from values. The coloured ones add markup: DR::LogColoured("ff332e", "lap ", 3).
class DR {
 public:
  template <class... V> static void Log(const V&... values) { engine::LogInfo(SuperString::Format(values...)); }
  template <class... V> static void LogWarning(const V&... values) { engine::LogWarning(SuperString::Format(values...)); }
  template <class... V> static void LogError(const V&... values) { engine::LogError(SuperString::Format(values...)); }
  template <class... V> static void LogColoured(const std::string& color, const V&... values) {
    Log("<color=#", color, ">", values..., "</color>");
  }
  template <class... V> static void LogWarningColoured(const std::string& color, const V&... values) {
    LogWarning("<color=#", color, ">", values..., "</color>");
  }
  template <class... V> static void LogErrorColoured(const std::string& color, const V&... values) {
    LogError("<color=#", color, ">", values..., "</color>");
  }
};

}  // namespace StringCollider
