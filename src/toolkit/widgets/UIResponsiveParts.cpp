/*
 * Applies the values of the current orientation to single parts of the interface. Four of the
 * components do so in TriggerResponse, which UIResponsiveListener calls on enabling and after a
 * rotation. The other two don't listen for rotations: one aligns children each time it is enabled,
 * the other sets a position again in each AfterFrame.
 */
#include "toolkit/widgets/UIResponsiveParts.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;

REGISTER(UIResponsiveParentChange);
REGISTER(UIResponsiveRawImage);
REGISTER(UIResponsiveText);
REGISTER(UICanvasSortingOverrideToggle);
REGISTER(UIForceChildrenToSamePos);
REGISTER(UISetVersusPosition);

void UIResponsiveParentChange::Declare(Declaration& d) {
  Component::Declare(d);
  OPTIONAL(portraitParent);
  OPTIONAL(landscapeParent);
  FIELD(portraitSetAsFirstSibling);
  FIELD(landscapeSetAsFirstSibling);
}

void UIResponsiveParentChange::TriggerResponse(bool isPortrait) {
  // Both parents must be set, even though only one is used at a time; otherwise the object stays
  // where it is.
  if (!portraitParent || !landscapeParent) return;

  object->SetParent(isPortrait ? portraitParent : landscapeParent);
  const bool comesFirst = isPortrait ? portraitSetAsFirstSibling : landscapeSetAsFirstSibling;
  // Has to follow SetParent, because the order concerns the children of the new parent.
  if (comesFirst) object->SetAsFirstSibling();
}

void UIResponsiveRawImage::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(portraitRect);
  FIELD(landScapeRect);
}

void UIResponsiveRawImage::TriggerResponse(bool isPortrait) {
  // The default of 0, 0, 1, 1 shows the whole texture; 0.5, 0, 0.5, 1 would show its right half.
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

void UICanvasSortingOverrideToggle::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(OverrideSortingInPortrait);
  FIELD(OverrideSortingInLandscape);
}

void UICanvasSortingOverrideToggle::TriggerResponse(bool isPortrait) {
  Canvas* canvas = rect.parts.canvas;
  if (!canvas) return;
  const bool isSeparate = isPortrait ? OverrideSortingInPortrait : OverrideSortingInLandscape;
  // Passes the canvas its present order, so only the way it is drawn changes, not its place in the
  // sorting.
  if (isSeparate) canvas->DrawSeparately(canvas->Order());
  else canvas->DrawWithParent();
}

void UIForceChildrenToSamePos::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(target);
}

// Runs on enabling only, so children that are added or moved later keep their own positions until
// the next time.
void UIForceChildrenToSamePos::AtEnable() {
  for (auto& child : object->Children())
    if (child->Transform() != target) child->Transform()->SetLocalPosition(target->LocalPosition());
}

void UISetVersusPosition::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(scroller);
  FIELD(portY);
  FIELD(landY);
}

void UISetVersusPosition::AfterFrame() {
  // Only the height is fixed; x is read back and kept. The orientation is checked on each call, so
  // a rotation needs no event.
  scroller->SetAnchoredPosition({scroller->AnchoredPosition().x, IsPortrait() ? portY : landY});
}
