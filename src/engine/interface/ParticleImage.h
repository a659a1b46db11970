#pragma once
#include "engine/interface/Graphics.h"
#include "engine/particles/ParticleSystem.h"

namespace engine {

// Shows the particles of the system on its object among the elements of a canvas, each as a picture. There their metres are
// units. The object goes to the interface's layer, so that cameras leave it out.
class ParticleImage : public Graphic {
 public:
  static constexpr int layer = 5;
  ParticleImage() { touchTarget = false; }
  Ref<ParticleSystem> System() const { return object->Get<ParticleSystem>(); }
  void SetSprite(const std::string& to) {
    sprite = to;
    MarkDrawn();
  }
  void AtCreation() override { object->layer = layer; }
  void AfterFrame() override;
  void Draw(Painter& painter, Box box, const Place& place) override;
  void Declare(Declaration& d) override;

 private:
  SpriteName sprite = "shape/disc";
  int shown = 0;  // particles in the last picture
};

}  // namespace engine
