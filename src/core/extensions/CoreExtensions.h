#pragma once
#include <algorithm>
#include <chrono>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include "engine/core/Maths.h"

// Helpers for numbers, vectors, lists, texts and dates, not called by the game yet

// A moment in ticks of 100 ns since 0001-01-01. As a type of its own, it can't be confused with seconds or milliseconds.
using DateTime = std::chrono::time_point<struct CalendarClock, std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>>;

namespace CoreExtensions {

// ---- numbers and vectors
using engine::Approximately;
inline bool Approximately(engine::Vector3 a, engine::Vector3 b) {
  return Approximately(a.x, b.x) && Approximately(a.y, b.y) && Approximately(a.z, b.z);
}
inline bool Approximately(engine::Vector2 a, engine::Vector2 b) { return Approximately(a.x, b.x) && Approximately(a.y, b.y); }
// Return the vector with another value on one axis.
inline engine::Vector3 SetX(engine::Vector3 v, float val) { return {val, v.y, v.z}; }
inline engine::Vector3 SetY(engine::Vector3 v, float val) { return {v.x, val, v.z}; }
inline engine::Vector3 SetZ(engine::Vector3 v, float val) { return {v.x, v.y, val}; }
inline engine::Vector2 SetX(engine::Vector2 v, float val) { return {val, v.y}; }
inline engine::Vector2 SetY(engine::Vector2 v, float val) { return {v.x, val}; }

// ---- dates
bool IsOnSameDayAs(DateTime dateTime, DateTime other);
bool IsOnSameDayAs(DateTime dateTime, int day, int month, int year);
inline bool IsDateInRange(DateTime toCheck, DateTime lowerBound, DateTime upperBound) {
  return lowerBound < toCheck && toCheck < upperBound;
}
// In these functions, a time stamp is in ms since 1970, not in s as in DateTimeHelpers.
int64_t ToUnixTime(DateTime date);
DateTime ToHumanTime(int64_t unixTimeStamp);  // throws std::out_of_range outside the calendar
// "" counts as 0. The result is empty if the text isn't a number, or is outside the calendar.
std::optional<DateTime> ToHumanTime(std::string_view unixTimeStamp);

// ---- others
// Sorts the list. In spite of its name, it doesn't use bubble sort.
inline void BubbleSort(std::span<float> arr, bool ascending) {
  if (ascending) std::ranges::sort(arr);
  else std::ranges::sort(arr, std::greater());
}
inline bool IsNullOrEmpty(std::string_view text) { return text.empty(); }
template <class T> T DeepClone(const T& a) { return a; }  // records have value semantics, so a copy is deep

}  // namespace CoreExtensions
