#pragma once
#include "engine/interface/Graphics.h"

namespace UI::Store {

// A flash of light over an entry of the store: it was bought, or is new. Without all of its layers there is none.
struct AttentionGlow {
  engine::Ref<engine::Image> highlight, highlightOver, glow, outerGlow;
  engine::Ref<engine::SceneObject> particles;  // may be absent
  engine::Colour colour{1, 1, 1, 1};
  float particlesDelay = .4f;                                          // s
  float growTime = 2, growDelay = .3f, fadeTime = 1, fadeDelay = .5f;  // s, of the light around it
  void Play() const;
};

}  // namespace UI::Store
