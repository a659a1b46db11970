#include "engine/interface/ParticleImage.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Painter.h"

namespace engine {

REGISTER(ParticleImage);

void ParticleImage::Declare(Declaration& d) {
  Graphic::Declare(d);
  FIELD(sprite);
}

void ParticleImage::AfterFrame() {
  const Ref<ParticleSystem> system = System();
  if (std::exchange(shown, system ? system->Count() : 0) || shown) MarkDrawn();
}

void ParticleImage::Draw(Painter& painter, Box, const Place& place) {
  const Ref<ParticleSystem> system = System();
  if (!system) return;
  static std::vector<ParticleVertex> particles;
  particles.clear();
  system->Write(particles, {});
  const float fineness = place.scale / CanvasOf(*object)->ScaleFactor();
  auto shownLight = [](float linear) { return std::pow(std::max(linear, 0.f), 1 / 2.2f); };
  for (const ParticleVertex& p : particles) {
    const float c = std::cos(p.turn) * place.scale, s = std::sin(p.turn) * place.scale;
    const Place there{{{c, s}, {-s, c}, Vector2(p.place) * fineness}, place.clip, place.alpha, place.scale, false};
    const Colour colour = Colour{shownLight(p.colour.x), shownLight(p.colour.y), shownLight(p.colour.z), p.colour.w} * Top();
    painter.Picture(sprite, {Vector2(-p.size / 2), Vector2(p.size / 2)}, colour, colour, there);
  }
}

}  // namespace engine
