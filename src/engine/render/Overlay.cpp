#include "engine/render/Overlay.h"
#include <epoxy/gl.h>
#include "engine/core/LiveInstances.h"
#include "engine/render/Camera.h"
#include "engine/render/Shader.h"

namespace engine {

static bool isAllDirty = true;
void InvalidateOverlays() { isAllDirty = true; }

Overlay::Overlay() { LiveInstances<Overlay>().push_back(this); }
Overlay::~Overlay() {
  std::erase(LiveInstances<Overlay>(), this);
  InvalidateOverlays();  // TakeDirtyAreas compares addresses, so it wouldn't notice a new overlay at the same address
}

// Returns the overlays of a camera, or those over the screen if there is no camera, in the order in which they are painted.
static std::vector<Overlay*> ShownOverlays(Ref<Camera> camera) {
  std::vector<Overlay*> shown;
  for (Overlay* o : LiveInstances<Overlay>())
    if (o->camera == camera && o->IsShown()) shown.push_back(o);
  std::ranges::stable_sort(shown, {}, &Overlay::order);
  return shown;
}

void PaintOverlays(Ref<Camera> camera, unsigned framebuffer, int width, int height) {
  const std::vector<Overlay*>& existing = LiveInstances<Overlay>();  // changes if Paint destroys overlays
  for (Overlay* o : ShownOverlays(camera)) {
    const bool exists = std::ranges::find(existing, o) != existing.end();
    if (!exists) continue;
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, width, height);
    Shader::SetGlobalKeywords(0);  // no keywords: those of the last camera would leave out features that overlays need
    try {
      o->Paint(width, height);
    } catch (...) {
      ReportException(ObjectOf(o));
    }
  }
}

// ---- dirty areas

static float PixelCount(const Box& area) { return area.Size().x * area.Size().y; }

// Adds an area that has to be painted again. Each area needs a pass over all overlays, so areas close to each other are merged.
static void AddArea(std::vector<Box>& areas, const Box& area) {
  constexpr size_t maxAreas = 8;
  constexpr float passCost = 20'000;  // cost of a pass: number of pixels that could be painted in the same time
  // Returns how many pixels would be painted needlessly if both areas were merged.
  const auto wastedPixels = [&](const Box& other) { return PixelCount(other.Union(area)) - PixelCount(other) - PixelCount(area); };
  const auto nearest = std::ranges::min_element(areas, {}, wastedPixels);
  const bool mustMerge = areas.size() == maxAreas;
  if (nearest != areas.end() && (mustMerge || wastedPixels(*nearest) < passCost)) *nearest = nearest->Union(area);
  else areas.push_back(area);
}

std::vector<Box> TakeDirtyAreas(int width, int height) {
  static std::vector<const Overlay*> lastShown;  // pointers are only compared, since the overlays may have been destroyed
  const std::vector<Overlay*> shown = ShownOverlays(nullptr);
  const bool mustRepaintAll = std::exchange(isAllDirty, false) || !std::ranges::equal(lastShown, shown);
  lastShown.assign(shown.begin(), shown.end());
  const Box screen{{0, 0}, {width, height}};
  if (mustRepaintAll) return {screen};

  std::vector<Box> dirty;
  for (Overlay* o : shown)
    for (const Box& area : o->ChangedAreas(width, height)) AddArea(dirty, area);
  // Extends the areas to whole pixels, and by another pixel on each side for smooth edges.
  for (Box& area : dirty) area = Box{glm::floor(area.min) - 1.f, glm::ceil(area.max) + 1.f}.Intersection(screen);
  return dirty;
}

}  // namespace engine
