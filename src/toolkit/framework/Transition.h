#pragma once

// How something on the screen appears, disappears or moves.
enum class Transition { Animated, Instant };
