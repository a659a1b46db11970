#include "game/race/opponents/RivalTemper.h"
#include <array>
#include <numeric>

namespace KovraEngine {

static constexpr RivalTemper hothead{.foresees = .1f, .rests = 3}, hunter{.foresees = .3f, .rests = 4},
    blocker{.foresees = .4f, .rests = 5, .blocks = true}, patient{.foresees = .6f, .rests = 6};
static constexpr std::array all{hothead, blocker, hunter, patient};

const RivalTemper& RivalTemper::Of(std::string_view name) {
  return all[std::accumulate(name.begin(), name.end(), size_t(), [](size_t sum, char c) { return sum + uint8_t(c); }) % all.size()];
}

}  // namespace KovraEngine
