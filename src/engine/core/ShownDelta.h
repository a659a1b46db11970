#pragma once

namespace engine {

// Seconds that moving bodies have gone on since the last frame, as frames show them: a physics step late. Steps shrink while time
// slows down, so it is more than Clock::delta then.
float ShownDelta();

}  // namespace engine
