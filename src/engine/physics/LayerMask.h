#pragma once
#include <cstdint>

// Each scene object is on one of 32 layers, from 0 to 31. A layer mask has a bit for each of them.
namespace engine::physics {

inline uint32_t LayerBit(int layer) { return 1u << (layer & 31); }
inline bool HasLayer(uint32_t mask, int layer) { return (mask & LayerBit(layer)) != 0; }

}  // namespace engine::physics
