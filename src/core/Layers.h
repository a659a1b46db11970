#pragma once
#include <cstdint>
#include <optional>
#include <string_view>

// The scene's layers as numbers and as single-bit masks: Layers::EngineGround, LayerMasks::EngineGround. Missing numbers are free.
// clang-format off
#define LAYERS(LAYER)                                                                          \
  LAYER(Default, 0)                 /* all that has no layer of its own, such as scenery */    \
  LAYER(TransparentFX, 1)           /* not used yet */                                         \
  LAYER(IgnoreRaycasts, 2)          /* land beyond the walls */                                \
  LAYER(Water, 4)                   /* not used yet */                                         \
  LAYER(UI, 5)                                                                                 \
  LAYER(EnginePlayer, 8)            /* the player's car */                                     \
  LAYER(EngineWall, 9)              /* stops cars and loose objects */                         \
  LAYER(EngineCollectable, 10)      /* pick-ups and the finish line */                         \
  LAYER(EngineGround, 11)                                                                      \
  LAYER(EngineSmashable, 12)        /* loose objects, which cars knock over */                 \
  LAYER(EngineCivilian, 13)         /* traffic */                                              \
  LAYER(EngineRivalCar, 14)         /* opponents */                                            \
  LAYER(EngineInvisibleWall, 15)    /* stops cars, but not loose objects */                    \
  LAYER(EngineDeath, 16)            /* crashes the player's car; not used yet */               \
  LAYER(Vehicle, 17)                /* bodies of opponents, and cars outside of races */       \
  LAYER(EngineGhost, 18)            /* passes through cars */                                  \
  LAYER(EngineJump, 19)             /* ramps; not used yet */                                  \
  LAYER(EngineAIWall, 20)           /* hides what is behind it from AI drivers */              \
  LAYER(EngineAIAvoid, 21)          /* AI drivers steer around it */                           \
  LAYER(DistantParallax, 22)        /* far landscape */                                        \
  LAYER(EngineTrigger, 23)          /* notices cars, but stops none */                         \
  LAYER(GlobalProjectionLayer, 24)  /* shadows of cars */                                      \
  LAYER(PostProcessing, 25)         /* not used yet */                                         \
  LAYER(Garage_Alt, 29)             /* not used yet */                                         \
  LAYER(Garage, 30)                 /* the garage around the car */                            \
  LAYER(RTT, 31)                    /* models that are drawn into a texture, for thumbnails */
// clang-format on

namespace Layers {
#define LAYER(name, number) inline constexpr int name = number;
LAYERS(LAYER)
#undef LAYER
std::optional<int> NumberOf(std::string_view name);  // no value if there is no such layer
}  // namespace Layers

namespace LayerMasks {  // the mask of layer RTT is negative, since its bit is the sign bit
#define LAYER(name, number) inline constexpr int32_t name = int32_t(1u << number);
LAYERS(LAYER)
#undef LAYER
}  // namespace LayerMasks

// Not called by the game yet: the layers' numbers, looked up by name at each call
struct Layers_Unoptimized {
#define LAYER(name, number) \
  static int name() { return Layers::NumberOf(#name).value(); }
  LAYERS(LAYER)
#undef LAYER
};
