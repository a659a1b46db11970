#pragma once
#include "engine/core/Curve.h"
#include "engine/core/Scene.h"

class Effect;
namespace engine {
class Light;
}

// The light of an effect, on while the effect plays.
class EffectLight : public engine::Component {
 public:
  engine::Curve strengthOverAge;  // maps the effect's age in s to a share of the light's intensity
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AfterFrame() override;

 private:
  engine::Ref<engine::Light> light;
  engine::Ref<Effect> effect;  // effect on a parent object
  float fullIntensity = 0;
};
