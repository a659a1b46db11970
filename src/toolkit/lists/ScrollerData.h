#pragma once
#include <any>
#include <concepts>
#include <cstddef>
#include <type_traits>
#include <utility>

class ScrollerData;

// Types that ScrollerData can hold: all but ScrollerData itself and nullptr.
template <class T>
concept ListEntry = !std::same_as<T, ScrollerData> && !std::same_as<T, std::nullptr_t>;

// One entry of a list, of any comparable type: a Row, a Shared, a Ref, a number, a text. A null reference counts as no entry, but
// the number 0 is an entry.
class ScrollerData {
 public:
  ScrollerData(std::nullptr_t = nullptr) {}
  template <ListEntry T> ScrollerData(T entry) {
    constexpr bool isReference = std::is_class_v<T> && std::is_constructible_v<bool, T>;
    if constexpr (isReference)
      if (!entry) return;
    value = std::move(entry);
    isSame = [](const std::any& a, const std::any& b) { return *std::any_cast<T>(&a) == *std::any_cast<T>(&b); };
  }
  template <class T> T As() const {  // a default value (null, 0 or "") if the entry has another type
    const T* entry = std::any_cast<T>(&value);
    return entry ? *entry : T();
  }
  explicit operator bool() const { return value.has_value(); }
  friend bool operator==(const ScrollerData& a, const ScrollerData& b) {
    return a.value.type() == b.value.type() && (!a || a.isSame(a.value, b.value));
  }

 private:
  std::any value;
  bool (*isSame)(const std::any&, const std::any&) = nullptr;  // compares two values of this type; null without an entry
};
