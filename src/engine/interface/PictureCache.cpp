#include "engine/interface/PictureCache.h"
#include "engine/interface/CanvasRenderer.h"
#include "engine/interface/RectTransform.h"
#include "engine/render/Display.h"

namespace engine {

void ClearPictureCacheIfNearlyFull() {
  if (!Display::IsOpen()) return;
  CanvasRenderer::Get().Atlas().ClearIfNearlyFull();
  RectTransform::MarkPictureChanged();  // repaints what is visible
}

}  // namespace engine
