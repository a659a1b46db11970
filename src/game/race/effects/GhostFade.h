#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

// A car that fades where it would hide the player's or much of the picture, or where the eye is in it.
class FadesBeforePlayer : public engine::Component {
 protected:
  enum Where { Nowhere, NearEye, BeforePlayer };  // where it fades; before the player: near the eye, too
  // Whether anything is to be seen of it in this frame; beyond: m behind the player's car; least: the opacity, which is reckoned in
  // light: it looks like more.
  bool Fade(Where where, float beyond, float least, bool atOnce);
  engine::Bounds hull{{0, .8f, 0}, {1, .8f, 2.3f}};  // m, from its place; that of most cars
  float opacity = 1;
};

// On a rival's car: it comes past between the camera and the player's; one that follows a recording drives through that, too.
class GhostFade : public FadesBeforePlayer {
 public:
  void AfterFrame() override;
};

// On a car of the traffic: one that was hit tumbles along before the camera, and the road couldn't be seen.
class WreckFade : public FadesBeforePlayer {
 public:
  void AfterFrame() override;
};

}  // namespace KovraEngine
