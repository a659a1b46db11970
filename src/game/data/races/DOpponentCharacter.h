#pragma once
#include <string>
#include "game/data/DCopy.h"

namespace engine {
class RawImage;
class Texture;
}  // namespace engine

// Name, avatar and car of an opponent.
class DOpponentCharacter : public DCopy {
 public:
  std::string avatarImage;      // name of the picture
  std::string carVisuals;       // the car with its parts: "Car=suv;Paint=..."
  std::string takedownHUDIcon;  // name of the picture
  std::string countryCode;

  engine::Ref<engine::Texture> GetAvatar() const;
  engine::Ref<engine::Texture> GetTakedownIcon() const;

  // ---- not called by the game yet
  void AvatarAsyncAsync(engine::Ref<engine::RawImage> image) const;  // loads the avatar into the image
};
