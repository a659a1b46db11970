/*
 * Adapts the interface to the orientation and shape of the screen, mostly by copying one of
 * several sets of values from the template to an object. There are two ways to react. A
 * UIResponsiveListener acts on its own, when it is enabled and when the screen rotates.
 * UIResponsiveElements form trees: each change of the canvas size marks them, and the topmost
 * element then updates those below it through OnResponsiveLayout. UICanvasController sets the
 * scale of a whole canvas and so the units in which the other sizes are measured.
 */
#include "toolkit/widgets/UIResponsive.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Controls.h"
#include "toolkit/framework/DeviceScreen.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;
using Kovra::ScreenDimensions;

REGISTER(UIResponsiveHorizontalLayout);
REGISTER(UIResponsiveVerticalLayout);
REGISTER(UIResponsiveLayoutSwap);
REGISTER(UIChangeGridCells);
REGISTER(VersusLoadingHorizontalLayoutSwap);
REGISTER(UIResponsiveObjectActive);
REGISTER(UIResponsiveParentChange);
REGISTER(UIResponsiveRawImage);
REGISTER(UIResponsiveText);
REGISTER(UIForceChildrenToSamePos);
REGISTER(UIScrollerDirectionToggle);
REGISTER(AvatarIconSize);
REGISTER(UISetVersusPosition);
REGISTER(UICanvasSortingOverrideToggle);
REGISTER(UIResponsiveActive);
REGISTER(UIResponsiveRectTransform);
REGISTER(UIResponsiveTransform);
REGISTER(UIResponsiveSizeConstraint);
REGISTER(UICanvasController);

// Limits of the aspect ratio (width / height) for the kinds of screens.
static constexpr float maxTabletAspect = 1.51f, minPortraitTabletAspect = .65f, minTallPhoneAspect = 2.16f, minWidescreenAspect = 2,
                       maxVersusTabletAspect = 1.4f;
static float AspectRatio() { return ScreenDimensions::Current().AspectRatio(); }

// Responds at once, because the screen may have rotated while the component was disabled and not
// subscribed.
void UIResponsiveListener::AtEnable() {
  Canvas::Resized.Add<&UIResponsiveListener::Follow>(this);
  TriggerResponse(IsPortrait());
}
void UIResponsiveListener::AtDisable() { Canvas::Resized.Remove<&UIResponsiveListener::Follow>(this); }
// A change of size without a rotation is ignored, so limits of the aspect ratio are checked again
// only at the next rotation or enabling.
void UIResponsiveListener::Follow(bool isRotated) {
  if (isRotated) TriggerResponse(IsPortrait());
}

// ---- groups

void UIResponsiveGroup::Declare(Declaration& d) {
  FIELD(padding);
  FIELD(spacing);
  FIELD(align);
  FIELD(enabled);
  FIELD(stretch);
  FIELD(isHorizontal);
}
// Leaves out isHorizontal, which can't be changed on an existing group. UIResponsiveLayoutSwap
// handles it by replacing the group.
void UIResponsiveGroup::ApplyTo(LayoutGroup& group) const {
  group.SetEnabled(enabled);
  group.SetPadding(padding);
  group.SetSpacing(spacing);
  group.SetAlign(align);
  group.SetStretch(stretch);
}

void UIResponsiveLayout::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(portrait);
  FIELD(landscape);
}
void UIResponsiveLayout::TriggerResponse(bool isPortrait) {
  const UIResponsiveGroup& settings = isPortrait ? portrait : landscape;
  if (rect.parts.layout) settings.ApplyTo(*rect.parts.layout);
}

void UIResponsiveHorizontalLayout::Declare(Declaration& d) {
  UIResponsiveLayout::Declare(d);
  FIELD(enabledTabletSpacing);
  FIELD(tabletSpacing);
}
void UIResponsiveHorizontalLayout::TriggerResponse(bool isPortrait) {
  UIResponsiveLayout::TriggerResponse(isPortrait);
  // Has to follow the call above, which sets the normal spacing. In landscape, a 4:3 screen (1.33)
  // gets tabletSpacing, while a 16:9 screen (1.78) keeps the normal one.
  if (rect.parts.layout && !isPortrait && enabledTabletSpacing && AspectRatio() <= maxTabletAspect)
    rect.parts.layout->SetSpacing(tabletSpacing);
}

