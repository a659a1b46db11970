/*
 * Copies the settings of the current orientation to the row or column on the same object. The swap
 * variant first replaces the group if its direction differs, then lets the base class apply the
 * settings.
 */
#include "toolkit/widgets/UIResponsiveLayouts.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(UIResponsiveLayoutSwap);

void UIResponsiveGroup::Declare(Declaration& d) {
  FIELD(padding);
  FIELD(spacing);
  FIELD(align);
  FIELD(enabled);
  FIELD(stretch);
  FIELD(isHorizontal);
}

void UIResponsiveGroup::ApplyTo(RowLayout& group) const {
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
  // The cast gives null for a missing group or one that isn't a RowLayout, which then stays
  // unchanged.
  if (auto* row = dynamic_cast<RowLayout*>(rect.parts.layout)) SettingsFor(isPortrait).ApplyTo(*row);
}

void UIResponsiveLayoutSwap::TriggerResponse(bool isPortrait) {
  LayoutGroup* group = rect.parts.layout;
  if (!group) return;

  // Every group that isn't a HorizontalLayout counts as a column here.
  const bool isRow = dynamic_cast<HorizontalLayout*>(group) != nullptr;
  const bool shouldBeRow = SettingsFor(isPortrait).isHorizontal;
  if (isRow != shouldBeRow) {
    // The local pointer must not be used after this; the base class reads rect.parts.layout again.
    group->Destroy();
    if (shouldBeRow) object->Add<HorizontalLayout>();
    else object->Add<VerticalLayout>();
  }
  UIResponsiveLayout::TriggerResponse(isPortrait);  // applies the settings to the group, which may be new
}
