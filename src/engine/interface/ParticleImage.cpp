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
  const int count = system ? system->Count() : 0;
  if (count || shownCount) MarkForRedraw();  // once more after the last particle has gone
  shownCount = count;
}

void ParticleImage::Draw(Painter& painter, Box, const DrawContext& context) {
  const Ref<ParticleSystem> system = System();
  if (!system) return;
  static std::vector<ParticleVertex> particles;
  particles.clear();
  system->Write(particles, {});
  // Particles have positions on the canvas. Its picture can have fewer pixels.
  const float interfaceScale = context.scale / CanvasOf(*object)->ScaleFactor();
  auto shownLight = [](float linear) { return std::pow(std::max(linear, 0.f), 1 / 2.2f); };
  for (const ParticleVertex& p : particles) {
    const float c = std::cos(p.rotation) * context.scale, s = std::sin(p.rotation) * context.scale;
    DrawContext particleContext = context;
    particleContext.toPixels = {{c, s}, {-s, c}, Vector2(p.position) * interfaceScale};
    particleContext.smoothsEdges = false;
    const Color color = Color{shownLight(p.color.x), shownLight(p.color.y), shownLight(p.color.z), p.color.w} * TopColor();
    painter.DrawSprite(sprite, {Vector2(-p.size / 2), Vector2(p.size / 2)}, {color}, particleContext);
  }
}

}  // namespace engine
