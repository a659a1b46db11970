#pragma once

namespace engine {

// Returns smooth noise from 0 to 1, always the same for the same point. Its features are one unit wide.
float PerlinNoise(float x, float y);

}  // namespace engine
