#pragma once
#include <functional>
#include <string>
#include <vector>

namespace UI {

// The texts of the numbers 0 to capacity - 1, made once, for widgets that write numbers all the time.
class HUDStrings {
 public:
  using StringConstructor = std::function<std::string(int index)>;
  HUDStrings(int capacity, StringConstructor stringConstructor);  // a std::out_of_range below 1
  HUDStrings(int capacity, const std::string& pattern);           // of FormatNumber: "00:"

  std::string Get(int index) const;  // beyond both ends it is made on the spot, and logged
  std::string operator[](int index) const { return Get(index); }
  int Capacity() const { return int(mStrings.size()); }

 private:
  std::vector<std::string> mStrings;
  StringConstructor mStringConstructor;
};

}  // namespace UI
