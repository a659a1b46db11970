#pragma once
#include <algorithm>
#include <chrono>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include "engine/core/Maths.h"

// A moment in ticks of 100 ns since 0001-01-01.
using DateTime = std::chrono::time_point<struct CalendarClock, std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>>;

struct DateTimeHelpers {
  static constexpr int64_t Epoch = 621355968000000000;  // ticks at 1970-01-01
  // Values above 10^13 are taken for ticks, smaller ones for seconds. addBuffer: subtracts one second
  static int64_t UnixTimeToTicks(int64_t unixTimeStamp, bool addBuffer = false);
  static int64_t TicksToUnixTime(int64_t ticks);

  // ---- not called by the game yet
  static int32_t EpochSeconds();  // seconds since 1970 at the start of the game; doesn't advance
};

namespace CoreExtensions {

using engine::Approximately;
inline bool Approximately(engine::Vector3 a, engine::Vector3 b) {
  return Approximately(a.x, b.x) && Approximately(a.y, b.y) && Approximately(a.z, b.z);
}
inline bool Approximately(engine::Vector2 a, engine::Vector2 b) { return Approximately(a.x, b.x) && Approximately(a.y, b.y); }
inline void BubbleSort(std::span<float> arr, bool ascending) {
  if (ascending) std::ranges::sort(arr);
  else std::ranges::sort(arr, std::greater());
}
inline bool IsNullOrEmpty(std::string_view text) { return text.empty(); }

bool IsOnSameDayAs(DateTime dateTime, DateTime other);
bool IsOnSameDayAs(DateTime dateTime, int day, int month, int year);
inline bool IsDateInRange(DateTime toCheck, DateTime lowerBound, DateTime upperBound) {
  return lowerBound < toCheck && toCheck < upperBound;
}
DateTime ToHumanTime(int64_t unixTimeStamp);  // ms since 1970; throws std::out_of_range outside the calendar
std::optional<DateTime> ToHumanTime(std::string_view unixTimeStamp);  // "" is 1970-01-01
int64_t ToUnixTime(DateTime date);                                    // ms since 1970

inline engine::Vector3 SetX(engine::Vector3 v, float val) {
  v.x = val;
  return v;
}
inline engine::Vector3 SetY(engine::Vector3 v, float val) {
  v.y = val;
  return v;
}
inline engine::Vector3 SetZ(engine::Vector3 v, float val) {
  v.z = val;
  return v;
}
inline engine::Vector2 SetX(engine::Vector2 v, float val) {
  v.x = val;
  return v;
}
inline engine::Vector2 SetY(engine::Vector2 v, float val) {
  v.y = val;
  return v;
}

template <class T> T DeepClone(const T& a) { return a; }  // records have value semantics, so a copy is deep

}  // namespace CoreExtensions
