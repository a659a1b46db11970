#pragma once
#include <string>
#include <type_traits>
#include "engine/core/EnumNames.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace StringCollider {

// Texts composed of values: SuperString::Format("lap ", 3, " of ", count)
class SuperString {
 public:
  // Concatenates bools, numbers, enumerators (by name) and anything that can be appended to a std::string.
  template <class... Values> static std::string Format(const Values&... values) {
    std::string text;
    (Append(text, values), ...);
    return text;
  }
  template <class V> static void Append(std::string& text, const V& value) {
    if constexpr (std::is_same_v<V, bool>) text += value ? "True" : "False";
    else if constexpr (std::is_same_v<V, char>) text += value;
    else if constexpr (std::is_arithmetic_v<V>) engine::AppendNumber(text, value);
    else if constexpr (std::is_enum_v<V>) text += engine::EnumNames<V>::Of(value);
    else text += value;
  }
  static std::string RandomString(int length);  // letters and digits from the secure generator

  // ---- not called by the game yet
  // Returns the first `length` characters. A character of several bytes counts as one, and stays whole.
  static std::string Truncate(const std::string& source, int length);
};

// Not called by the game yet: log lines that are composed of values. The LogColoured functions put a colour tag around the text:
//   DR::LogColoured("ff332e", "lap ", 3);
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
