#include "game/race/opponents/RivalTemper.h"
#include <numeric>

namespace KovraEngine {

static constexpr std::array all{
    // is caught soon, and comes back late
    RivalTemper{.course{.5f, .6f, .6f, .4f, .2f, -.1f, -.3f, -.1f, 0, 0, 0}, .foresees = .3f, .rests = 4},
    // gets away, and is caught
    RivalTemper{.course{.5f, .6f, .7f, .6f, .4f, .2f, 0, 0, 0, 0, 0}, .foresees = .1f, .rests = 3, .isNervous = true},
    // lies in wait
    RivalTemper{
        .course{0, -.2f, -.2f, -.2f, -.1f, .2f, .3f, 0, 0, 0, 0}, .foresees = .6f, .rests = 4, .from = .4f, .follows = true},
    // comes up where there is hardly room
    RivalTemper{.course{.2f, 0, 0, .3f, .5f, .5f, .4f, .3f, 0, 0, 0}, .foresees = .2f, .rests = 4, .squeezes = true},
    // is caught soon, and gets away once more
    RivalTemper{.course{.4f, .5f, .5f, .2f, -.2f, .1f, .4f, .5f, 0, 0, 0}, .foresees = .3f, .rests = 5},
    // stays before him
    RivalTemper{.course{.3f, .4f, .4f, .4f, .4f, .3f, 0, 0, 0, 0, 0}, .foresees = .4f, .rests = 5, .blocks = true},
};

const RivalTemper& RivalTemper::Of(std::string_view name) {
  return all[std::accumulate(name.begin(), name.end(), size_t(), [](size_t sum, char c) { return sum + uint8_t(c); }) % all.size()];
}

}  // namespace KovraEngine
