#include "toolkit/widgets/ZoomToHeight.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(ZoomToHeight);

void ZoomToHeight::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(height);
  FIELD(most);
}

void ZoomToHeight::AfterFrame() {
  if (rect.Place() != zoomed) original = rect.Place();  // the template has placed it anew after a rotation of the device
  const Vector2 size = rect.ParentRect()->Size() * (original.anchorMax - original.anchorMin) + original.size;
  const float zoom = height > 0 ? std::clamp(size.y / height, 1.f, most) : 1;
  zoomed = original;
  zoomed.size += size * (1 / zoom - 1);  // smaller by the zoom, so that it fills the same space once enlarged
  if (rect.Place() == zoomed) return;
  rect.SetPlace(zoomed);
  rect.SetLocalScale(zoom);
}
