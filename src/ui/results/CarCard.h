#pragma once
#include <vector>
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "game/data/DCopy.h"
#include "game/data/cars/DCar.h"

namespace UI {

// Shows a car's upgrade card in one or more images. The images are disabled until the card is rendered. The owner has to call
// Release before they are destroyed.
class CarCard {
 public:
  using Images = std::vector<engine::Ref<engine::RawImage>>;
  // Shows the card of a car; null: no card. Does nothing if the car is shown already, unless the language has changed. Always
  // pass the same images.
  void Show(const Images& images, Row<DCar> newCar);
  void Release();
  Row<DCar> Car() const { return car; }

 private:
  static engine::Routine RenderInto(Images images, Row<DCar> shownCar);
  Row<DCar> car;                                       // the car whose card is shown or loading
  DCopy::eLanguage language{};                         // language of the texts on the card
  engine::Ref<engine::RunningRoutine> loadingRoutine;  // waits for the car's thumbnail; null once the card is loaded
};

}  // namespace UI
