#include "ui/workshop/GarageCustomizeUIGroup.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using engine::Ref;

void GarageCustomizeUIGroup::SetActive(bool to) {
  object->SetActive(to);
  if (std::exchange(active, to) != to) {
    if (to) OnActivated();
    else OnDeactivated();
  }
}
GarageCarViewCustomize& GarageCustomizeUIGroup::CustomizeUi() const {
  return *object->Get<GarageCarViewCustomize>(engine::Reach::Above, true);
}
Ref<KovraEngine::Vehicles::Vehicle> GarageCustomizeUIGroup::Vehicle() const { return CustomizeUi().Vehicle(); }
