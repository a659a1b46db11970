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
  if (count || shownCount) MarkForRedraw();  // also in the first frame without particles, so that the last ones disappear
  shownCount = count;
}

void ParticleImage::Draw(Painter& painter, Box, const DrawContext& context) {
  const Ref<ParticleSystem> system = System();
  if (!system) return;
  static std::vector<ParticleVertex> particles;
  particles.clear();
  system->AppendVertices(particles, {});
  // Particles have positions and sizes in pixels of the Screen. The interface may be painted in a higher resolution: with
  // `interfaceScale` pixels for each of these.
  const float pixelsPerUnit = CanvasOf(*object)->ScaleFactor();
  const float interfaceScale = context.scale / pixelsPerUnit;
  const auto shownLight = [](float linear) { return std::pow(std::max(linear, 0.f), 1 / 2.2f); };  // the inverse of LinearLight
  for (const ParticleVertex& p : particles) {
    const float cosine = std::cos(p.rotation) * context.scale, sine = std::sin(p.rotation) * context.scale;
    DrawContext particleContext = context;
    particleContext.toPixels = {{cosine, sine}, {-sine, cosine}, Vector2(p.position) * interfaceScale};
    particleContext.smoothsEdges = false;  // particles are too small and quick for jagged edges to be noticed

    const Color color = Color{shownLight(p.color.x), shownLight(p.color.y), shownLight(p.color.z), p.color.w} * TopColor();
    const Vector2 halfSize(p.size / pixelsPerUnit / 2);  // units
    painter.AddSprite(sprite, {-halfSize, halfSize}, {color}, particleContext);
  }
}

}  // namespace engine