void UIResponsiveLayoutSwap::TriggerResponse(bool isPortrait) {
  LayoutGroup* group = rect.parts.layout;
  if (!group) return;
  const UIResponsiveGroup& settings = isPortrait ? portrait : landscape;
  const bool toRow = settings.isHorizontal;
  // Any group other than a HorizontalLayout counts as a column, and stays if a column is wanted.
  if (toRow != bool(dynamic_cast<HorizontalLayout*>(group))) {
    group->Destroy();
    if (toRow) object->Add<HorizontalLayout>();
    else object->Add<VerticalLayout>();
  }
  // Runs last, so that a new group gets its settings too. It reads rect.parts.layout again, since
  // `group` may have been destroyed above.
  UIResponsiveLayout::TriggerResponse(isPortrait);
}

void UIChangeGridCells::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(portraitCellSize);
  FIELD(landscapeCellSize);
  FIELD(portraitSpacing);
  FIELD(landscapeSpacing);
}
// Needs a GridLayout on the same object.
void UIChangeGridCells::TriggerResponse(bool isPortrait) {
  const Ref<GridLayout> grid = object->Get<GridLayout>();
  grid->SetCell(isPortrait ? portraitCellSize : landscapeCellSize);
  grid->SetSpacing(isPortrait ? portraitSpacing : landscapeSpacing);
}

void VersusLoadingHorizontalLayoutSwap::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(normalResolutionOffset);
  FIELD(tabletResolutionOffset);
  FIELD(widescreenResolutionOffset);
  FIELD(normalResolutionSpacing);
  FIELD(tabletResolutionSpacing);
  FIELD(widescreenResolutionSpacing);
}
// Only the aspect ratio counts here: 2.16 gets the widescreen values, 1.78 the normal ones and
// 1.33 the tablet ones. A screen that is taller than wide is below 1, and so gets the tablet
// values as well. The object needs a layout group.
void VersusLoadingHorizontalLayoutSwap::TriggerResponse(bool) {
  LayoutGroup* group = rect.parts.layout;
  if (AspectRatio() >= minWidescreenAspect) {
    group->SetPadding(widescreenResolutionOffset);
    group->SetSpacing(widescreenResolutionSpacing);
  } else if (AspectRatio() <= maxVersusTabletAspect) {
    group->SetPadding(tabletResolutionOffset);
    group->SetSpacing(tabletResolutionSpacing);
  } else {
    group->SetPadding(normalResolutionOffset);
    group->SetSpacing(normalResolutionSpacing);
  }
}

// ---- single things

static void SetObjectsActive(const std::vector<Ref<SceneObject>>& objects, bool isActive) {
  for (auto& object : objects)
    if (object) object->SetActive(isActive);
}

void UIResponsiveObjectActive::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(portObjects);
  FIELD(landObjects);
}
// An object in both lists follows the second call, so it is active in landscape only.
void UIResponsiveObjectActive::TriggerResponse(bool isPortrait) {
  SetObjectsActive(portObjects, isPortrait);
  SetObjectsActive(landObjects, !isPortrait);
}

void UIResponsiveParentChange::Declare(Declaration& d) {
  Component::Declare(d);
  OPTIONAL(portraitParent);
  OPTIONAL(landscapeParent);
  FIELD(portraitSetAsFirstSibling);
  FIELD(landscapeSetAsFirstSibling);
}
void UIResponsiveParentChange::TriggerResponse(bool isPortrait) {
  // With only one parent set, the object could not move back after the next rotation, so it stays
  // where it is.
  if (!portraitParent || !landscapeParent) return;
  object->SetParent(isPortrait ? portraitParent : landscapeParent);
  const bool comesFirst = isPortrait ? portraitSetAsFirstSibling : landscapeSetAsFirstSibling;
  // Has to come after SetParent, since the order of siblings belongs to the new parent.
  if (comesFirst) object->SetAsFirstSibling();
}

void UIResponsiveRawImage::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(portraitRect);
  FIELD(landScapeRect);
}
void UIResponsiveRawImage::TriggerResponse(bool isPortrait) {
  if (Ref<RawImage> image = object->Get<RawImage>()) image->SetPart(isPortrait ? portraitRect : landScapeRect);
}

void UIResponsiveText::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(portraitAlignment);
  FIELD(landscapeAlignment);
  FIELD(maxTextSizePortrait);
  FIELD(maxTextSizeLandscape);
}
void UIResponsiveText::TriggerResponse(bool isPortrait) {
  const Ref<TextLabel> label = object->Get<TextLabel>();
  label->SetAlign(isPortrait ? portraitAlignment : landscapeAlignment);
  label->SetFontSize(isPortrait ? maxTextSizePortrait : maxTextSizeLandscape);
}

