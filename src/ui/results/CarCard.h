#pragma once
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "game/data/DCopy.h"
#include "game/data/cars/DCar.h"

namespace UI {

// A car's upgrade card in one or more images of its owner, who drops it before they go. It is painted once there is a picture of
// the car, which is taken beside the game, and never two cards in one frame; until then the images are off.
class CarCard {
 public:
  using Images = std::vector<engine::Ref<engine::RawImage>>;
  void Show(const Images& images, Row<DCar> car);  // none: no card; the same as before: nothing happens, but in another language
  void Drop();
  Row<DCar> Car() const { return car; }

 private:
  static engine::Routine Paint(Images images, Row<DCar> car);
  Row<DCar> car;                               // whose card is shown, or will be
  DCopy::eLanguage language{};                 // of the words on it
  engine::Ref<engine::RunningRoutine> coming;  // it waits for the car's picture
};

}  // namespace UI
