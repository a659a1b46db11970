#include "engine/render/OverlayPainting.h"
#include <epoxy/gl.h>
#include "engine/core/LiveInstances.h"
#include "engine/render/DisplayDrawing.h"
#include "engine/render/Shader.h"

namespace engine {

static bool isAllDirty = true;

Overlay::Overlay() { LiveInstances<Overlay>().push_back(this); }
Overlay::~Overlay() {
  std::erase(LiveInstances<Overlay>(), this);
  isAllDirty = true;  // a new overlay may get the same address
}

void InvalidateOverlays() { isAllDirty = true; }

static std::vector<Overlay*> ShownOverlays(Ref<Camera> camera) {
  std::vector<Overlay*> shown;
  for (Overlay* o : LiveInstances<Overlay>())
    if (o->camera == camera && o->IsShown()) shown.push_back(o);
  std::stable_sort(shown.begin(), shown.end(), [](Overlay* a, Overlay* b) { return a->order < b->order; });
  return shown;
}

void PaintOverlays(Ref<Camera> camera, unsigned framebuffer, int width, int height) {
  for (Overlay* o : ShownOverlays(camera)) {
    const bool exists = std::ranges::find(LiveInstances<Overlay>(), o) != LiveInstances<Overlay>().end();
    if (!exists) continue;  // an earlier one has destroyed it
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, width, height);
    Shader::SetGlobalKeywords(0);  // otherwise their shaders would be compiled for the features that the last camera left out
    try {
      o->Paint(width, height);
    } catch (...) {
      ReportException(ObjectOf(o));
    }
  }
}

// ---- dirty areas

static Vector4 Union(Vector4 a, Vector4 b) {
  return {glm::min(Vector2(a), Vector2(b)), glm::max(Vector2(a.z, a.w), Vector2(b.z, b.w))};
}
static float PixelCount(Vector4 area) { return (area.z - area.x) * (area.w - area.y); }

// Each area needs a pass over all overlays. So there are few, and areas close to each other are merged.
static void AddArea(std::vector<Vector4>& areas, Vector4 area) {
  constexpr size_t maxAreas = 8;
  constexpr float passCost = 20'000;  // pixels that could be painted in the same time
  const auto waste = [&](Vector4 other) { return PixelCount(Union(other, area)) - PixelCount(other) - PixelCount(area); };
  const auto nearest = std::ranges::min_element(areas, {}, waste);
  if (nearest != areas.end() && (areas.size() == maxAreas || waste(*nearest) < passCost)) *nearest = Union(*nearest, area);
  else areas.push_back(area);
}

std::vector<Vector4> TakeDirtyAreas(int width, int height) {
  static std::vector<Overlay*> lastShown;
  const std::vector<Overlay*> shown = ShownOverlays(nullptr);
  const bool isComplete = std::exchange(isAllDirty, false) || lastShown != shown;
  lastShown = shown;
  if (isComplete) return {{0, 0, width, height}};
  std::vector<Vector4> dirty;
  for (Overlay* o : shown)
    for (const Vector4& area : o->ChangedAreas(width, height)) AddArea(dirty, area);
  // whole pixels, and another one on each side for smooth edges
  for (Vector4& area : dirty)
    area = {glm::max(glm::floor(Vector2(area)) - 1.f, Vector2(0)),
        glm::min(glm::ceil(Vector2(area.z, area.w)) + 1.f, Vector2(width, height))};
  return dirty;
}

}  // namespace engine
