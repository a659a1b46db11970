/*
 * Connects the button's click to SharePopup. The car is found through the garage view above the
 * button, its showroom and the loader there; if one of them is missing or the loader has no data,
 * a click does nothing.
 */
#include "ui/garage/SocialShare.h"
#include "engine/core/Register.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/SharePopup.h"

using namespace engine;

REGISTER(SocialShare);

void SocialShare::AtCreation() { object->Get<KovraButton>()->onClick.Add<&SocialShare::OnClickShareGif>(this); }

void SocialShare::OnClickShareGif() {
  const Ref<GarageCarView> view = object->Get<GarageCarView>(Scope::Ancestors, Inactive::Include);
  const Ref<CarSelectViewManager> showroom = view ? view->CarView() : nullptr;
  const Ref<GarageVehicleLoader> loader = showroom ? showroom->CarView() : nullptr;  // holds the car that is shown
  if (loader && loader->HasBoundData()) UI::Popups::SharePopup::Show(loader->CarData(), *loader->Data());
}
