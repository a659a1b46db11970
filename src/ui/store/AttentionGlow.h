#pragma once
#include "engine/interface/Graphics.h"

namespace UI::Store {

// A flash of light over an entry of the store that was bought, or is new. No-op unless all of its layers are set.
struct AttentionGlow {
  engine::Ref<engine::Image> highlight;
  engine::Ref<engine::Image> highlightOver;
  engine::Ref<engine::Image> glow;
  engine::Ref<engine::Image> outerGlow;
  engine::Ref<engine::SceneObject> particles;  // optional
  engine::Color color{1, 1, 1, 1};
  float particlesDelay = .4f;  // s
  // Growth and disappearance of outerGlow, in s
  float growTime = 2;
  float growDelay = .3f;
  float fadeTime = 1;
  float fadeDelay = .5f;
  void Play() const;
};

}  // namespace UI::Store