void UIForceChildrenToSamePos::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(target);
}
// Local positions are relative to the parent, so the children meet the target only if it has the
// same parent or one in the same place. This happens at enabling; later movements of the target
// are not followed.
void UIForceChildrenToSamePos::AtEnable() {
  for (auto& child : object->Children())
    if (child->Transform() != target) child->Transform()->SetLocalPosition(target->LocalPosition());
}

void UIScrollerDirectionToggle::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(resetPositionOnChange);
}
void UIScrollerDirectionToggle::TriggerResponse(bool isPortrait) {
  const Ref<ScrollView> scroll = object->Get<ScrollView>();
  scroll->SetAxes(/*alongX=*/true, /*alongY=*/true);  // otherwise the position couldn't be reset on both
  if (resetPositionOnChange) scroll->SetNormalizedPosition({0, 1});
  // Portrait scrolls only along y, landscape only along x. This comes after the reset, which needs
  // both axes.
  scroll->SetAxes(!isPortrait, isPortrait);
}

void AvatarIconSize::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(buttons);
  FIELD(portrait);
  FIELD(landscape);
}
void AvatarIconSize::TriggerResponse(bool isPortrait) { buttons->SetCell(Vector2(isPortrait ? portrait : landscape)); }

void UISetVersusPosition::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(scroller);
  FIELD(portY);
  FIELD(landY);
}
// Sets y again after every frame, so it overrules whatever else moves the scroller vertically. Its
// x is kept.
void UISetVersusPosition::AfterFrame() {
  scroller->SetAnchoredPosition({scroller->AnchoredPosition().x, IsPortrait() ? portY : landY});
}

void UICanvasSortingOverrideToggle::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(OverrideSortingInPortrait);
  FIELD(OverrideSortingInLandscape);
}
void UICanvasSortingOverrideToggle::TriggerResponse(bool isPortrait) {
  if (Canvas* canvas = rect.parts.canvas) {
    // Passes the canvas its own order, so that only the way of drawing changes.
    if (isPortrait ? OverrideSortingInPortrait : OverrideSortingInLandscape) canvas->DrawSeparately(canvas->Order());
    else canvas->DrawWithParent();
  }
}

// ---- trees

Ref<UIResponsiveElement> UIResponsiveElement::RootResponsiveElement() {
  // The root is searched for once and then kept in mRootElement.
  if (mRootElement) return mRootElement;
  mRootElement = this;
  // Goes on to the very top instead of stopping at the first match, so the highest element wins,
  // even if objects without an element lie in between.
  for (Ref<SceneObject> ancestor = object->Parent(); ancestor; ancestor = ancestor->Parent())
    if (Ref<UIResponsiveElement> element = ancestor->Get<UIResponsiveElement>()) mRootElement = element;
  return mRootElement;
}

void UIResponsiveElement::UpdateResponsiveLayoutImmediately() {
  // Comes before the responses, as some of them read sizes: UIResponsiveSizeConstraint compares
  // rect.Size() with its limits. An element below the root skips this step.
  if (IsRootResponsiveElement()) Rebuild(rect);
  for (auto& element : object->All<UIResponsiveElement>(Scope::Descendants)) {
    // Cleared before the response, so that a mark set during the response is not lost.
    element->mDirty = false;
    element->OnResponsiveLayout();
  }
}
// On an inactive object only the mark is set, and the layout is left as it is.
void UIResponsiveElement::UpdateLayoutOrMarkAsDirty() {
  mDirty = true;
  if (object->IsActive()) UpdateResponsiveLayoutImmediately();
}

void UIResponsiveElement::AtCreation() {
  UpdateResponsiveLayoutImmediately();
  // Unlike a listener, an element stays subscribed until its destruction, so it also notices
  // changes while it is disabled.
  Canvas::Resized.Add<&UIResponsiveElement::Follow>(this);
}
void UIResponsiveElement::AtDestruction() { Canvas::Resized.Remove<&UIResponsiveElement::Follow>(this); }
void UIResponsiveElement::Follow(bool) {
  mDirty = true;
  // Every element gets this event, but only the root acts on it. Otherwise a tree of three nested
  // elements would be updated three times for one change.
  if (IsRootResponsiveElement()) UpdateLayoutOrMarkAsDirty();  // updates the elements below it, too
}

void UIResponsiveActive::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Portrait);
  FIELD(m_Landscape);
}
// Hides one list before it shows the other, so an object in both lists ends up active in either
// orientation.
void UIResponsiveActive::OnResponsiveLayout() {
  const bool isLandscape = !IsPortrait();
  SetObjectsActive(isLandscape ? m_Portrait : m_Landscape, false);
  SetObjectsActive(isLandscape ? m_Landscape : m_Portrait, true);
}

