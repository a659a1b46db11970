#pragma once
#include <vector>
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "game/data/DCopy.h"
#include "game/data/cars/DCar.h"

namespace UI {

// Shows a car's upgrade card in one or more images. The owner has to call Release before the images are destroyed. The card is
// rendered once the car's thumbnail is there, and at most one card per frame; until then the images are disabled.
class CarCard {
 public:
  using Images = std::vector<engine::Ref<engine::RawImage>>;
  void Show(const Images& images, Row<DCar> car);  // car: null for no card. No-op for the same car, unless the language has changed
  void Release();
  Row<DCar> Car() const { return car; }

 private:
  static engine::Routine RenderInto(Images images, Row<DCar> car);
  Row<DCar> car;                                       // of the card that is shown or loading
  DCopy::eLanguage language{};                         // of the texts on the card
  engine::Ref<engine::RunningRoutine> loadingRoutine;  // waits for the car's thumbnail
};

}  // namespace UI
