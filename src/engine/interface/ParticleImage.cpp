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
  if (count || shownCount) MarkForRedraw();  // also in the first frame without particles, to erase the last particles
  shownCount = count;
}

// Converts a particle's linear colour to the sRGB encoding of the interface.
static Color EncodedColor(const Vector4& linear) {
  const auto encoded = [](float light) { return std::pow(std::max(light, 0.f), 1 / 2.2f); };
  return {encoded(linear.x), encoded(linear.y), encoded(linear.z), linear.w};
}

void ParticleImage::Draw(Painter& painter, Box, const DrawContext& context) {
  const Ref<ParticleSystem> system = System();
  if (!system) return;
  std::vector<ParticleVertex> particles;
  system->AppendVertices(particles, {});

  // Positions and sizes of particles are in pixels of the Screen. The interface may be painted with more pixels: see CanvasLayer.
  const float screenPixelsPerUnit = CanvasOf(*object)->ScaleFactor();
  const float paintedPerScreenPixel = context.scale / screenPixelsPerUnit;
  for (const ParticleVertex& particle : particles) {
    const Vector2 right = Vector2(std::cos(particle.rotation), std::sin(particle.rotation)) * context.scale;
    const Vector2 up(-right.y, right.x);
    DrawContext particleContext = context;
    particleContext.toPixels = {right, up, Vector2(particle.position) * paintedPerScreenPixel};
    particleContext.smoothsEdges = false;  // particles are too small and quick for jagged edges to be noticed

    const Vector2 halfSize(particle.size / screenPixelsPerUnit / 2);  // units
    painter.AddSprite(sprite, {-halfSize, halfSize}, EncodedColor(particle.color) * TopColor(), particleContext);
  }
}

}  // namespace engine