void UIResponsiveRectTransform::OrientationSettings::Declare(Declaration& d) {
  FIELD(rectTransform);
  FIELD(rotation);
  FIELD(scale);
  FIELD(enabled);
}
// A value that is not set leaves that property as it is, including what the settings of another
// orientation wrote there before.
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
// The tablet and tall phone settings apply only if their flags are set. In portrait, 3:4 (.75)
// counts as a tablet and 9:16 (.56) does not. In landscape, 4:3 (1.33) is a tablet, 19.5:9 (2.17)
// a tall phone, and 16:9 (1.78) gets m_Landscape. Portrait has no case for tall phones.
const UIResponsiveRectTransform::OrientationSettings& UIResponsiveRectTransform::CurrentSettings() const {
  const float aspect = AspectRatio();
  if (IsPortrait()) return m_UseTabletTransforms && aspect >= minPortraitTabletAspect ? m_PortraitTablet : m_Portrait;
  if (m_UseTabletTransforms && aspect <= maxTabletAspect) return m_LandscapeTablet;
  return m_useIphoneXTransforms && aspect >= minTallPhoneAspect ? m_LandscapeIphoneX : m_Landscape;
}
void UIResponsiveRectTransform::OnResponsiveLayout() {
  // If the chosen settings are disabled, nothing changes; no other settings take their place.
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
// Also sets initialStateSet, without which OnResponsiveLayout would ignore the copied values.
void UIResponsiveTransform::OrientationSettings::CopyFrom(const Transform& transform) {
  *this = {/*initialStateSet=*/true, transform.LocalPosition(), transform.LocalEulerAngles(), transform.LocalScale()};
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
  // Settings that were never filled in are skipped, so that their default values don't move the
  // object.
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
  // Brings the layout up to date with the new offsets before OnResponsiveLayout reads the size.
  Rebuild(rect);
}
void UIResponsiveSizeConstraint::OnResponsiveLayout() {
  const OrientationSettings& s = IsPortrait() ? m_Portrait : m_Landscape;
  if (!s.enabled) return;
  // Every pass starts from the offsets, not from the size that the last pass limited. Otherwise a
  // width once cut to 600 could not grow again when the screen does.
  SetOffsets(s);
  const Vector2 minSize(s.minWidth.value_or(0), s.minHeight.value_or(0));
  const Vector2 maxSize(s.maxWidth.value_or(Infinity), s.maxHeight.value_or(Infinity));
  // With limits of 300 and 600, a width of 200 becomes 300 and one of 800 becomes 600. The maximum
  // is applied last, so it wins if it is below the minimum.
  const Vector2 size = rect.Size(), newSize = glm::min(glm::max(size, minSize), maxSize);
  // An axis within its limits is not touched, and keeps the size that follows from its offsets.
  for (int axis = 0; axis < 2; ++axis)
    if (newSize[axis] != size[axis]) rect.SetSize(axis, newSize[axis]);
}

// ---- the whole canvas

void UICanvasController::OrientationSettings::Declare(Declaration& d) {
  FIELD(ScalerMatchWidthOrHeight);
  FIELD(ScalerReferenceResolution);
}
void UICanvasController::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_PortraitSettings);
  FIELD(m_LandscapeSettings);
}
void UICanvasController::AtCreation() { Canvas::Resized.Add<&UICanvasController::Follow>(this); }
void UICanvasController::AtDestruction() { Canvas::Resized.Remove<&UICanvasController::Follow>(this); }

void UICanvasController::UpdateCanvas() {
  constexpr float maxNarrowAspect = .52f;  // screens narrower than this show the whole width
  // A 9:20 portrait screen (.45) is narrow and matches the width; a 9:16 one (.56) uses the match
  // value from its settings.
  const bool isLandscape = !IsPortrait(), isNarrow = !isLandscape && AspectRatio() < maxNarrowAspect;
  const OrientationSettings& settings = isLandscape ? m_LandscapeSettings : m_PortraitSettings;
  const Vector2 units = settings.ScalerReferenceResolution;
  // For landscape settings of 1920 by 1080, this passes 1080 by 1920.
  object->Get<Canvas>()->SetScaling(  // the canvas swaps them again on a wide screen
      isLandscape ? Vector2(units.y, units.x) : units, isNarrow ? 0 : settings.ScalerMatchWidthOrHeight);
}
