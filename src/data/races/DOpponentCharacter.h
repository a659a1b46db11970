#pragma once
#include "data/DCopy.h"

namespace engine { class Texture; }

// Who a rival is.
class DOpponentCharacter : public DCopy {
 public:
  std::string avatarImage;
  std::string carVisuals;                              // the car with its parts: "Car=suv;Paint=..."
  std::string takedownHUDIcon;
  std::string countryCode;

  engine::Ref<engine::Texture> GetAvatar() const;
  engine::Ref<engine::Texture> GetTakedownIcon() const;
};
