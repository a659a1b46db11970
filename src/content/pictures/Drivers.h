#pragma once
#include <optional>
#include "content/pictures/Faces.h"

// Portraits of drivers, for players and their rivals.
//   Drivers.cpp        chooses the looks of each driver
//   DriverPainter.cpp  paints a driver
namespace content::drivers {

// Portraits from this number on belong to rivals; players choose among those below.
constexpr int firstRivalFace = 100;

enum class Clothes { OpenCollar, Hood, RacingSuit };

// The shape of a driver's hair, in the units of Faces.h.
struct Hair {
  engine::Path front;
  std::optional<engine::Path> behindHead = {};  // if the hair is long
};

struct Driver {
  engine::Color background;
  engine::Color cloth;
  Clothes clothes;
  bool hasCap;
  bool hasGlasses;
  Hair hair;
  faces::Features face;
  faces::Expression expression;
};

void PaintDriver(engine::Drawing& d, const Driver& driver);  // in a picture of 320 by 320

}  // namespace content::drivers
