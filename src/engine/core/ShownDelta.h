#pragma once

namespace engine {

// Returns the seconds by which bodies have moved on the screen since the last frame. They are shown one physics step late, and
// steps shrink while time slows down: then this is more than Clock::delta.
float ShownDelta();

}  // namespace engine
