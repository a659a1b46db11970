/*
 * Shows or hides a view and notifies the subclass only when the value changes; active is updated
 * first, so IsShown is already correct inside OnActivated and OnDeactivated.
 */
#include "ui/workshop/GarageCustomizeUIGroup.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using engine::Ref;

void GarageCustomizeUIGroup::SetActive(bool to) {
  object->SetActive(to);
  if (active == to) return;
  active = to;
  if (to) OnActivated();
  else OnDeactivated();
}

GarageCarViewCustomize& GarageCustomizeUIGroup::CustomizeUi() const {
  return *object->Get<GarageCarViewCustomize>(engine::Scope::Ancestors, engine::Inactive::Include);
}

Ref<KovraEngine::Vehicles::Vehicle> GarageCustomizeUIGroup::Vehicle() const { return CustomizeUi().Vehicle(); }
