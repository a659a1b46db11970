#include "toolkit/widgets/UIResponsiveTransforms.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/DeviceScreen.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;
using Kovra::ScreenDimensions;

REGISTER(UIResponsiveRectTransform);
REGISTER(UIResponsiveTransform);
REGISTER(UIResponsiveSizeConstraint);

void UIResponsiveRectTransform::OrientationSettings::Declare(Declaration& d) {
  FIELD(rectTransform);
  FIELD(rotation);
  FIELD(scale);
  FIELD(enabled);
}
void UIResponsiveRectTransform::OrientationSettings::CopyTo(RectTransform& rect) const {
  if (rectTransform) rect.SetPlace(*rectTransform);
  if (rotation) rect.SetLocalEulerAngles(*rotation);
  if (scale) rect.SetLocalScale(*scale);
}
void UIResponsiveRectTransform::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_UseTabletTransforms);
  FIELD(m_useIphoneXTransforms);
  FIELD(m_Portrait);
  FIELD(m_Landscape);
  FIELD(m_PortraitTablet);
  FIELD(m_LandscapeTablet);
  FIELD(m_LandscapeIphoneX);
}
const UIResponsiveRectTransform::OrientationSettings& UIResponsiveRectTransform::CurrentSettings() const {
  // Limits of width / height. Tablets have 4:3 or 3:2, tall phones 19.5:9.
  constexpr float minPortraitTabletAspect = .65f;
  constexpr float maxLandscapeTabletAspect = 1.51f;
  constexpr float minTallPhoneAspect = 2.16f;
  const float aspect = ScreenDimensions::Current().AspectRatio();
  if (IsPortrait()) {
    const bool isTablet = aspect >= minPortraitTabletAspect;
    return isTablet && m_UseTabletTransforms ? m_PortraitTablet : m_Portrait;
  }
  const bool isTablet = aspect <= maxLandscapeTabletAspect, isTallPhone = aspect >= minTallPhoneAspect;
  if (isTablet && m_UseTabletTransforms) return m_LandscapeTablet;
  if (isTallPhone && m_useIphoneXTransforms) return m_LandscapeIphoneX;
  return m_Landscape;
}
void UIResponsiveRectTransform::OnResponsiveLayout() {
  if (CurrentSettings().enabled) CurrentSettings().CopyTo(rect);
}

void UIResponsiveTransform::OrientationSettings::Declare(Declaration& d) {
  FIELD(initialStateSet);
  FIELD(position);
  FIELD(rotation);
  FIELD(scale);
}
void UIResponsiveTransform::OrientationSettings::CopyTo(
    Transform& transform, bool includePosition, bool includeRotation, bool includeScale) const {
  if (includePosition) transform.SetLocalPosition(position);
  if (includeRotation) transform.SetLocalEulerAngles(rotation);
  if (includeScale) transform.SetLocalScale(scale);
}
void UIResponsiveTransform::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Position);
  FIELD(m_Rotation);
  FIELD(m_Scale);
  FIELD(m_Portrait);
  FIELD(m_Landscape);
}
void UIResponsiveTransform::OnResponsiveLayout() {
  const OrientationSettings& settings = IsPortrait() ? m_Portrait : m_Landscape;
  if (settings.initialStateSet) settings.CopyTo(*object->Transform(), m_Position, m_Rotation, m_Scale);
}

void UIResponsiveSizeConstraint::OrientationSettings::Declare(Declaration& d) {
  FIELD(enabled);
  FIELD(minWidth);
  FIELD(minHeight);
  FIELD(maxWidth);
  FIELD(maxHeight);
  FIELD(minOffset);
  FIELD(maxOffset);
}
void UIResponsiveSizeConstraint::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Portrait);
  FIELD(m_Landscape);
}
void UIResponsiveSizeConstraint::SetOffsets(const OrientationSettings& settings) {
  rect.SetOffsetMin(settings.minOffset);
  rect.SetOffsetMax(settings.maxOffset);
  LayOutAll(rect);
}
void UIResponsiveSizeConstraint::OnResponsiveLayout() {
  const OrientationSettings& settings = IsPortrait() ? m_Portrait : m_Landscape;
  if (!settings.enabled) return;
  SetOffsets(settings);  // undoes the limits of the last layout
  const Vector2 minSize(settings.minWidth.value_or(0), settings.minHeight.value_or(0));
  const Vector2 maxSize(settings.maxWidth.value_or(Infinity), settings.maxHeight.value_or(Infinity));
  const Vector2 size = rect.Size();
  const Vector2 newSize = glm::min(glm::max(size, minSize), maxSize);
  for (int axis = 0; axis < 2; ++axis)
    if (newSize[axis] != size[axis]) rect.SetSize(axis, newSize[axis]);
}
