/*
 * Adapts rows, grids and scroll views to the orientation or the aspect ratio of the screen. Each
 * class does its work in TriggerResponse, which UIResponsiveListener calls on enabling and after a
 * rotation, so fields changed in between have no effect until then. The row builds on
 * UIResponsiveLayout and the others set their targets directly.
 */
#include "toolkit/widgets/UIResponsiveSpecialLayouts.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Controls.h"
#include "toolkit/framework/DeviceScreen.h"
#include "toolkit/widgets/IsTablet.h"

using namespace engine;

REGISTER(UIResponsiveVerticalLayout);
REGISTER(UIResponsiveHorizontalLayout);
REGISTER(UIChangeGridCells);
REGISTER(AvatarIconSize);
REGISTER(VersusLoadingHorizontalLayoutSwap);
REGISTER(UIScrollerDirectionToggle);

void UIResponsiveHorizontalLayout::Declare(Declaration& d) {
  UIResponsiveLayout::Declare(d);
  FIELD(enabledTabletSpacing);
  FIELD(tabletSpacing);
}

void UIResponsiveHorizontalLayout::TriggerResponse(bool isPortrait) {
  UIResponsiveLayout::TriggerResponse(isPortrait);
  const bool usesTabletSpacing = enabledTabletSpacing && !isPortrait && IsTablet(isPortrait);
  // Has to follow the base class, which has just set landscape.spacing; the tablet value replaces
  // it. Padding, alignment and the other settings stay as the base class applied them.
  if (usesTabletSpacing && rect.parts.layout) rect.parts.layout->SetSpacing(tabletSpacing);
}

void UIChangeGridCells::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(portraitCellSize);
  FIELD(landscapeCellSize);
  FIELD(portraitSpacing);
  FIELD(landscapeSpacing);
}

void UIChangeGridCells::TriggerResponse(bool isPortrait) {
  const Ref<GridLayout> grid = object->Get<GridLayout>();
  grid->SetCell(isPortrait ? portraitCellSize : landscapeCellSize);
  grid->SetSpacing(isPortrait ? portraitSpacing : landscapeSpacing);
}

void AvatarIconSize::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(buttons);
  FIELD(portrait);
  FIELD(landscape);
}

// One number gives both sides of the cell: by default 200 x 200 in portrait and 300 x 300 in
// landscape.
void AvatarIconSize::TriggerResponse(bool isPortrait) { buttons->SetCell(Vector2(isPortrait ? portrait : landscape)); }

void VersusLoadingHorizontalLayoutSwap::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(normalResolutionOffset);
  FIELD(tabletResolutionOffset);
  FIELD(widescreenResolutionOffset);
  FIELD(normalResolutionSpacing);
  FIELD(tabletResolutionSpacing);
  FIELD(widescreenResolutionSpacing);
}

void VersusLoadingHorizontalLayoutSwap::TriggerResponse(bool /*isPortrait*/) {
  const float aspect = Kovra::ScreenDimensions::Current().AspectRatio();
  // Both limits are inclusive. A 2:1 screen is widescreen, 16:9 (1.78) is normal, 4:3 (1.33) is a
  // tablet, and 9:16 (0.56) falls below the tablet limit, too.
  if (aspect >= minWidescreenAspect) SetLayout(widescreenResolutionOffset, widescreenResolutionSpacing);
  else if (aspect <= maxTabletAspect) SetLayout(tabletResolutionOffset, tabletResolutionSpacing);
  else SetLayout(normalResolutionOffset, normalResolutionSpacing);
}

void VersusLoadingHorizontalLayoutSwap::SetLayout(Vector4 padding, float spacing) {
  LayoutGroup* group = rect.parts.layout;
  if (!group) return;
  group->SetPadding(padding);
  group->SetSpacing(spacing);
}

void UIScrollerDirectionToggle::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(resetPositionOnChange);
}

void UIScrollerDirectionToggle::TriggerResponse(bool isPortrait) {
  const Ref<ScrollView> scroll = object->Get<ScrollView>();
  // This also happens when the component is enabled, not only after a rotation.
  if (resetPositionOnChange) {
    // Normalized positions run from 0 to 1, with y = 1 at the top.
    constexpr Vector2 topLeft{0, 1};
    scroll->SetAxes(/*alongX=*/true, /*alongY=*/true);  // the position only changes along axes that can scroll
    scroll->SetNormalizedPosition(topLeft);
  }
  // Leaves exactly one axis active: y in portrait, x in landscape. It has to come last, because
  // the reset above turns on both.
  scroll->SetAxes(/*alongX=*/!isPortrait, /*alongY=*/isPortrait);
}
