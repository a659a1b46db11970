#include "toolkit/widgets/UIResponsiveLayouts.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Controls.h"
#include "toolkit/framework/DeviceScreen.h"

using namespace engine;
using Kovra::ScreenDimensions;

REGISTER(UIResponsiveLayoutSwap);
REGISTER(UIResponsiveVerticalLayout);
REGISTER(UIResponsiveHorizontalLayout);
REGISTER(UIChangeGridCells);
REGISTER(AvatarIconSize);
REGISTER(VersusLoadingHorizontalLayoutSwap);
REGISTER(UIScrollerDirectionToggle);

void UIResponsiveGroup::Declare(Declaration& d) {
  FIELD(padding);
  FIELD(spacing);
  FIELD(align);
  FIELD(enabled);
  FIELD(stretch);
  FIELD(isHorizontal);
}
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

void UIResponsiveLayoutSwap::TriggerResponse(bool isPortrait) {
  LayoutGroup* group = rect.parts.layout;
  if (!group) return;
  const UIResponsiveGroup& settings = isPortrait ? portrait : landscape;
  const bool isRow = dynamic_cast<HorizontalLayout*>(group) != nullptr;
  if (settings.isHorizontal != isRow) {
    group->Destroy();
    if (settings.isHorizontal) object->Add<HorizontalLayout>();
    else object->Add<VerticalLayout>();
  }
  UIResponsiveLayout::TriggerResponse(isPortrait);
}

void UIResponsiveHorizontalLayout::Declare(Declaration& d) {
  UIResponsiveLayout::Declare(d);
  FIELD(enabledTabletSpacing);
  FIELD(tabletSpacing);
}
void UIResponsiveHorizontalLayout::TriggerResponse(bool isPortrait) {
  UIResponsiveLayout::TriggerResponse(isPortrait);
  constexpr float maxTabletAspect = 1.51f;  // width / height: most tablets have 4:3 or 3:2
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
  constexpr float minWidescreenAspect = 2, maxTabletAspect = 1.4f;  // width / height
  const float aspect = ScreenDimensions::Current().AspectRatio();
  LayoutGroup* group = rect.parts.layout;
  if (aspect >= minWidescreenAspect) {
    group->SetPadding(widescreenResolutionOffset);
    group->SetSpacing(widescreenResolutionSpacing);
  } else if (aspect <= maxTabletAspect) {
    group->SetPadding(tabletResolutionOffset);
    group->SetSpacing(tabletResolutionSpacing);
  } else {
    group->SetPadding(normalResolutionOffset);
    group->SetSpacing(normalResolutionSpacing);
  }
}

void UIScrollerDirectionToggle::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(resetPositionOnChange);
}
void UIScrollerDirectionToggle::TriggerResponse(bool isPortrait) {
  const Ref<ScrollView> scroll = object->Get<ScrollView>();
  scroll->SetAxes(/*alongX=*/true, /*alongY=*/true);  // otherwise the position couldn't be reset on both
  if (resetPositionOnChange) scroll->SetNormalizedPosition({0, 1});
  scroll->SetAxes(!isPortrait, isPortrait);
}
