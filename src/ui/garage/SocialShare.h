#pragma once
#include "engine/core/Scene.h"
#include "engine/render/Texture.h"
#include "ui/framework/MessagePopup.h"
#include "vehicle/assembly/VehicleDescriptor.h"

// On a button over a car of the garage: makes a picture of that car, to keep and to show to others.
class SocialShare : public engine::Component {
 public:
  static constexpr int Width = 1280;                   // pixels, and height
  static engine::Owned<engine::Texture> CreatePicture(Row<DCar> car, const KovraEngine::Vehicles::VehicleDescriptor& look);
  void OnClickShareGif();
  void AtCreation() override;
};

namespace UI::Popups {

// Shows the picture. This platform has nobody to hand it to: it is saved, and the player is told where.
class SharePopup : public MessagePopup {
 public:
  static engine::Ref<SharePopup> Show(engine::Owned<engine::Texture> texture, const std::string& name);
  void OnConfirmPressed() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RawImage> shareImage;
  engine::Routine Save();
  engine::Ref<engine::RunningRoutine> saving;
  engine::Owned<engine::Texture> texture;
  std::string name;                                    // of the file
};

}  // namespace UI::Popups
