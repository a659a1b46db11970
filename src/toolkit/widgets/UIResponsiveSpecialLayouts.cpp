#include "toolkit/widgets/UIResponsiveSpecialLayouts.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Controls.h"
#include "toolkit/framework/DeviceScreen.h"

using namespace engine;
using Kovra::ScreenDimensions;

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
  constexpr float maxTabletAspect = 1.51f;  // width / height: includes tablets with 4:3 and 3:2
  const bool isTablet = !isPortrait && ScreenDimensions::Current().AspectRatio() <= maxTabletAspect;
  if (rect.parts.layout && isTablet && enabledTabletSpacing) rect.parts.layout->SetSpacing(tabletSpacing);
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
void VersusLoadingHorizontalLayoutSwap::TriggerResponse(bool) {
  constexpr float minWidescreenAspect = 2;  // width / height
  constexpr float maxTabletAspect = 1.4f;   // only tablets with 4:3, unlike above
  LayoutGroup* group = rect.parts.layout;
  if (!group) return;
  const auto apply = [group](Vector4 padding, float spacing) {
    group->SetPadding(padding);
    group->SetSpacing(spacing);
  };
  const float aspect = ScreenDimensions::Current().AspectRatio();
  if (aspect >= minWidescreenAspect) apply(widescreenResolutionOffset, widescreenResolutionSpacing);
  else if (aspect <= maxTabletAspect) apply(tabletResolutionOffset, tabletResolutionSpacing);
  else apply(normalResolutionOffset, normalResolutionSpacing);
}

void UIScrollerDirectionToggle::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(resetPositionOnChange);
}
void UIScrollerDirectionToggle::TriggerResponse(bool isPortrait) {
  const Ref<ScrollView> scroll = object->Get<ScrollView>();
  scroll->SetAxes(/*alongX=*/true, /*alongY=*/true);                 // otherwise the position couldn't be reset on both
  if (resetPositionOnChange) scroll->SetNormalizedPosition({0, 1});  // the top left corner
  scroll->SetAxes(!isPortrait, isPortrait);
}
