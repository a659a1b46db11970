/*
 * Applies layouts that are stored separately for portrait and landscape. OnResponsiveLayout of
 * each component picks the settings for the current orientation and writes them straight to the
 * rectangle or transform, unless a flag in them switches that orientation off. No component
 * remembers an earlier layout, so whatever the chosen settings leave out stays as it was.
 */
#include "toolkit/widgets/UIResponsiveTransforms.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/DeviceScreen.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/IsTablet.h"

using namespace engine;

REGISTER(UIResponsiveRectTransform);
REGISTER(UIResponsiveTransform);
REGISTER(UIResponsiveSizeConstraint);

// ---- UIResponsiveRectTransform

void UIResponsiveRectTransform::OrientationSettings::Declare(Declaration& d) {
  FIELD(rectTransform);
  FIELD(rotation);
  FIELD(scale);
  FIELD(enabled);
}

void UIResponsiveRectTransform::OrientationSettings::CopyTo(RectTransform& rect) const {
  // What one orientation omits isn't reset by it: if only m_Portrait has a scale, that scale
  // remains after a turn to landscape.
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
  const bool isPortrait = IsPortrait();
  // Tablet settings replace the others entirely. If they are disabled, nothing is applied, rather
  // than m_Portrait or m_Landscape.
  if (m_UseTabletTransforms && IsTablet(isPortrait)) return isPortrait ? m_PortraitTablet : m_LandscapeTablet;
  if (isPortrait) return m_Portrait;

  constexpr float minTallPhoneAspect = 2.16f;  // width / height; tall phones have 19.5:9
  // The limit lies just below 19.5 / 9 = 2.167, so a screen of 2340 x 1080 pixels counts as tall,
  // but one of 2160 x 1080, with 2.0, doesn't.
  const bool isTallPhone = Kovra::ScreenDimensions::Current().AspectRatio() >= minTallPhoneAspect;
  return m_useIphoneXTransforms && isTallPhone ? m_LandscapeIphoneX : m_Landscape;
}

void UIResponsiveRectTransform::OnResponsiveLayout() {
  const OrientationSettings& settings = CurrentSettings();
  if (settings.enabled) settings.CopyTo(rect);
}

// ---- UIResponsiveTransform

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

// ---- UIResponsiveSizeConstraint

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

void UIResponsiveSizeConstraint::OnResponsiveLayout() {
  const OrientationSettings& settings = IsPortrait() ? m_Portrait : m_Landscape;
  // A disabled orientation doesn't restore the offsets either, so the size from the other
  // orientation remains.
  if (!settings.enabled) return;

  // Undoes the limits of the last layout.
  rect.SetOffsetMin(settings.minOffset);
  rect.SetOffsetMax(settings.maxOffset);
  // Has to come before the size is measured, which should result from the stored offsets and not
  // from a length set in the last layout.
  LayOutAll(rect);

  // Missing limits become 0 and infinity, which change no size.
  const Vector2 minSize(settings.minWidth.value_or(0), settings.minHeight.value_or(0));
  const Vector2 maxSize(settings.maxWidth.value_or(Infinity), settings.maxHeight.value_or(Infinity));
  const Vector2 size = rect.Size();
  // With a minimum of 500 and a maximum of 400, a width of 300 first becomes 500, then 400.
  const Vector2 newSize = glm::min(glm::max(size, minSize), maxSize);
  // An axis within its limits keeps its offsets.
  for (const int axis : {horizontalAxis, verticalAxis})
    if (newSize[axis] != size[axis]) rect.SetLength(axis, newSize[axis]);
}
