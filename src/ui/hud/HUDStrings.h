#pragma once
#include <functional>
#include <string>
#include <vector>

namespace UI {

// Caches the texts of the numbers 0 to count - 1 for widgets that write numbers all the time.
class HUDStrings {
 public:
  using StringConstructor = std::function<std::string(int index)>;
  HUDStrings(int count, StringConstructor stringConstructor);  // throws std::out_of_range if count is below 1
  HUDStrings(int count, const std::string& pattern);           // pattern: a number format for FormatNumber, such as "00:"

  std::string Get(int index) const;                               // an index out of range is formatted on demand, with a warning
  std::string operator[](int index) const { return Get(index); }  // the same
  int Capacity() const { return int(mStrings.size()); }

 private:
  std::vector<std::string> mStrings;
  StringConstructor mStringConstructor;
};

}  // namespace UI
