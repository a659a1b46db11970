#pragma once
#include "engine/interface/Graphics.h"

namespace UI::Store {

// A flash of light over an entry of the store that was bought, or is new. Play does nothing if one of the four images is missing.
struct AttentionGlow {
  engine::Ref<engine::Image> highlight;        // a frame around the entry
  engine::Ref<engine::Image> highlightOver;    // covers the entry, for a shorter time
  engine::Ref<engine::Image> glow;             // covers the entry
  engine::Ref<engine::Image> outerGlow;        // around the entry; it grows
  engine::Ref<engine::SceneObject> particles;  // optional
  engine::Color color{1, 1, 1, 1};
  float particlesDelay = .4f;  // s
  // The growth and the disappearance of outerGlow, in s
  float growTime = 2;
  float growDelay = .3f;
  float fadeTime = 1;
  float fadeDelay = .5f;

  void Play() const;
  void GrowOuterGlow() const;  // a part of Play()
};

}  // namespace UI::Store
