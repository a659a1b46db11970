#pragma once
#include "engine/interface/Graphics.h"

namespace UI::Store {

// A flash of light over an entry of the store that was bought, or is new. No-op unless all of its layers are set.
struct AttentionGlow {
  engine::Ref<engine::Image> highlight, highlightOver, glow, outerGlow;
  engine::Ref<engine::SceneObject> particles;  // optional
  engine::Color color{1, 1, 1, 1};
  float particlesDelay = .4f;                                          // s
  float growTime = 2, growDelay = .3f, fadeTime = 1, fadeDelay = .5f;  // s, for outerGlow
  void Play() const;
};

}  // namespace UI::Store
