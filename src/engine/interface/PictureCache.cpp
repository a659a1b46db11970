#include "engine/interface/PictureCache.h"
#include "engine/interface/Painter.h"
#include "engine/interface/RectTransform.h"
#include "engine/render/Display.h"

namespace engine {

void ClearPictureCacheIfNearlyFull() {
  if (!Display::IsOpen()) return;
  Painter::Get().Atlas().ClearIfNearlyFull();
  RectTransform::MarkPictureChanged();  // repaints what is visible
}

}  // namespace engine
