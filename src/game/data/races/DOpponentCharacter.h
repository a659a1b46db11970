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
  std::string avatarImage;      // name of the picture that GetAvatar loads
  std::string takedownHUDIcon;  // name of the picture that GetTakedownIcon loads
  std::string carVisuals;       // the car with its parts: "Car=suv;Paint=..."
  std::string countryCode;      // id of a row of the sheet Countries, such as "US"

  engine::Ref<engine::Texture> GetAvatar() const;
  engine::Ref<engine::Texture> GetTakedownIcon() const;  // shown above the car in takedown races

  // ---- not called by the game yet
  void AvatarAsyncAsync(engine::Ref<engine::RawImage> image) const;  // loads the avatar into the image
};
