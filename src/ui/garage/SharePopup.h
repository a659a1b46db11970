#pragma once
#include "engine/core/Routine.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"
#include "toolkit/framework/MessagePopup.h"

namespace UI::Popups {

// Previews a picture of a car. The button saves it and tells the player where, since this platform has no service for sharing.
class SharePopup : public MessagePopup {
 public:
  static engine::Ref<SharePopup> Show(Row<DCar> car, const KovraEngine::Vehicles::VehicleDescriptor& descriptor);
  void OnConfirmPressed() override;  // saves the picture, and closes the popup if that succeeds

 private:
  engine::Routine Save();
  engine::Ref<engine::RunningRoutine> saveRoutine;  // null if nothing is being saved
  Row<DCar> car;
};

}  // namespace UI::Popups
