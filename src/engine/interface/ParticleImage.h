#pragma once
#include <string>
#include "engine/interface/Graphics.h"
#include "engine/particles/ParticleSystem.h"

namespace engine {

// Draws the particles of its object's system as sprites in a canvas, with units instead of metres. The object moves to the
// interface's layer, so that cameras don't draw the particles.
class ParticleImage : public Graphic {
 public:
  ParticleImage() { touchTarget = false; }  // touches pass through particles
  Ref<ParticleSystem> System() const { return object->Get<ParticleSystem>(); }
  void SetSprite(const std::string& to) {
    sprite = to;
    MarkForRedraw();
  }
  void AtCreation() override {
    constexpr int interfaceLayer = 5;  // the same as Layers::UI, which this part of the program can't include
    object->layer = interfaceLayer;
  }
  void AfterFrame() override;
  void Draw(Painter& painter, Box box, const DrawContext& context) override;
  void Declare(Declaration& d) override;

 private:
  SpriteName sprite = "shape/disc";
  int shownCount = 0;  // particles in the last picture
};

}  // namespace engine
