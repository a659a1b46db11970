#pragma once
#include <cstdint>
#include <string_view>

// The scene's layers as numbers and as single-bit masks: Layers::EngineGround, LayerMasks::EngineGround. Some names don't explain
// themselves:
//   EngineGhost            passes through cars
//   EngineDeath            crashes the player's car
//   EngineAIWall           AI drivers can't see through it
//   EngineAIAvoid          AI drivers steer around it
//   GlobalProjectionLayer  shadows of cars
//   RTT                    models that are drawn into a texture, for thumbnails
#define LAYERS(LAYER)                                                                                                           \
  LAYER(Default, 0)                                                                                                             \
  LAYER(TransparentFX, 1)                                                                                                       \
  LAYER(IgnoreRaycasts, 2)                                                                                                      \
  LAYER(Water, 4) LAYER(UI, 5) LAYER(EnginePlayer, 8) LAYER(EngineWall, 9) LAYER(EngineCollectable, 10) LAYER(EngineGround, 11) \
      LAYER(EngineSmashable, 12) LAYER(EngineCivilian, 13) LAYER(EngineRivalCar, 14) LAYER(EngineInvisibleWall, 15)             \
          LAYER(EngineDeath, 16) LAYER(Vehicle, 17) LAYER(EngineGhost, 18) LAYER(EngineJump, 19) LAYER(EngineAIWall, 20)        \
              LAYER(EngineAIAvoid, 21) LAYER(DistantParallax, 22) LAYER(EngineTrigger, 23) LAYER(GlobalProjectionLayer, 24)     \
                  LAYER(PostProcessing, 25) LAYER(Garage_Alt, 29) LAYER(Garage, 30) LAYER(RTT, 31)

namespace Layers {
#define LAYER(name, number) inline constexpr int name = number;
LAYERS(LAYER)
#undef LAYER
int NumberOf(std::string_view name);  // -1 if there is no such layer
}  // namespace Layers

namespace LayerMasks {  // RTT is the sign bit
#define LAYER(name, number) inline constexpr int32_t name = int32_t(1u << number);
LAYERS(LAYER)
#undef LAYER
}  // namespace LayerMasks
