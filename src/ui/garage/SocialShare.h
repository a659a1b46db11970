#pragma once
#include "engine/core/Scene.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"
#include "toolkit/framework/MessagePopup.h"

// On a button over a car of the garage: creates a picture of that car, to save and to share.
class SocialShare : public engine::Component {
 public:
  static constexpr int Width = 1280;  // pixels; the picture is square
  void OnClickShareGif();
  void AtCreation() override;
};

namespace UI::Popups {

// Previews the picture. This platform has no sharing service: the picture is saved, and the player is told where.
class SharePopup : public MessagePopup {
 public:
  static engine::Ref<SharePopup> Show(Row<DCar> car, const KovraEngine::Vehicles::VehicleDescriptor& descriptor);
  void OnConfirmPressed() override;

 private:
  engine::Routine Save();
  engine::Ref<engine::RunningRoutine> saveRoutine;
  Row<DCar> car;
};

}  // namespace UI::Popups
