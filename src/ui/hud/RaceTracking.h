#pragma once
#include <string>
#include <vector>

namespace UI {

// What analytics hear of a race's menus.
struct RaceTracking {
  using Texts = std::vector<std::string>;
  static Texts Race(Texts before = {});  // and the race's game mode, kind and id behind them
  static void Log(const Texts& category, const Texts& action, const Texts& label, int64_t value = 0);
};

}  // namespace UI
