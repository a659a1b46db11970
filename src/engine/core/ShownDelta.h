#pragma once

namespace engine {

// Returns the seconds by which bodies have moved on the screen since the last frame. They are shown one physics step late. While
// time slows down, steps and thus this delay get shorter, so bodies move further than in Clock::delta.
float ShownDelta();

}  // namespace engine
