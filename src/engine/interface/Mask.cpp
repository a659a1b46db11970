#include "engine/interface/Mask.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

namespace engine {

REGISTER(Mask);

void Mask::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(sprite);
  FIELD(showGraphic);
}

}  // namespace engine
