#pragma once
#include <cstdint>
#include <string_view>

// The scene's layers as numbers and as single-bit masks: Layers::EngineGround, LayerMasks::EngineGround.
// clang-format off
#define LAYERS(LAYER)                                                                       \
  LAYER(Default, 0)                                                                         \
  LAYER(TransparentFX, 1)                                                                   \
  LAYER(IgnoreRaycasts, 2)                                                                  \
  LAYER(Water, 4)                                                                           \
  LAYER(UI, 5)                                                                              \
  LAYER(EnginePlayer, 8)                                                                    \
  LAYER(EngineWall, 9)                                                                      \
  LAYER(EngineCollectable, 10)                                                              \
  LAYER(EngineGround, 11)                                                                   \
  LAYER(EngineSmashable, 12)                                                                \
  LAYER(EngineCivilian, 13)                                                                 \
  LAYER(EngineRivalCar, 14)                                                                 \
  LAYER(EngineInvisibleWall, 15)                                                            \
  LAYER(EngineDeath, 16)            /* crashes the player's car */                          \
  LAYER(Vehicle, 17)                                                                        \
  LAYER(EngineGhost, 18)            /* passes through cars */                               \
  LAYER(EngineJump, 19)                                                                     \
  LAYER(EngineAIWall, 20)           /* AI drivers can't see through it */                   \
  LAYER(EngineAIAvoid, 21)          /* AI drivers steer around it */                        \
  LAYER(DistantParallax, 22)                                                                \
  LAYER(EngineTrigger, 23)                                                                  \
  LAYER(GlobalProjectionLayer, 24)  /* shadows of cars */                                   \
  LAYER(PostProcessing, 25)                                                                 \
  LAYER(Garage_Alt, 29)                                                                     \
  LAYER(Garage, 30)                                                                         \
  LAYER(RTT, 31)                    /* models that are drawn into a texture, for thumbnails */
// clang-format on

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
