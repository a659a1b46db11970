#pragma once
#include <string>
#include "engine/interface/Graphic.h"
#include "engine/particles/ParticleSystem.h"

namespace engine {

// Draws the particles of its object's ParticleSystem as sprites, in the drawing order of the interface. Without a ParticleImage,
// the system draws them itself, on top of its canvas.
class ParticleImage : public Graphic {
 public:
  ParticleImage() { touchTarget = false; }  // touches pass through particles
  Ref<ParticleSystem> System() const { return object->Get<ParticleSystem>(); }
  void SetSprite(const std::string& to) { SetAndRedraw<std::string>(sprite, to); }
  void AfterFrame() override;
  void Draw(Painter& painter, Box box, const DrawContext& context) override;
  void Declare(Declaration& d) override;

 private:
  SpriteName sprite = "shape/disc";
  int shownCount = 0;  // particles in the last picture
};

}  // namespace engine
