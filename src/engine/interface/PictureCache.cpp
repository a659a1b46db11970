#include "engine/interface/PictureCache.h"
#include "engine/interface/Painter.h"
#include "engine/interface/RectTransform.h"
#include "engine/render/Display.h"

namespace engine {

void ForgetOldPictures() {
  if (!Display::IsOpen()) return;
  Painter::Get().Atlas().ClearIfNearlyFull();
  ++RectTransform::changeCount;  // repaints what is visible
}

}  // namespace engine
