#pragma once
#include <algorithm>
#include <functional>
#include <span>
#include <string>
#include <vector>
#include "content/cars/PartLooks.h"
#include "engine/core/Text.h"

namespace content {

// Chooses looks for a car's parts of one kind from a table of looks, each look at most once. The table is in PartLooks.cpp. `Look`
// has `words`, which stand in the names of fitting parts, and a function `Fit`, which changes a car's shape.
template <class Look> class LookChooser {
 public:
  LookChooser(std::span<const Look> looks, const CarShape& car) : looks(looks), car(car) {
    for (const Look& look : looks) {
      CarShape fitted = car;
      look.Fit(fitted);
      isTaken.push_back(fitted == car);  // the original part already has this look
    }
  }
  template <size_t count> LookChooser(const Look (&looks)[count], const CarShape& car) : LookChooser(std::span(looks), car) {}

  // Returns the index of each part's look. Parts whose names match a look choose first; the others follow, beginning with those
  // earned last.
  std::vector<int> Choose(std::span<const EarnedPart> parts) {
    std::vector<size_t> lastEarnedFirst;
    for (size_t i = 0; i < parts.size(); ++i) lastEarnedFirst.push_back(i);
    std::ranges::stable_sort(lastEarnedFirst, std::greater(), [&](size_t i) { return parts[i].level; });

    std::vector<int> chosen(parts.size(), PartStyles::original);
    for (const size_t i : lastEarnedFirst) {
      const std::string name = ToLower(parts[i].name);
      chosen[i] = TakeLook([&](const Look& look) { return IsNamed(look, name); });
    }
    for (const size_t i : lastEarnedFirst)
      if (chosen[i] == PartStyles::original) chosen[i] = TakeLook([](const Look&) { return true; });
    return chosen;
  }

 private:
  static bool IsNamed(const Look& look, const std::string& name) {
    return std::ranges::any_of(look.words, [&](const char* word) { return name.find(word) != name.npos; });
  }

  // Takes the first free look that is suitable, and returns its index; PartStyles::original if there is none.
  template <class F> int TakeLook(const F& isSuitable) {
    // The order of the first three looks depends on the car (by the seed of its licence number), so that not all cars end up alike.
    constexpr size_t rotatedLooks = 3;
    for (size_t rank = 0; rank < looks.size(); ++rank) {
      const size_t i = rank < rotatedLooks ? (rank + size_t(car.plate)) % rotatedLooks : rank;
      if (isTaken[i] || !isSuitable(looks[i])) continue;
      isTaken[i] = true;
      return int(i);
    }
    return PartStyles::original;
  }

  const std::span<const Look> looks;
  const CarShape& car;
  std::vector<bool> isTaken;  // for each look, whether a part already has it
};

}  // namespace content
