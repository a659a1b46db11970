#pragma once

namespace engine {

// Returns the time in s by which bodies have moved on the screen since the last frame. Use it instead of Clock::delta to compute
// speeds from positions. The two differ only while slow motion begins or ends: bodies are shown one physics step late, and the
// length of a step changes then.
float ShownDelta();

}  // namespace engine
