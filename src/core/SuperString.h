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
  // The values may be bools, numbers, enumerators (which give their names) and anything that can be appended to a std::string.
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
  static std::string RandomString(int length);  // letters and digits that nobody can predict

  // ---- not called by the game yet
  // Returns the first `length` characters. Each counts as one, even if it has several bytes.
  static std::string Truncate(const std::string& source, int length);
};

// Not called by the game yet: log lines composed of values. The Coloured functions put the text between colour tags:
//   DR::LogColoured("ff332e", "lap ", 3);
class DR {
 public:
  template <class... V> static void Log(const V&... values) { engine::LogInfo(SuperString::Format(values...)); }
  template <class... V> static void LogWarning(const V&... values) { engine::LogWarning(SuperString::Format(values...)); }
  template <class... V> static void LogError(const V&... values) { engine::LogError(SuperString::Format(values...)); }
  template <class... V> static void LogColoured(const std::string& color, const V&... values) { Log(Coloured(color, values...)); }
  template <class... V> static void LogWarningColoured(const std::string& color, const V&... values) {
    LogWarning(Coloured(color, values...));
  }
  template <class... V> static void LogErrorColoured(const std::string& color, const V&... values) {
    LogError(Coloured(color, values...));
  }

 private:
  template <class... V> static std::string Coloured(const std::string& color, const V&... values) {
    return SuperString::Format("<color=#", color, ">", values..., "</color>");
  }
};

}  // namespace StringCollider
