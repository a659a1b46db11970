#pragma once
#include <string>
#include <string_view>

namespace engine {

// The digits of a decimal number, without its sign.
struct Digits {
  std::string integer;
  std::string fraction;

  explicit Digits(std::string_view number);  // "12.5"
  bool IsZero() const;
  void MultiplyByTen();
  void Round(size_t decimals);  // halves are rounded up

 private:
  void IncrementLastDigit();
};

}  // namespace engine
