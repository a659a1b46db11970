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
  // After a rotation of the device, the template sets the element's position and size for the new orientation. The place then
  // differs from `zoomed`, which this function has set.
  if (rect.Place() != zoomed) original = rect.Place();
  const Vector2 fullSize = rect.ParentRect()->Size() * (original.anchorMax - original.anchorMin) + original.size;
  const float zoom = height > 0 ? std::clamp(fullSize.y / height, 1.f, most) : 1;
  zoomed = original;
  zoomed.size += fullSize * (1 / zoom - 1);  // smaller by the zoom, so that it fills the same space once enlarged
  if (rect.Place() != zoomed) rect.SetPlace(zoomed);
  if (rect.LocalScale().x != zoom) rect.SetLocalScale(zoom);
}
